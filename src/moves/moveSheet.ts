import type { Line, Sheet, SheetFigure } from '../documents/lists/kind.ts';
import { type Listing, typeOf } from '../documents/lists/listing.ts';
import { ownCells, shownSerials } from '../documents/lists/parts.ts';
import { lineTotal, unitPrice, unitPriceBeforeRebate } from '../documents/prices/savedLines.ts';
import { eInvoiceStatusKey } from '../fiscal/eInvoiceStatus.ts';
import type { THeMoveItemsQuery_tHeMoveItem } from '../server/types.generated.ts';
import { askForScreen } from '../server/useAnswer.ts';
import type { DocumentType } from '../session/user.ts';
import { formatDate, formatMoney, formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { fiscalState, type Move } from './moveCard.ts';
import { THeMoveItemsQuery } from './moveItems.generated.ts';

/** A goods move opened from its list. */
export function moveSheet(move: Move, list: Listing): Sheet {
  const date = { label: byKey('date'), value: formatDate(move.adDate) };
  const [amounts, toPay] = list.settings.articleDontShowPriceAnyWhere ? [[], []] : amountsOf(move);
  return {
    title: move.acReceiver,
    figures: [[date, ...amounts], toPay, officeState(move, typeOf(move, list))].filter((group) => group.length > 0),
    notes: [move.acNote, move.acDoc2],
  };
}

function amountsOf({ anValue, anDiscount, anForPay, acCurrency }: Move): [SheetFigure[], SheetFigure[]] {
  const reduced = [
    { label: byKey('discount'), value: formatNumber(anDiscount) },
    { label: byKey('with_discount'), value: formatNumber(anValue - anDiscount) },
  ];
  return [
    [{ label: byKey('total'), value: formatMoney(anValue, acCurrency) }, ...(anDiscount ? reduced : [])],
    [{ label: `${byKey('to_pay')} (${acCurrency ?? ''})`, value: formatMoney(anForPay, acCurrency), isBold: true }],
  ];
}

/** What the tax office and the customer's e-invoice say of it. A tap on a failure tells why. */
function officeState(move: Move, type: DocumentType): SheetFigure[] {
  const { eInvoiceStatus: status, tHeMoveFiscalisation: fiscal } = move;
  if (status) {
    const key = eInvoiceStatusKey(status);
    const reason = status.reasonCode?.trim();
    const figure: SheetFigure = { label: `F2, ${byKey('einvoices')}`, value: byKey(key), isBold: true };
    if (status.hasFailure) return withReason({ ...figure, tone: 'error', details: reason || byKey('einvoice_attention') }, reason);
    return [{ ...figure, tone: key === 'einvoice_confirmed' ? 'success' : undefined }];
  }
  const state = fiscalState(move, type);
  if (!state) return [];
  const figure: SheetFigure = { label: byKey('status'), value: byKey('successfully_fiscalized_singular'), isBold: true, tone: 'success' };
  if (state === 'done') return [figure];
  const error = fiscal?.acError?.trim();
  return withReason(
    { ...figure, value: byKey('not_fiscalized_singular'), tone: 'error', details: error || byKey('unknown_error') },
    error && error.length < 100 ? error : undefined,
  );
}

const withReason = (figure: SheetFigure, reason: string | undefined): SheetFigure[] =>
  reason ? [figure, { label: reason, value: '' }] : [figure];

type Item = THeMoveItemsQuery_tHeMoveItem;

export async function moveLines(move: Move, list: Listing): Promise<Line[]> {
  const type = typeOf(move, list);
  const answer = await askForScreen(THeMoveItemsQuery, { ackeys: [move.acKey ?? ''], warehouse: type.warehouseName ?? '' });
  const items = answer.tHeMoveItem?.filter((item) => item !== null) ?? [];
  const priced = items.map((item) => ({ item, price: unitPrice(item, type) }));
  const owner = list.to ?? (list.types.length === 1 ? list.types[0] : undefined);
  const company = list.user?.companySettings;
  const [replacements, afterPrice] = await Promise.all([
    ownCells(priced, owner, 'T_HE_MOVE_LIST_ITEM_REPLACEMENT', company),
    ownCells(priced, owner, 'T_HE_MOVE_LIST_ITEM_AFTER_PRICE', company),
  ]);
  const hasExcise = items.some(({ anPvexcise }) => anPvexcise !== 0);
  return items.map((item, index) => {
    const own = replacements[index] ?? [];
    const look = { type, hasExcise, hidesPrices: !!list.settings.articleDontShowPriceAnyWhere, afterPrice: afterPrice[index] ?? [] };
    return {
      anNo: item.anNo,
      name: item.acName,
      code: item.acIdent,
      note: item.acNote,
      serials: shownSerials(item.tHeMoveItemSerialNo, item.acIdentNavigation),
      ...(own.length ? { cells: own } : figures(item, move, look)),
    };
  });
}

interface Look {
  type: DocumentType;
  /** Some line of the document has one: then each shows its own. */
  hasExcise: boolean;
  hidesPrices: boolean;
  afterPrice: Line['cells'];
}

/** Consumers see prices with tax and before the rebate, companies without tax. */
export function figures(item: Item, move: Pick<Move, 'acCurrency' | 'anDiscount'>, look: Look): Pick<Line, 'cells' | 'total'> {
  const { type, hasExcise, hidesPrices, afterPrice } = look;
  const quantity = {
    label: item.acUm?.trim() || byKey('quantity'),
    value: formatNumber(item.anQty, { decimalDigits: type.quantityDecimalPlaces }),
  };
  if (hidesPrices) return { cells: [...afterPrice, quantity] };
  const amount = (value: number | undefined) => (value === undefined ? '–' : formatNumber(value));
  const price = type.isRetail ? unitPriceBeforeRebate(item) : unitPrice(item, type);
  const excise = item.anQty ? item.anPvexcise / item.anQty : undefined;
  const rebate = { label: `${byKey(type.isRetail ? 'discount' : 'rebate')} %`, value: amount(item.anRebate), isFaded: !item.anRebate };
  return {
    cells: [
      { label: move.acCurrency ?? '', value: amount(price) },
      ...afterPrice,
      ...(hasExcise ? [{ label: 'PN', value: amount(excise), isFaded: !excise }] : []),
      ...(move.anDiscount ? [rebate] : []),
      quantity,
    ],
    total: {
      label: `${byKey(type.isRetail ? 'total' : 'base_for_vat')} ${move.acCurrency ?? ''}`,
      value: amount(lineTotal(item, type)),
    },
  };
}
