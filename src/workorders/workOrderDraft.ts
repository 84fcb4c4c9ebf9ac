import type { Article } from '../articles/article.ts';
import type { Customer } from '../customers/customer.ts';
import type { DraftBase } from '../documents/drafts/draft.ts';
import { baseFields, customerForm } from '../documents/drafts/storedDraft.ts';
import { articleForm } from '../documents/drafts/storedLines.ts';
import type {
  GetWorkOrderQuery_workOrder,
  NullWorkOrdersPagedQuery_tHeMovePaged_nodes,
  THeCostDrvPagedQuery_tHeCostDrvPaged_nodes,
} from '../server/types.generated.ts';
import { date, flag, list, object, record, text } from '../storage/drafts/storedForms.ts';
import type { HeaderEntries, KnownTexts } from './header/fields.ts';

/** What tells which work order has come of a start. */
export interface SentStart {
  readonly time?: string;
  readonly customer?: string;
  readonly bearer?: string;
  readonly note?: string;
}

/** A work order that is being entered. */
export interface WorkOrderDraft extends DraftBase, Partial<HeaderEntries> {
  readonly known?: KnownTexts;
  /** The articles that are offered as kinds of work. */
  readonly specificationOptions?: readonly Article[];
  /** Material, services, receptions and all else that was entered. */
  readonly workOrderState?: GetWorkOrderQuery_workOrder;
  readonly customer?: Customer;
  readonly buyer?: Customer;
  readonly bearer?: THeCostDrvPagedQuery_tHeCostDrvPaged_nodes;
  /** The open work order that this one continues. */
  readonly nullWorkOrder?: NullWorkOrdersPagedQuery_tHeMovePaged_nodes;
  readonly receptionMode?: boolean;
  readonly costPlace?: string;
  /** The start that got no answer. */
  readonly sentStart?: SentStart;
}

const { note, acDoc1, adDateDoc1, acDoc2, adDateDoc2, ...base } = baseFields;

export const workOrderDraftForm = record<WorkOrderDraft>({
  ...base,
  known: object(),
  specificationOptions: list(articleForm),
  workOrderState: object(),
  customer: customerForm,
  buyer: customerForm,
  bearer: object(),
  nullWorkOrder: object(),
  receptionMode: flag,
  contact: text,
  signatory: text,
  startingMileage: text,
  endingMileage: text,
  otherAcWorkers: list(text),
  note,
  costPlace: text,
  sentStart: record<SentStart>({ time: date, customer: text, bearer: text, note: text }),
  acDoc1,
  acDoc2,
  acFieldSF: text,
  adDateDoc1,
  adDateDoc2,
});
