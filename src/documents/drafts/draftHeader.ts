import { type Customer, contactsOwner } from '../../customers/customer.ts';
import { fiscalDay } from '../../fiscal/fiscalTime.ts';
import type { DocumentType } from '../../session/user.ts';
import { readDateTime, startOfDay, writeLocalDateTime } from '../../text/dates.ts';
import type { Draft } from './draft.ts';

const calendarDay = (date: Date, daysLater?: number) => writeLocalDateTime(startOfDay(date, daysLater));

/** The customer's days for payment are calendar days. */
const dueDate = (adDate: string, customer: Customer | undefined) => calendarDay(readDateTime(adDate), customer?.anDaysForPayment);

type DatedDraft = Draft & Required<Pick<Draft, 'adDate' | 'dateTime' | 'adDateDue'>>;

/** The draft with its day, its time stamp and the day by which it is paid. Older versions of the app stored drafts without them. */
export function withDates(draft: Draft, today: Date): DatedDraft {
  const adDate = calendarDay(readDateTime(draft.adDate ?? draft.dateTime) ?? today);
  const adDateDue = draft.adDateDue ? calendarDay(readDateTime(draft.adDateDue)) : dueDate(adDate, draft.customer);
  return { ...draft, adDate, dateTime: draft.dateTime ?? adDate, adDateDue };
}

/** The draft for another customer, with a due date by their terms. A contact who is one of the last customer's people goes with that one. */
export function withCustomerAndDueDate(draft: Draft, customer: Customer, today: Date): Draft {
  const isContactGone = draft.contactOf && draft.contactOf !== contactsOwner(customer);
  // An empty one: without any, a document that is changed would keep the one that it has.
  const contact = isContactGone ? { contact: '', contactOf: undefined } : {};
  return withDates({ ...draft, ...contact, customer, adDateDue: undefined }, today);
}

export function withAdDate(draft: Draft, date: Date): Draft {
  const adDate = calendarDay(date);
  return { ...draft, adDate, dateTime: adDate, adDateDue: dueDate(adDate, draft.customer) };
}

/**
 * A fiscal bill is of the day on which it is issued, as its money and its VAT are, and the number of any document belongs to the year of that day. So a
 * day that the app has filled in, and not the user, gives way to it. A changed document keeps its day, and a stocktaking that of the count.
 */
export function withDayOfIssue(draft: Draft, { mustFiscalize }: Pick<DocumentType, 'mustFiscalize'>, issuedAt: Date): Draft {
  const today = fiscalDay(issuedAt);
  const { adDate, adDateDue, localCreatedAt } = withDates(draft, today);
  const isDayOfBeginning = !!localCreatedAt && adDate === calendarDay(fiscalDay(readDateTime(localCreatedAt)));
  const isFilledIn = draft.isDayEntered === undefined ? isDayOfBeginning : !draft.isDayEntered;
  const isOfAnotherYear = readDateTime(adDate).getFullYear() !== today.getFullYear();
  if (!isFilledIn || !(mustFiscalize || isOfAnotherYear) || draft.date || draft.updateExisting) return draft;
  // Where the bill isn't issued after all, the next try is of a day of its own.
  const dated = { ...withAdDate(draft, today), isDayEntered: false };
  return adDateDue === dueDate(adDate, draft.customer) ? dated : { ...dated, adDateDue };
}

export const withAdDateDue = (draft: Draft, date: Date | undefined): Draft => ({ ...draft, adDateDue: date && calendarDay(date) });
