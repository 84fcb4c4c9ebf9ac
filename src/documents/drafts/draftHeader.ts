import type { Customer } from '../../customers/customer.ts';
import { fiscalDay } from '../../fiscal/fiscalTime.ts';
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

/** The draft for another customer, with a due date by their terms. */
export function withCustomerAndDueDate(draft: Draft, customer: Customer, today: Date): Draft {
  return withDates({ ...draft, customer, adDateDue: undefined }, today);
}

export function withAdDate(draft: Draft, date: Date): Draft {
  const adDate = calendarDay(date);
  return { ...draft, adDate, dateTime: adDate, adDateDue: dueDate(adDate, draft.customer) };
}

/**
 * The number of a document belongs to the year in which it is issued. So a day of another year that the app has filled in, and not the user, gives
 * way to the day of issue. A stocktaking stays on the day of the count.
 */
export function withYearOfIssue(draft: Draft, issuedAt: Date): Draft {
  const today = fiscalDay(issuedAt);
  const { adDate, adDateDue } = withDates(draft, today);
  const isFilledIn = !!draft.localCreatedAt && adDate === calendarDay(fiscalDay(readDateTime(draft.localCreatedAt)));
  const isOfAnotherYear = readDateTime(adDate).getFullYear() !== today.getFullYear();
  if (!isFilledIn || !isOfAnotherYear || draft.date || draft.updateExisting) return draft;
  const dated = withAdDate(draft, today);
  return adDateDue === dueDate(adDate, draft.customer) ? dated : { ...dated, adDateDue };
}

export const withAdDateDue = (draft: Draft, date: Date | undefined): Draft => ({ ...draft, adDateDue: date && calendarDay(date) });
