import type { DocumentSheet, SavedLine, SheetFigure } from '../documents/lists/kind.ts';
import { type Listing, typeOf } from '../documents/lists/listing.ts';
import { nameWithCode } from '../documents/lists/parts.ts';
import { pricedLines, sumFigure, valueFigures } from '../documents/lists/pricedLines.ts';
import { eInvoiceStatusKey } from '../fiscal/eInvoiceStatus.ts';
import { askForScreen } from '../server/useAnswer.ts';
import type { DocumentType } from '../session/user.ts';
import { formatDate } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { fiscalState, type Move } from './moveCard.ts';
import { THeMoveItemsQuery } from './moveLines.generated.ts';

/** A goods move opened from its list. */
export function moveSheet(move: Move, list: Listing): DocumentSheet {
  const date = { label: byKey('date'), value: formatDate(move.adDate) };
  const showsPrices = !list.settings.articleDontShowPriceAnyWhere;
  return {
    title: nameWithCode(move.acReceiverForWarehouse?.acName2, move.acReceiver),
    figures: [
      [date, ...(showsPrices ? valueFigures(move, typeOf(move, list)) : [])],
      showsPrices ? [sumFigure(move, typeOf(move, list))] : [],
      officeState(move, typeOf(move, list)),
    ].filter((group) => group.length > 0),
    notes: [move.acNote, move.acDoc2],
  };
}

/** The states of fiscalisation and of the e-invoice. A tap on a failure tells the reason. */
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

export async function moveLines(move: Move, list: Listing): Promise<SavedLine[]> {
  const type = typeOf(move, list);
  const { tHeMoveItem } = await askForScreen(THeMoveItemsQuery, { ackeys: [move.acKey ?? ''], warehouse: type.warehouseName ?? '' });
  const places = { replacement: 'T_HE_MOVE_LIST_ITEM_REPLACEMENT', afterPrice: 'T_HE_MOVE_LIST_ITEM_AFTER_PRICE' } as const;
  return pricedLines(tHeMoveItem, list, places, { type, currency: move.acCurrency, hasRebate: () => move.anDiscount !== 0 });
}
