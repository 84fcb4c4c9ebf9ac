import type { UpdateSubjectDtoInput, UpdateSubjectMutation } from '../../../server/types.generated.ts';
import type { Customer } from '../../customer.ts';
import { type Change, ownEmail, withOwnEmail } from '../record.ts';

/** The fields of a customer's card that can be changed, as the user enters them: where the server takes a code, there is the chosen record. */
export interface CustomerData {
  acName2: string;
  acPin: string;
  acPhone: string;
  acEmail: string;
  acAddress: string;
  anDaysForPayment: string;
  acWayOfSale: string | undefined;
  acPost: Customer['acPostNavigation'];
  acPayer: Customer['acPayerNavigation'];
  anClerk: Customer['anClerkNavigation'];
  acPayMethod: Customer['acPayMethodNavigation'];
}

export function dataOf(customer: Customer): CustomerData {
  return {
    acName2: customer.acName2?.trim() ?? '',
    acPin: customer.acPin?.trim() ?? '',
    acPhone: customer.acPhone?.trim() ?? '',
    acEmail: ownEmail(customer)?.acPhone?.trim() ?? '',
    acAddress: customer.acAddress?.trim() ?? '',
    anDaysForPayment: String(customer.anDaysForPayment),
    acWayOfSale: customer.acWayOfSale?.trim(),
    acPost: customer.acPostNavigation,
    acPayer: customer.acPayerNavigation,
    anClerk: customer.anClerkNavigation,
    acPayMethod: customer.acPayMethodNavigation,
  };
}

/** As the server takes it: it empties a text that is empty, and keeps what is left out, because nobody has ever chosen that. */
export const customerInput = (data: CustomerData) =>
  ({
    acName2: data.acName2.trim(),
    acPin: data.acPin.trim(),
    acPhone: data.acPhone.trim(),
    acEmail: data.acEmail.trim(),
    acAddress: data.acAddress.trim(),
    anDaysForPayment: Number(data.anDaysForPayment.trim() || Number.NaN),
    acWayOfSale: data.acWayOfSale || undefined,
    acPost: data.acPost?.acPost ?? undefined,
    acPayer: data.acPayer?.acSubject ?? undefined,
    anClerk: data.anClerk?.anUserId ?? undefined,
    acPayMethod: data.acPayMethod?.acPayMethod ?? undefined,
  }) satisfies Omit<UpdateSubjectDtoInput, 'acSubject'>;

/** The fields that the user has entered anew since the form was filled. */
export function changesOf(start: CustomerData, now: CustomerData): Partial<CustomerData> {
  const [before, after] = [customerInput(start), customerInput(now)];
  const isChanged = (name: string) => before[name as keyof CustomerData] !== after[name as keyof CustomerData];
  return Object.fromEntries(Object.entries(now).filter(([name]) => isChanged(name)));
}

export const isCustomerChanged = (start: CustomerData, now: CustomerData) => Object.keys(changesOf(start, now)).length > 0;

/** The server has accepted the data, and answers what it has now. */
export const withSavedData =
  (saved: NonNullable<UpdateSubjectMutation['updateSubject']>, data: CustomerData): Change =>
  (customer) => ({
    ...withOwnEmail(data.acEmail.trim())(customer),
    ...saved,
    acWayOfSale: data.acWayOfSale || customer.acWayOfSale,
    acPostNavigation: data.acPost,
    acPayerNavigation: data.acPayer,
    anClerkNavigation: data.anClerk,
    acPayMethodNavigation: data.acPayMethod,
  });
