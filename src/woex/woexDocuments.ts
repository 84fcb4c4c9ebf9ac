import { concludedKinds } from '../documents/concluding/concludedKinds.ts';
import { customerTitle } from '../documents/documentTypes.ts';
import { formatQuantity } from '../documents/formatQuantity.ts';
import { again, copies, printReceipt, verify } from '../documents/lists/actions.ts';
import type { Card, DocumentKind, DocumentSheet, Figure, SavedLine } from '../documents/lists/kind.ts';
import { heeds, type Listing, listedDocuments, startOrder, typeOf } from '../documents/lists/listing.ts';
import { openPdf, sign } from '../documents/lists/papers.ts';
import { nameWithCode, shownSerials } from '../documents/lists/parts.ts';
import { handledMutation } from '../server/handled.ts';
import { serverRows } from '../server/rows.ts';
import type {
  THfWoexPagedQuery_tHfWoexPagedParametrized_nodes,
  THfWoexPagedQueryVariables,
  THfWoexPagedSortField,
} from '../server/types.generated.ts';
import { askForScreen } from '../server/useAnswer.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType } from '../session/user.ts';
import { formatDate } from '../text/format.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { RemoveTHfWoexItemMutation, THfWoexPagedQuery } from './woex.generated.ts';
import { filtersLikeWoex, type WoexFilters, woexFilters, woexSortFields } from './woexFilters.ts';
import { THfWoexItemsQuery } from './woexLines.generated.ts';

type Woex = THfWoexPagedQuery_tHfWoexPagedParametrized_nodes;

const { fetch } = concludedKinds.Woex;

/** Production documents: each is about one article that is made. */
export const woexDocuments: DocumentKind<Woex, WoexFilters, THfWoexPagedQueryVariables, THfWoexPagedSortField> = {
  rows: (variables) => serverRows(THfWoexPagedQuery, variables),
  limits: listedDocuments,
  filters: woexFilters,
  sortFields: woexSortFields,
  order: (list) => startOrder(list, 'Woex'),
  together: filtersLikeWoex,
  card,
  sheet,
  lines,
  removeLine: (variables) => handledMutation(RemoveTHfWoexItemMutation, variables, { mustBeDone: true }),
  // The server tells no fiscal code of theirs, but each bill was given one before it was saved.
  keepsLines: (woex, list) => !!typeOf(woex, list).mustFiscalize,
  actions: (woex, list) => [
    openPdf(woex, list, fetch),
    printReceipt(woex, list, fetch),
    ...again(woex, list, ['cancel_document', 'repeat_document']),
    verify(woex, list),
    ...copies(woex, list, {}),
    sign(woex, list, fetch),
  ],
  fetch,
};

const quantity = (label: TextKey, value: number | null, type: DocumentType): Figure => ({
  label: byKey(label),
  value: formatQuantity(value, type),
});

/** A production document in the list. */
function card(woex: Woex, list: Listing): Card {
  const { settings } = list;
  const type = typeOf(woex, list);
  const heedsDepartment = heeds(list, 'showDepartmentAsReceiver');
  const subject = settings.showDepartmentAsReceiver && heedsDepartment ? woex.acDept : woex.acReceiver;
  const hasBody = !!subject?.trim() || !settings.articleDontShowPriceAnyWhere;
  const [name, code] =
    type.showDepartmentAsReceiver && heedsDepartment
      ? [woex.acDeptNavigation?.acName2, woex.acDept]
      : [woex.acConsigneeNavigation?.acName2, woex.acConsignee];
  const isSame = (code?.trim() ?? '') === (woex.acReceiver?.trim() ?? '');
  const parties = [
    { label: customerTitle(settings), value: nameWithCode(name, code) },
    { label: byKey('customer'), value: isSame ? '' : nameWithCode(woex.acReceiverNavigation?.acName2, woex.acReceiver) },
  ];
  const production = [
    { label: byKey('THfWoexPagedSortField.acIdent'), value: woex.acIdent?.trim() ?? '' },
    quantity('planned_qty', woex.anPlanQty, type),
    quantity('produced_qty', woex.anProducedQty, type),
  ];
  return {
    date: formatDate(woex.adDate),
    figures: hasBody ? parties : [],
    references: hasBody ? production : undefined,
    notes: [woex.acNote],
  };
}

/** A production document opened from its list. */
function sheet(woex: Woex, list: Listing): DocumentSheet {
  const type = typeOf(woex, list);
  return {
    title: nameWithCode(woex.acReceiverNavigation?.acName2, woex.acReceiver),
    figures: [
      [
        { label: byKey('date'), value: formatDate(woex.adDate) },
        { label: byKey('THfWoexPagedSortField.acIdent'), value: woex.acIdent?.trim() ?? '' },
        quantity('planned_qty_long', woex.anPlanQty, type),
        quantity('produced_qty_long', woex.anProducedQty, type),
        quantity('scrap_qty_long', woex.anScrapQty, type),
        quantity('waste_qty_long', woex.anWasteQty, type),
      ],
    ],
    notes: [woex.acNote],
  };
}

async function lines(woex: Woex, list: Listing): Promise<SavedLine[]> {
  const type = typeOf(woex, list);
  const { tHfWoexItem } = await askForScreen(THfWoexItemsQuery, { ackeys: [woex.acKey ?? ''], warehouse: type.warehouseName ?? '' });
  const woexLines = withoutNulls(tHfWoexItem);
  return woexLines.map((line) => ({
    anNo: line.anNo,
    name: line.acIdentNavigation?.acName,
    code: line.acIdent,
    note: line.acNote,
    serials: shownSerials(line.tHfWoexItemSerialNos, line.acIdentNavigation),
    cells: [
      quantity('planned_qty', line.anPlanQty, type),
      quantity('produced_qty', line.anQty, type),
      quantity('scrap_qty', line.anScrapQty, type),
      quantity('waste_qty', line.anWasteQty, type),
    ],
  }));
}
