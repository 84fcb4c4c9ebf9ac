import { draftBox, kindOf } from '../documents/functionalities.ts';
import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { colors } from '../ui/theme.ts';

/** The groups of the menu in their order on the screen, each with the colour of its cards. */
export const groupColors = {
  Invoice: colors.orange,
  DeliveryNote: colors.blue,
  Order: colors.green,
  WorkOrder: colors.primaryLight,
  Picking: colors.yellowColor,
  Analysis: colors.red,
  FixedAssets: colors.lightGray,
  Inventory: colors.cartonBrown,
  WarehouseReceipts: colors.lightBlue,
  WorkflowTasks: colors.red,
  DetachedOfflineDocuments: colors.primaryColor,
  PriceChange: colors.red,
  FIS: colors.fisGreen,
  DMSDocuments: colors.pink,
  Transfers: colors.transferBlue,
  Production: colors.slateGreen,
} as const;

export type Group = keyof typeof groupColors;

/** The group in which the menu shows a document type; some are only reached from other documents. */
export const groupOf = ({ functionality }: DocumentType) => kindOf(functionality).menu;

/** The colour of a document type's cards: that of its group. */
export function colorOf(type: DocumentType) {
  const group = groupOf(type);
  return group && groupColors[group];
}

export const hasAnyRight = ({ create, read, update, delete: remove }: DocumentType) => create || read || update || remove;

/** Whether the user can begin a document of this type with nothing. */
export const canCreate = (type: DocumentType) => type.create && (kindOf(type.functionality).begin ?? 'nowhere') !== 'nowhere';

/** Something to do with a document type besides making a new document: a button on its card. */
export type Feature = 'Warehouse' | 'List' | 'UnfinishedDocuments' | 'Subjects' | 'BaseWorkOrderDeviceHistory' | 'DailyIncome';

/**
 * The things to do with a document type, in the order of its buttons. `using` says how documents of this type are made from others; then
 * there are drafts also without the right to create.
 */
export function featuresOf(type: DocumentType, using?: DocumentTypePair['functionality']): Feature[] {
  const { functionality } = type;
  if (functionality === 'FIS_BARCODE_SCANNING') return [];
  const isTasks = functionality === 'WORK_FLOW_TASKS';
  const { warehouse, list } = kindOf(functionality);
  const offered: Record<Feature, unknown> = {
    Warehouse: type.read && !type.hideWarehouseOverview && warehouse,
    List: isTasks || (type.read && list),
    UnfinishedDocuments: (type.create || using) && draftBox(functionality, using),
    Subjects: type.showCustomerOverview && !isTasks,
    BaseWorkOrderDeviceHistory: type.showSerialNumberSearchForWorkOrders,
    DailyIncome: type.adminShowDailyIncome || functionality === 'QOJ_INVOICE',
  };
  return (Object.keys(offered) as Feature[]).filter((feature) => offered[feature]);
}
