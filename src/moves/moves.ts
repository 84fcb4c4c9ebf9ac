import { kinds } from '../documents/concluding/kinds.ts';
import { again, copies, hasReceiptPrinter, openPdf, printA4, printReceipt, sign } from '../documents/lists/actions.ts';
import type { Action, DocumentKind } from '../documents/lists/kind.ts';
import type { Listing } from '../documents/lists/listing.ts';
import { handledMutation } from '../server/handled.ts';
import { serverRows } from '../server/rows.ts';
import type { THeMovePagedQueryVariables, THeMovePagedSortField } from '../server/types.generated.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { type Move, moveCard } from './moveCard.ts';
import { type MoveFilters, moveFilters, moveLimits, moveOrder, moveSortFields, togetherWith } from './moveFilters.ts';
import { moveLines, moveSheet } from './moveSheet.ts';
import { RemoveTHeMoveItemMutation, THeMovePagedQuery, VerifyDocumentMutation } from './moves.generated.ts';

const { fetch } = kinds.Move;

/** Goods moves in their list: invoices, delivery notes, receipts, transfers and the other documents by which goods come and go. */
export const moves: DocumentKind<Move, MoveFilters, THeMovePagedQueryVariables, THeMovePagedSortField> = {
  rows: (variables) => serverRows(THeMovePagedQuery, variables),
  limits: moveLimits,
  filters: moveFilters,
  sortFields: moveSortFields,
  order: moveOrder,
  together: togetherWith,
  card: moveCard,
  sheet: moveSheet,
  lines: moveLines,
  removeLine: (variables) => handledMutation(RemoveTHeMoveItemMutation, variables),
  actions: (move, list) => [
    openPdf,
    printA4(list),
    { ...printReceipt(move, list, fetch), when: hasReceiptPrinter(list) },
    ...again(move, list, ['cancel_document', 'modify_document', 'repeat_document']),
    verify(move, list),
    ...copies(move, list, ({ type }) => `${byKey('copy_into')} ${type}`),
    sign(list),
  ],
  fetch,
  printAllButton: 'move_list_print_all_button',
};

export const verify = ({ acKey }: Pick<Move, 'acKey'>, { settings }: Listing): Action => ({
  id: 'verify_document',
  when: !!settings.allowManualVerifyFromDocumentOverview,
  changes: true,
  run: async () => {
    const { verifyDocument } = await handledMutation(VerifyDocumentMutation, { acKey: acKey ?? '', documentId: settings.id });
    if (verifyDocument) showToast(byKey('document_verified'));
  },
});
