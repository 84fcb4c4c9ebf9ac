import { expect, test } from 'vitest';
import { type Customer, hasPayer, payingSubject } from '../../customers/customer.ts';
import type { Draft } from './draft.ts';
import { withAdDate, withAdDateDue, withCustomerAndDueDate, withDates, withDayOfIssue } from './draftHeader.ts';
import { customer } from './testing.ts';

const paysIn30Days = customer({ anDaysForPayment: 30 });
const today = new Date(2026, 2, 10, 14, 35);

test.each<[string, Partial<Draft>, Partial<Draft>]>([
  [
    'a new document is of today, paid at once',
    {},
    { adDate: '2026-03-10T00:00:00.000', dateTime: '2026-03-10T00:00:00.000', adDateDue: '2026-03-10T00:00:00.000' },
  ],
  // The clock changes on 29 March.
  ['the customer has days to pay, whatever the clock does', { customer: paysIn30Days }, { adDateDue: '2026-04-09T00:00:00.000' }],
  [
    'what a stored draft has stays, without the time of day',
    {
      adDate: '2026-03-05T14:35:00.000',
      dateTime: '2026-03-05T14:35:00.000',
      adDateDue: '2026-03-07T09:00:00.000',
      customer: paysIn30Days,
    },
    { adDate: '2026-03-05T00:00:00.000', dateTime: '2026-03-05T14:35:00.000', adDateDue: '2026-03-07T00:00:00.000' },
  ],
  ['an old draft has only a time stamp', { dateTime: '2026-03-04T23:30:00.000Z' }, { adDate: '2026-03-05T00:00:00.000' }],
])('%s', (_, draft, dates) => expect(withDates({ items: [], ...draft }, today)).toMatchObject(dates));

test('another date or another customer computes anew when it has to be paid', () => {
  const chosen = withAdDateDue(withDates({ items: [], customer: paysIn30Days }, today), new Date(2026, 5, 1, 12));
  expect(chosen.adDateDue).toBe('2026-06-01T00:00:00.000');
  expect(withAdDate(chosen, new Date(2026, 2, 1, 12))).toMatchObject({
    adDate: '2026-03-01T00:00:00.000',
    dateTime: '2026-03-01T00:00:00.000',
    adDateDue: '2026-03-31T00:00:00.000',
  });
  expect(withCustomerAndDueDate(chosen, customer({ anDaysForPayment: 2 }), today).adDateDue).toBe('2026-03-12T00:00:00.000');
});

test.each<[string, Partial<Draft>, string]>([
  ['was chosen among the last one’s people goes', { contactOf: 'HOTEL' }, ''],
  ['was chosen among the people of whoever pays for both stays', { contactOf: 'GROUP' }, 'Ana'],
  ['was typed stays', {}, 'Ana'],
])('when a document gets another customer, a contact who %s', (_, chosen, contact) => {
  const next = customer({ acSubject: 'CAMP', acPayer: 'GROUP' });
  expect(withCustomerAndDueDate({ items: [], contact: 'Ana', ...chosen }, next, today).contact).toBe(contact);
});

const begun = withDates({ items: [], customer: paysIn30Days, localCreatedAt: '2025-12-31T23:50:00.000' }, new Date(2025, 11, 31));
const newYear = new Date(2026, 0, 1, 0, 5);

const nextDay = new Date(2026, 2, 11, 9);
const yesterday = withDates({ items: [], customer: paysIn30Days, localCreatedAt: '2026-03-10T17:00:00.000' }, today);

test.each<[string, Draft, boolean, string, string]>([
  ['is issued when it is a fiscal bill, and the term of payment follows', yesterday, true, '2026-03-11', '2026-04-10'],
  ['is issued in the end', withDayOfIssue(yesterday, { mustFiscalize: true }, new Date(2026, 2, 10, 18)), true, '2026-03-11', '2026-04-10'],
  ['was begun when it is no bill', yesterday, false, '2026-03-10', '2026-04-09'],
  ['was begun when the user has entered that day, also for a bill', { ...yesterday, isDayEntered: true }, true, '2026-03-10', '2026-04-09'],
])('a document is of the day on which it %s', (_, draft, mustFiscalize, adDate, adDateDue) => {
  const dated = withDayOfIssue(draft, { mustFiscalize }, nextDay);
  expect([dated.adDate, dated.adDateDue]).toEqual([`${adDate}T00:00:00.000`, `${adDateDue}T00:00:00.000`]);
});

test.each<[string, Draft, Date, Partial<Draft>]>([
  [
    'becomes the day of issue in the new year',
    begun,
    newYear,
    { adDate: '2026-01-01T00:00:00.000', dateTime: '2026-01-01T00:00:00.000', adDateDue: '2026-01-31T00:00:00.000' },
  ],
  ['stays within the year', begun, new Date(2025, 11, 31, 23, 59), begun],
  ['stays when the user has entered it', withAdDate(begun, new Date(2025, 11, 30)), newYear, { adDate: '2025-12-30T00:00:00.000' }],
  [
    'leaves a day by which the user wants to be paid',
    withAdDateDue(begun, new Date(2026, 1, 1)),
    newYear,
    { adDateDue: '2026-02-01T00:00:00.000' },
  ],
  ['stays beside the day of a count', { ...begun, date: begun.adDate }, newYear, begun],
  ['stays when a document of that year is changed', { ...begun, updateExisting: true }, newYear, begun],
])('the day on which a document was begun %s', (_, draft, today, dates) =>
  expect(withDayOfIssue(draft, { mustFiscalize: false }, today)).toMatchObject(dates),
);

test.each<[Partial<Customer>, string]>([
  [{ acSubject: 'A', acPayer: 'B', acPayerNavigation: customer({ acSubject: 'B' }) as Customer['acPayerNavigation'] }, 'B'],
  [{ acSubject: 'A', acPayer: 'B' }, 'A'],
  [{ acSubject: 'A', acPayer: 'A', acPayerNavigation: customer({ acSubject: 'A' }) as Customer['acPayerNavigation'] }, 'A'],
])('who pays for %j: %s', (values, payer) => {
  expect(payingSubject(customer(values))).toBe(payer);
  expect(hasPayer(customer(values))).toBe(payer === 'B');
});

test('without a customer nobody pays', () => expect(payingSubject(undefined)).toBe(''));
