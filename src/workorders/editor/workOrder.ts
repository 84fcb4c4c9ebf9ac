import type { Customer } from '../../customers/customer.ts';
import type {
  GetWorkOrderQuery_workOrder,
  GetWorkOrderQuery_workOrder_workMove,
  NullWorkOrdersPagedQuery_tHeMovePaged_nodes,
  THeCostDrvPagedQuery_tHeCostDrvPaged_nodes,
} from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import type { TextKey } from '../../text/texts.ts';
import type { HeaderEntries, KnownTexts } from '../header/fields.ts';
import type { SentStart } from '../workOrderDraft.ts';
import type { OpenLine } from './unsaved.ts';

export type WorkOrder = GetWorkOrderQuery_workOrder;
export type WorkOrderHeader = GetWorkOrderQuery_workOrder_workMove;
export type CostBearer = THeCostDrvPagedQuery_tHeCostDrvPaged_nodes;
export type NullWorkOrder = NullWorkOrdersPagedQuery_tHeMovePaged_nodes;

/** The work order that is open: as the server has it, and beside it what was entered and isn't saved yet. */
export interface WorkOrderState {
  /** The key of a work order that the server has. Until it is loaded, nothing more is known of it. */
  readonly acKey?: string;
  readonly loadedWorkOrder?: WorkOrder;
  /** Something was changed whose answer got lost, and nobody could look since. */
  readonly mayBeOld?: boolean;
  /** The server was silent when it was asked last. */
  readonly isUnreached?: boolean;
  /** Changes of the header that aren't saved. Loading it again takes out those that the server has by then. */
  readonly edited: Partial<HeaderEntries>;
  readonly known?: KnownTexts;
  readonly openLine?: OpenLine;
  /** For whom it will be started: who receives the work … */
  readonly selectedCustomer?: Customer;
  /** … who pays … */
  readonly selectedBuyer?: Customer;
  readonly selectedBearer?: CostBearer;
  readonly selectedNullWorkOrder?: NullWorkOrder;
  /** A cost bearer alone isn't enough to start it. */
  readonly customerRequired: boolean;
  readonly draftCreatedAt?: string;
  /** When starting it got no answer: the server may have it. */
  readonly triedAt?: string;
  readonly sentStart?: SentStart;
  /** The work orders that were there before it was started for the first time. */
  readonly thereBefore?: readonly string[];
  /** How much is being decided about it, such as its end or whether a line is saved: nobody leaves it meanwhile. */
  readonly settling?: number;
}

type Stage = 'new' | 'opening' | 'started' | 'ended';

export function stageOf({ acKey, loadedWorkOrder }: Pick<WorkOrderState, 'acKey' | 'loadedWorkOrder'>): Stage {
  if (!loadedWorkOrder) return acKey ? 'opening' : 'new';
  return loadedWorkOrder.workMove?.adFieldDA ? 'ended' : 'started';
}

/** The parts of a work order, in the order in which they are shown; what a document type has no use for is left out. */
const tabs = [
  { id: 'header' },
  { id: 'reception', hide: 'hideWorkOrderReception' },
  { id: 'specification', hide: 'hideWorkOrderSpecications' },
  { id: 'service', hide: 'hideWorkOrderServices' },
  { id: 'material', hide: 'hideWorkOrderMaterials' },
  { id: 'reclamations', hide: 'hideWorkOrderReclamations' },
  { id: 'images', hide: 'hideWorkOrderImages' },
] as const satisfies readonly { id: string; hide?: keyof DocumentType }[];

export type WorkOrderTab = (typeof tabs)[number]['id'];
export type LineTab = Exclude<WorkOrderTab, 'header'>;

/** Left out where a workshop only does the work: others take the devices in there. */
const notInOperative: readonly WorkOrderTab[] = ['reception', 'reclamations'];

type TabSettings = Pick<DocumentType, 'functionality' | Extract<(typeof tabs)[number], { hide: string }>['hide']>;

export const tabsOf = (type: TabSettings): WorkOrderTab[] =>
  tabs.flatMap((tab) => {
    const isLeftOut = type.functionality === 'WORK_ORDERS_OPERATIVE' && notInOperative.includes(tab.id);
    return isLeftOut || ('hide' in tab && type[tab.hide]) ? [] : tab.id;
  });

export const needsCustomer = ({ functionality }: Pick<DocumentType, 'functionality'>) =>
  functionality === 'WORK_ORDERS_RECEPTION' || functionality === 'BASE_WORK_ORDERS';

/** The lists that count as work, each with its word in "Dodajte …". */
const work = [
  { tab: 'material', list: 'workMaterial', word: 'material' },
  { tab: 'service', list: 'workServices', word: 'genitive_service' },
  { tab: 'specification', list: 'workSpec', word: 'genitive_work_specification' },
  { tab: 'reception', list: 'workReceptions', word: 'reception_singular' },
] as const;

/** The kinds of work that the user can add, when nothing was done yet. Where they can add none, none is missing. */
export function missingWork(workOrder: WorkOrder | undefined, type: TabSettings): TextKey[] | undefined {
  if (work.some(({ list }) => workOrder?.[list]?.length)) return;
  const shown = tabsOf(type);
  const words = work.flatMap(({ tab, word }) => (shown.includes(tab) ? word : []));
  return words.length ? words : undefined;
}

/** The workers of a work order are those who have work on it. */
export const workersOf = (workOrder: Pick<WorkOrder, 'workSpec'> | undefined): string[] => [
  ...new Set(workOrder?.workSpec?.flatMap((work) => work?.acWorker?.trim() || [])),
];
