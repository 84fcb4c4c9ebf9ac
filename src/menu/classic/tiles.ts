import { documentTypeTitle } from '../../documents/documentTypes.ts';
import { incomeTitle } from '../../income/openIncome.ts';
import { type DocumentType, documentTypes, seesAnalysis, type User } from '../../session/user.ts';
import type { TextKey } from '../../text/texts.ts';
import { type Destination, toFeature } from '../destinations.ts';
import { canCreate, type Feature, featuresOf } from '../kinds.ts';

export type TilePicture = 'boat' | 'list' | 'newDocument' | 'archive' | 'warehouse' | 'analysis' | 'cashRegister' | 'noPermissions';

interface Choice {
  type: DocumentType;
  to: Destination;
}

/** One kind of work, for all document types with which the user does it. */
export interface Tile {
  title: TextKey;
  picture: TilePicture;
  subtitle?: string;
  /** With several document types, the user picks one. */
  to: Destination | Choice[];
}

export function classicTiles(user: User): Tile[] {
  const all = documentTypes(user);
  const ownWorkOrders = all.filter(({ functionality }) => functionality === 'SELVARD_USER_WORK_ORDERS').slice(0, 1);
  const types = all.filter(({ functionality }) => functionality !== 'SELVARD_USER_WORK_ORDERS');
  const offering = (feature: Feature) => types.filter((type) => featuresOf(type).includes(feature));
  const berths = types.filter(({ functionality }) => functionality === 'QOJ_INVOICE');
  const warehouses = types.filter((type) => type.warehouseName?.trim() && !berths.includes(type));
  const warehouseNames = [...new Set(warehouses.map(({ warehouseName }) => warehouseName))].join(', ');
  const analysis: Tile = { title: 'analysis', picture: 'analysis', to: { page: 'analysis', input: { isStandalone: true } } };

  return [
    ...tile('open_jobs', 'boat', ownWorkOrders, toNew, ''),
    ...tile('work_orders', 'list', ownWorkOrders, toPage('List'), ''),
    ...tile('new_document', 'newDocument', types.filter(canCreate), toNew),
    ...tile('document_list', 'list', offering('List'), toPage('List')),
    ...tile('open_documents', 'archive', offering('UnfinishedDocuments'), toPage('UnfinishedDocuments')),
    ...tile('warehouse_overview', 'warehouse', warehouses, toPage('Warehouse'), warehouseNames),
    ...tile('price_list', 'warehouse', berths.slice(0, 1), toPage('Warehouse'), namesOf(berths)),
    ...(seesAnalysis(user) ? [analysis] : []),
    ...(['recapitulation', 'cashiers_conclusion'] as const).flatMap((title) =>
      tile(
        title,
        'cashRegister',
        all.filter((type) => type.adminShowDailyIncome && incomeTitle(type) === title),
        toPage('DailyIncome'),
      ),
    ),
  ];
}

/** None when there is no document type for it. */
function tile(
  title: TextKey,
  picture: TilePicture,
  types: DocumentType[],
  to: (type: DocumentType) => Destination,
  subtitle = namesOf(types),
): Tile[] {
  const choices = types.map((type) => ({ type, to: to(type) }));
  const [first, ...others] = choices;
  return first ? [{ title, picture, subtitle, to: others.length ? choices : first.to }] : [];
}

const toNew = (type: DocumentType): Destination => ({ page: 'newDocument', input: { type } });
const toPage = (feature: Feature) => (type: DocumentType) => toFeature(feature, [type]);

/** The name of a single type. Of several types only the codes have room. */
function namesOf(types: DocumentType[]) {
  const [first, ...others] = types;
  if (first && !others.length) return documentTypeTitle(first, undefined);
  return types.map(({ type }) => type).join(', ');
}
