import { customerTitle } from '../documents/documentTypes.ts';
import type { Card } from '../documents/lists/kind.ts';
import { heeds, type Listing, typeOf } from '../documents/lists/listing.ts';
import { linkedDocuments, nameWithCode } from '../documents/lists/parts.ts';
import type { THeMovePagedQuery_tHeMovePagedParametrizedDto_nodes } from '../server/types.generated.ts';
import { type DocumentType, isOutbound } from '../session/user.ts';
import { formatDate, formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';

export type Move = THeMovePagedQuery_tHeMovePagedParametrizedDto_nodes;

interface Party {
  name: string | null | undefined;
  code: string | null | undefined;
}

/** A goods move in the list. */
export function moveCard(move: Move, list: Listing): Card {
  const { settings } = list;
  const type = typeOf(move, list);
  const isTransfer = settings.functionality === 'TRANSFER';
  const showsPrices = !settings.articleDontShowPriceAnyWhere;
  const [first, second] = [shownAsReceiver(move, type, list), otherSide(move, settings)];
  const parties = [
    { label: isTransfer ? byKey('receiving_warehouse') : customerTitle(settings), value: nameWithCode(first.name, first.code) },
    ...(first.code?.trim() === second.code?.trim()
      ? []
      : [{ label: byKey(isTransfer ? 'issue_warehouse' : 'customer'), value: nameWithCode(second.name, second.code) }]),
  ];
  return {
    date: formatDate(move.adDate),
    figures: parties,
    amount: showsPrices ? { label: `${byKey('total')} ${move.acCurrency ?? ''}`, value: formatNumber(move.anForPay) } : undefined,
    references: settings.showDoc12AndTheirDatesOnDocumentList ? linkedDocuments(move, settings) : undefined,
    notes: [move.acNote, move.acDoc2],
    state: stateOf(move, type),
  };
}

/** The receiver on the card; for some document types it is a department. */
function shownAsReceiver(move: Move, type: DocumentType, list: Listing): Party {
  if (type.showDepartmentAsReceiver && heeds(list, 'showDepartmentAsReceiver'))
    return { name: move.acDeptNavigation?.acName2, code: move.acDept };
  if (type.showDepartmentOutAsReceiver && heeds(list, 'showDepartmentOutAsReceiver'))
    return { name: move.acDeptOutNavigation?.acName2, code: move.acDeptOut };
  return { name: move.acPrsn3Navigation?.acName2, code: move.acPrsn3 };
}

const otherSide = (move: Move, settings: DocumentType): Party =>
  isOutbound(settings)
    ? { name: move.acReceiverForWarehouse?.acName2, code: move.acReceiver }
    : { name: move.acIssuerNavigation?.acName2, code: move.acIssuer };

/** Transfers wait until somebody has checked them; bills want their e-invoice or their fiscal code. */
function stateOf(move: Move, type: DocumentType): Card['state'] {
  if (type.functionality === 'TRANSFER') return move.acVerifyStatus?.trim() === 'P' ? 'errored' : 'succeeded';
  if (move.eInvoiceStatus) return move.eInvoiceStatus.hasFailure ? 'errored' : undefined;
  return fiscalState(move, type) === 'missing' ? 'errored' : undefined;
}

/** Whether the tax office knows the bill; nothing for documents of which it needn't, and for those that only test it. */
export function fiscalState(
  { tHeMoveFiscalisation: fiscal, acPayMethodNavigation: payMethod }: Pick<Move, 'tHeMoveFiscalisation' | 'acPayMethodNavigation'>,
  { mustFiscalize }: Pick<DocumentType, 'mustFiscalize'>,
): 'done' | 'missing' | undefined {
  if (!mustFiscalize || payMethod?.acFiscalGroup === 'T' || fiscal?.acError?.startsWith('Fiscalization test mode')) return;
  return fiscal?.acJir ? 'done' : 'missing';
}
