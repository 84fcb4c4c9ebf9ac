import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import type { DocumentContext } from '../storage/drafts/keyValues.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import type { PageFor } from '../ui/navigation.tsx';

/** The kind of a document type: its list, its editor, its drafts and its printouts go by it. */
export type Functionality = DocumentType['functionality'];

/** The family of the server's operations that create and change a document. */
export type FunctionalityGroup = 'Order' | 'Move' | 'Woex' | 'Unknown';

/** What a goods move does with its goods. All that neither bills nor credits them counts as a delivery. */
export type Doing = 'deliver' | 'bill' | 'credit';

/** A kind of documents with its pages, which have the names by which `open` knows them. */
type Kind = Ways & (Entered | Other) & (GoodsMove | NoGoodsMove);

interface GoodsMove {
  group: 'Move';
  does: Doing;
}

interface NoGoodsMove {
  /** None: no document of this kind is ever made from another one. */
  group?: Exclude<FunctionalityGroup, 'Move'>;
  does?: undefined;
}

/** Documents of the kind are entered in an editor that shows the title of a new one, such as "Novi račun". */
interface Entered {
  /** Where the device keeps its drafts. */
  drafts: 'generic_documents' | 'qoj_invoices';
  newTitle: TextKey;
}

/** All other documents come into being without that editor. */
interface Other {
  drafts?: Exclude<DocumentContext, Entered['drafts']>;
  newTitle?: undefined;
  begin?: Exclude<Ways['begin'], 'editor' | 'stocktaking'>;
}

interface Ways {
  name: TextKey;
  /** Its group in the menu. None: it is only reached from other documents. */
  menu?:
    | 'DeliveryNote'
    | 'DetachedOfflineDocuments'
    | 'DMSDocuments'
    | 'FIS'
    | 'FixedAssets'
    | 'Inventory'
    | 'Invoice'
    | 'Order'
    | 'PriceChange'
    | 'Production'
    | 'Transfers'
    | 'WarehouseReceipts'
    | 'WorkflowTasks'
    | 'WorkOrder';
  /**
   * How a new one begins: in one of the ways that `startDocument` knows, or on a page of its own, which is given the drafts too. None: it is made
   * from others, or comes into being elsewhere. "nowhere": the menu has a way to it all the same, and it ends there.
   */
  begin?: 'detachedDocument' | 'editor' | 'files' | 'nowhere' | 'receiptScan' | 'stocktaking' | PageFor<{ type: DocumentType }>;
  /** None: such documents are never listed. */
  list?: PageFor<{ types: DocumentType[] }>;
  /** The page that the menu opens as its warehouse. */
  warehouse?: 'stock' | PageFor<{ type: DocumentType }>;
}

const goods = { drafts: 'generic_documents', warehouse: 'stock' } as const;
const move = { begin: 'editor', list: 'moveList', group: 'Move', ...goods } as const;
const workOrder = { menu: 'WorkOrder', begin: 'workOrder', list: 'workOrderList', drafts: 'work_orders', warehouse: 'stock' } as const;

/** All kinds of documents, with their pages. */
const kinds: Record<string, Kind> = {
  ORDERS: { name: 'orders', newTitle: 'neworders', menu: 'Order', begin: 'editor', list: 'orderList', group: 'Order', ...goods },
  INVOICES: { name: 'invoices', newTitle: 'newinvoices', menu: 'Invoice', does: 'bill', ...move },
  INVOICE_DELIVERY_NOTES: { name: 'invoiceDeliveryNotes', newTitle: 'newinvoiceDeliveryNotes', menu: 'Invoice', does: 'bill', ...move },
  DELIVERY_NOTES: { name: 'deliveryNotes', newTitle: 'newdeliveryNotes', menu: 'DeliveryNote', does: 'deliver', ...move },
  DELIVERY_NOTES_FROM_ORDER: {
    name: 'deliveryNotesFromOrder',
    newTitle: 'newdeliveryNotesFromOrder',
    group: 'Move',
    does: 'deliver',
    ...goods,
  },
  APPROVALS: { name: 'approvals', newTitle: 'newapprovals', list: 'moveList', group: 'Move', does: 'credit', ...goods },
  WAREHOUSE_RECEIPT: { name: 'warehouseReceipt', newTitle: 'newwarehouseReceipt', menu: 'WarehouseReceipts', does: 'deliver', ...move },
  TRANSFER: { name: 'transfer', newTitle: 'newtransfer', menu: 'Transfers', does: 'deliver', ...move },
  INVENTORY: { name: 'inventory', newTitle: 'newinventory', menu: 'Inventory', does: 'deliver', ...move, begin: 'stocktaking' },
  PRICE_CHANGE_RECORDS: { name: 'priceChangeRecords', newTitle: 'newpriceChangeRecords', menu: 'PriceChange', does: 'deliver', ...move },
  WOEX: { name: 'woex', newTitle: 'newwoex', menu: 'Production', begin: 'editor', list: 'woexList', group: 'Woex', ...goods },
  DELIVERY_NOTES_CONTROL: { name: 'deliveryNotesControl', newTitle: 'new_document', list: 'moveList', group: 'Unknown', ...goods },
  QOJ_INVOICE: {
    name: 'qojInvoice',
    newTitle: 'newqojInvoice',
    menu: 'Invoice',
    begin: 'berthInvoice',
    list: 'berthInvoiceList',
    drafts: 'qoj_invoices',
    warehouse: 'berthLocations',
    group: 'Unknown',
  },
  WORK_ORDERS_RECEPTION: { name: 'workOrdersReception', group: 'Unknown', ...workOrder },
  WORK_ORDERS_OPERATIVE: { name: 'workOrdersOperative', group: 'Unknown', ...workOrder },
  BASE_WORK_ORDERS: { name: 'baseWorkOrders', ...workOrder },
  SELVARD_USER_WORK_ORDERS: {
    name: 'selvardUserWorkOrders',
    menu: 'WorkOrder',
    begin: 'openJobs',
    list: 'pastShipOrders',
    group: 'Unknown',
  },
  FIXED_ASSETS: { name: 'fixedAssets', menu: 'FixedAssets', begin: 'nowhere', warehouse: 'fixedAssets', group: 'Unknown' },
  WORK_FLOW_TASKS: { name: 'workFlowTasks', menu: 'WorkflowTasks', begin: 'nowhere', list: 'workflowTasks' },
  DETACHED_OFFLINE_DOCUMENTS: {
    name: 'detachedOfflineDocuments',
    menu: 'DetachedOfflineDocuments',
    begin: 'detachedDocument',
    warehouse: 'stock',
  },
  FIS_BARCODE_SCANNING: { name: 'fisBarcodeScanning', menu: 'FIS', begin: 'receiptScan' },
  TMN_DOCUMENTS_DIRECT: { name: 'tmnDocumentsDirect', menu: 'DMSDocuments', begin: 'files', list: 'archiveList' },
  TMN_DOCUMENTS_WEB: { name: 'tmnDocumentsWeb', menu: 'DMSDocuments', warehouse: 'stock' },
  TMN_DOCUMENTS_CLASSIFICATION_QUEUE: { name: 'tmnDocumentsClassificationQueue', menu: 'DMSDocuments', list: 'archiveList' },
} satisfies Record<Exclude<Functionality, '%future added value'>, Kind>;

/** A newer server may send kinds that this app doesn't know yet. */
const newer: Kind = { name: 'unknown_functionality', warehouse: 'stock', group: 'Unknown' };

/** The kind that a functionality stands for, with its pages. */
export const kindOf = (functionality: Functionality) => kinds[functionality] ?? newer;

export const doingOf = ({ functionality }: Pick<DocumentType, 'functionality'>): Doing => kindOf(functionality).does ?? 'deliver';

export const functionalityName = (functionality: Functionality) => byKey(kindOf(functionality).name);

/** The title of the editor: "Novi račun". */
export function newDocumentTitle({
  printDocumentTitleOverride,
  functionality,
  type,
}: Pick<DocumentType, 'printDocumentTitleOverride' | 'functionality' | 'type'>) {
  const name = printDocumentTitleOverride?.trim() || byKey(kindOf(functionality).newTitle ?? 'new_document');
  return `${name} (${type})`;
}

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

const successors: { [Group in FunctionalityGroup]?: readonly FunctionalityGroup[] } = {
  Order: ['Order', 'Move'],
  Move: ['Move', 'Order'],
  Woex: ['Woex'],
};

/** Whether documents of the second type can ever be made of those of the first one. Only orders are picked, and goods leave with them. */
export function canBecome(
  from: Pick<DocumentType, 'functionality'>,
  to: Pick<DocumentType, 'functionality'>,
  pairFunctionality?: DocumentTypePair['functionality'],
): boolean {
  const [source, target] = [from, to].map(({ functionality }) => kindOf(functionality).group);
  if (pairFunctionality === 'PICKING') return source === 'Order' && target === 'Move';
  return !!source && !!target && !!successors[source]?.includes(target);
}

/** Whether each form of the menu leads to the type's drafts, and to their bin. */
export const hasDraftsInMenu = ({ functionality, create }: Pick<DocumentType, 'functionality' | 'create'>) =>
  create && !!kindOf(functionality).menu;

/** An order that is picked by scanning has its own kind of draft, whatever document comes of it. */
export const draftBox = (
  functionality: Functionality,
  pairFunctionality?: DocumentTypePair['functionality'],
): DocumentContext | undefined => (pairFunctionality === 'PICKING' ? 'picking_documents' : kindOf(functionality).drafts);
