import { concludedKinds } from '../documents/concluding/concludedKinds.ts';
import { again, copies, hasReceiptPrinter, printReceipt, verify } from '../documents/lists/actions.ts';
import type { DocumentKind } from '../documents/lists/kind.ts';
import { startOrder } from '../documents/lists/listing.ts';
import { openPdf, printA4, sign } from '../documents/lists/papers.ts';
import { isIssued } from '../fiscal/issued.ts';
import { handledMutation } from '../server/handled.ts';
import { serverRows } from '../server/rows.ts';
import type { THeMovePagedQueryVariables, THeMovePagedSortField } from '../server/types.generated.ts';
import { type Move, moveCard } from './moveCard.ts';
import { filtersLikeMove, type MoveFilters, moveFilters, moveLimits, moveSortFields } from './moveFilters.ts';
import { moveLines, moveSheet } from './moveSheet.ts';
import { RemoveTHeMoveItemMutation, THeMovePagedQuery } from './moves.generated.ts';

const { fetch } = concludedKinds.Move;

/** Goods moves in their list: invoices, delivery notes, receipts, transfers and the other documents by which goods come and go. */
export const moves: DocumentKind<Move, MoveFilters, THeMovePagedQueryVariables, THeMovePagedSortField> = {
  rows: (variables) => serverRows(THeMovePagedQuery, variables),
  limits: moveLimits,
  filters: moveFilters,
  askedFirst: ({ settings }) => (settings.showAcDeliveryMobileFilterOnDocumentList ? ['acDelivery'] : []),
  sortFields: moveSortFields,
  order: (list) => startOrder(list, 'Move'),
  together: filtersLikeMove,
  card: moveCard,
  sheet: moveSheet,
  lines: moveLines,
  removeLine: (variables) => handledMutation(RemoveTHeMoveItemMutation, variables, { mustBeDone: true }),
  keepsLines: isIssued,
  actions: (move, list) => [
    openPdf(move, list, fetch),
    printA4(move, list, fetch),
    { ...printReceipt(move, list, fetch), when: hasReceiptPrinter(list) },
    ...again(move, list, ['cancel_document', 'modify_document', 'repeat_document']),
    verify(move, list),
    ...copies(move, list, { parties: move }),
    sign(move, list, fetch),
  ],
  fetch,
  printAll: { button: 'move_list_print_all_button', file: 'moves.pdf' },
};
