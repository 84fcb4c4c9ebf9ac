import type { Customer } from '../customers/customer.ts';
import { SingleTHeSetSubjQuery } from '../customers/customers.generated.ts';
import { payMethods } from '../customers/methods.ts';
import { customerWithCode } from '../documents/copying/conversion.ts';
import type { BerthDraft } from '../documents/drafts/berthDraft.ts';
import { reportError } from '../reports/reports.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { getText, putText } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { readJson } from '../text/json.ts';
import { endCustomer } from './issuedInvoice.ts';
import { recallOffers } from './learnOffers.ts';
import type { OpenInvoice } from './openInvoice.ts';

type Location = NonNullable<BerthDraft['location']>;

const lastLocation = ({ type }: Pick<OpenInvoice, 'type'>) => ({ context: 'qoj_invoice_location', key: '', userDocId: type.id }) as const;

/** A clerk works at one place for days. */
export const rememberLocation = (invoice: OpenInvoice, location: Location) =>
  putText(localData().db, lastLocation(invoice), JSON.stringify(location)).catch(reportError);

/** Fills in what holds for most guests: they pay cash, and nobody knows them by name. Whatever can't be loaded is left to the clerk. */
export async function presetInvoice(invoice: OpenInvoice): Promise<void> {
  await recallOffers().catch(reportError);
  const { location, payMethod, customer } = invoice.now();
  const steps = [
    !location &&
      getText(localData().db, lastLocation(invoice)).then((text) => {
        const location: Location | undefined = readJson(text);
        if (location) invoice.fillIn((draft) => (draft.location ? undefined : { location }));
      }),
    !payMethod &&
      payMethods(undefined, { hideLoading: true, fromMemory: true }).then((methods) => {
        const payMethod = methods.find(({ acPayMethod }) => acPayMethod?.trim() === '1');
        invoice.fillIn((draft) => (draft.payMethod ? undefined : { payMethod }));
      }),
    !customer && namelessCustomer().then((customer) => invoice.fillIn((draft) => (draft.customer ? undefined : { customer }))),
  ];
  await Promise.all(steps.map((step) => (step ? step.catch(reportError) : undefined)));
}

export const namelessCustomer = async (): Promise<Customer> =>
  (await customerInErp(endCustomer).catch(reportError)) ?? customerWithCode(endCustomer);

/** The customer's record in the ERP, with address and rebate. */
export async function customerInErp(acSubject: string): Promise<Customer | undefined> {
  const { singleTHeSetSubj } = await handledQuery(SingleTHeSetSubjQuery, { acSubject }, { ...unnoticed, fromMemory: true });
  return singleTHeSetSubj ?? undefined;
}
