import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import type { DocumentContext } from '../storage/keyValues.ts';
import { byKey, type TextKey } from '../text/texts.ts';

/** What kind of document a document type is: its list, its editor, its drafts and its printouts go by it. */
export type Functionality = DocumentType['functionality'];

/** The family of the server's operations that create and change a document. */
export type FunctionalityGroup = 'Order' | 'Move' | 'Woex' | 'Unknown';

/** The page that lists the documents of one kind. */
export type ListPage =
  'berthInvoiceList' | 'moveList' | 'officeDocumentList' | 'orderList' | 'ownWorkOrderList' | 'taskList' | 'woexList' | 'workOrderList';

interface Kind {
  name: TextKey;
  list?: ListPage;
  /** None: no document of this kind is ever made from another one. */
  group?: FunctionalityGroup;
  /** Where the device keeps its drafts. */
  drafts?: DocumentContext;
}

const generic = { drafts: 'generic_documents' } as const;
const move = { list: 'moveList', group: 'Move', ...generic } as const;

const kinds: Record<string, Kind> = {
  ORDERS: { name: 'orders', list: 'orderList', group: 'Order', ...generic },
  INVOICES: { name: 'invoices', ...move },
  INVOICE_DELIVERY_NOTES: { name: 'invoiceDeliveryNotes', ...move },
  DELIVERY_NOTES: { name: 'deliveryNotes', ...move },
  DELIVERY_NOTES_FROM_ORDER: { name: 'deliveryNotesFromOrder', group: 'Move', ...generic },
  APPROVALS: { name: 'approvals', ...move },
  WAREHOUSE_RECEIPT: { name: 'warehouseReceipt', ...move },
  TRANSFER: { name: 'transfer', ...move },
  INVENTORY: { name: 'inventory', ...move },
  PRICE_CHANGE_RECORDS: { name: 'priceChangeRecords', ...move },
  WOEX: { name: 'woex', list: 'woexList', group: 'Woex', ...generic },
  DELIVERY_NOTES_CONTROL: { name: 'deliveryNotesControl', list: 'moveList', group: 'Unknown', ...generic },
  QOJ_INVOICE: { name: 'qojInvoice', list: 'berthInvoiceList', group: 'Unknown', drafts: 'qoj_invoices' },
  WORK_ORDERS_RECEPTION: { name: 'workOrdersReception', list: 'workOrderList', group: 'Unknown', drafts: 'work_orders' },
  WORK_ORDERS_OPERATIVE: { name: 'workOrdersOperative', list: 'workOrderList', group: 'Unknown', drafts: 'work_orders' },
  BASE_WORK_ORDERS: { name: 'baseWorkOrders', list: 'workOrderList', drafts: 'work_orders' },
  SELVARD_USER_WORK_ORDERS: { name: 'selvardUserWorkOrders', list: 'ownWorkOrderList', group: 'Unknown' },
  FIXED_ASSETS: { name: 'fixedAssets', group: 'Unknown', drafts: 'fixed_assets' },
  WORK_FLOW_TASKS: { name: 'workFlowTasks', list: 'taskList' },
  DETACHED_OFFLINE_DOCUMENTS: { name: 'detachedOfflineDocuments' },
  FIS_BARCODE_SCANNING: { name: 'fisBarcodeScanning' },
  TMN_DOCUMENTS_DIRECT: { name: 'tmnDocumentsDirect', list: 'officeDocumentList' },
  TMN_DOCUMENTS_WEB: { name: 'tmnDocumentsWeb' },
  TMN_DOCUMENTS_CLASSIFICATION_QUEUE: { name: 'tmnDocumentsClassificationQueue', list: 'officeDocumentList' },
} satisfies Record<Exclude<Functionality, '%future added value'>, Kind>;

/** A newer server may send kinds that this app doesn't know yet. */
const newer: Kind = { name: 'unknown_functionality', group: 'Unknown' };

const kindOf = (functionality: Functionality) => kinds[functionality] ?? newer;

export const functionalityName = (functionality: Functionality) => byKey(kindOf(functionality).name);

/** The title of the editor: "Novi račun". */
export function newDocumentTitle({
  printDocumentTitleOverride,
  functionality,
  type,
}: Pick<DocumentType, 'printDocumentTitleOverride' | 'functionality' | 'type'>) {
  const name = printDocumentTitleOverride?.trim() || byKey(`new${kindOf(functionality).name}` as TextKey);
  return `${name} (${type})`;
}

/** Documents of some kinds are never listed. */
export const listPage = (functionality: Functionality) => kindOf(functionality).list;

export function functionalityGroup({ functionality }: Pick<DocumentType, 'functionality'>): FunctionalityGroup {
  const { group } = kindOf(functionality);
  if (!group) throw new Error(`${byKey('unknown_functionality')}: ${functionalityName(functionality)}`);
  return group;
}

/** Whether one list, and one new document, can take documents of all these types. */
export function belongTogether(types: readonly Pick<DocumentType, 'functionality'>[]): boolean {
  const groups = new Set(types.map(({ functionality }) => kindOf(functionality).group));
  return groups.size === 1 && !groups.has(undefined);
}

/** An order that is picked by scanning has its own kind of draft, whatever document comes of it. */
export const draftBox = (
  functionality: Functionality,
  pairFunctionality?: DocumentTypePair['functionality'],
): DocumentContext | undefined => (pairFunctionality === 'PICKING' ? 'picking_documents' : kindOf(functionality).drafts);
