import type { Customer } from '../../customers/customer.ts';
import type {
  SubmittingQOJInvoiceCustomerInput,
  SubmittingQOJInvoiceItemInput,
  SubmittingQOJInvoiceViewModelInput,
  THeMovePDFQuery,
  THeSetPayMetsQuery_tHeSetPayMets,
  VOPSetDeptsQuery_vOPSetDepts,
  VOPSetItemsQuery_vOPSetItems,
} from '../../server/types.generated.ts';
import {
  date,
  integer,
  list,
  needed,
  number,
  object,
  orNull,
  record,
  type StoredForm,
  text,
  tuple,
  whole,
} from '../../storage/drafts/storedForms.ts';
import type { DraftBase } from './draft.ts';
import { baseFields, customerForm } from './storedDraft.ts';

export interface BerthLine {
  /** The first line entered has 1. */
  readonly number: number;
  /** The service with its prices and taxes. */
  readonly service?: VOPSetItemsQuery_vOPSetItems;
  /** The line as it is sent. */
  readonly entered?: SubmittingQOJInvoiceItemInput;
}

/** An invoice for a berth that is being entered. */
export interface BerthDraft extends DraftBase {
  /** The boat's owner. */
  readonly customer?: Customer;
  /** The article code of the line that the editor marks as wrong. */
  readonly problemAcIdent?: string;
  readonly items?: readonly BerthLine[];
  readonly uid?: string;
  /** The port. */
  readonly location?: VOPSetDeptsQuery_vOPSetDepts;
  readonly payMethod?: THeSetPayMetsQuery_tHeSetPayMets;
  readonly boatLength?: number;
  readonly berth?: string;
  readonly vesselName?: string;
  /** The invoice as it was sent when saving failed. */
  readonly triedSubmitting?: SubmittingQOJInvoiceViewModelInput;
  /** The invoice as the server would answer it for printing. */
  readonly serverModelMimic?: THeMovePDFQuery;
}

const enteredForm = record<SubmittingQOJInvoiceItemInput>({
  quantity: needed(number),
  anRebate: needed(number),
  rebate1: needed(number),
  rebate2: needed(number),
  rebate3: needed(number),
  acIdent: text,
  acNote: text,
  anPrice: needed(number),
  boatLength: needed(number),
  numberOfDays: needed(whole),
});

const submissionForm = record<SubmittingQOJInvoiceViewModelInput>({
  date: needed(date),
  note: text,
  customer: record<SubmittingQOJInvoiceCustomerInput>({ acSubject: text }),
  moveItems: list(orNull(enteredForm)),
  documentType: text,
  berth: text,
  boatName: text,
  payMethod: text,
  department: text,
  printTime: date,
  boatLength: number,
  uID: text,
});

const storedLine = tuple<[number, VOPSetItemsQuery_vOPSetItems, SubmittingQOJInvoiceItemInput]>(integer, object(), enteredForm);

/** Stored as a list of three. */
const berthLineForm: StoredForm<BerthLine> = {
  read(stored) {
    const [number = 0, service, entered] = storedLine.read(stored);
    return { number, service, entered };
  },
  write: ({ number, service, entered }) => storedLine.write([number, service, entered]),
};

const { note, ...base } = baseFields;

export const berthDraftForm = record<BerthDraft>({
  ...base,
  customer: customerForm,
  problemAcIdent: text,
  items: list(berthLineForm),
  note,
  uid: text,
  location: object(),
  payMethod: object(),
  boatLength: number,
  berth: text,
  vesselName: text,
  triedSubmitting: submissionForm,
  serverModelMimic: object(),
});
