import { expect, test } from 'vitest';
import { listOf } from '../../documents/lists/testing.ts';
import type { User } from '../../session/user.ts';
import { conditions, startValues } from '../../ui/lists/filters.ts';
import { otherNumber } from './deviceHistory.tsx';
import { linksOf, partiesOf } from './workOrderCard.ts';
import { workOrderFilters } from './workOrderFilters.ts';

const technician = {
  firstName: 'Luka',
  lastName: 'Jurić',
  pantheonUser: { pantheonAnUserId: 5, pantheonAcWorker: 'LJURIC ' },
} as Partial<User>;

test('the list begins with the work orders of the user, or of the customer from whose card they come', () => {
  const filters = workOrderFilters(listOf({ type: '8000' }, { receiver: { acSubject: 'K00001' } }, technician));
  const start = startValues(filters);
  expect(filters.anUserId.text?.(start.anUserId)).toBe('Jurić Luka');
  const always = { fromDate: new Date(2000, 0, 1).toISOString(), toDate: new Date(2100, 0, 1).toISOString() };
  const asked = { ...always, anUserId: 5, acWorker: 'LJURIC', acPrsn3: 'K00001', showOnlyWOWhereCurrentUserSpecExists: false };
  expect(conditions(filters, start)).toEqual(asked);
  const day = new Date(2026, 2, 15);
  expect(conditions(filters, { ...start, worker: undefined, customerOverride: { acSubject: 'K00002' }, fromDate: day })).toEqual({
    ...asked,
    acWorker: undefined,
    acIssuer: 'K00002',
    fromDate: day.toISOString(),
  });
});

test('customer and recipient are two only when they differ, and links have the names of their type', () => {
  const texts = (workOrder: Partial<Parameters<typeof partiesOf>[0]>) =>
    partiesOf({ acFieldSA: null, acIssuer: null, acPrsn3: null, ...workOrder }).map(({ text }) => text);
  expect(texts({ acPrsn3: 'K1 ', acIssuer: 'K1' })).toEqual(['K1']);
  expect(texts({ acPrsn3: 'K1', acIssuer: 'K2' })).toEqual(['K1', 'K2']);
  expect(texts({ acFieldSA: 'N-1', acPrsn3: 'K1', acIssuer: 'K2' })).toEqual(['N-1', 'K2']);
  const workOrder = { acDoc1: ' ', acDoc2: 'U-7', adDateDoc2: '2026-03-05T10:00:00+01:00', acFieldSF: 'ZG-1' } as Parameters<
    typeof linksOf
  >[0];
  const links = linksOf(workOrder, { acLinkDocName2: 'Ugovor', acFieldSFLabel: 'Registracija ' });
  expect(links.map(({ label, text }) => `${label}: ${text}`)).toEqual(['Ugovor: U-7', 'Registracija: ZG-1']);
  expect(linksOf(workOrder, {})).toHaveLength(1);
});

test.each([
  ['21035WL26498765', '035WL26498765'],
  ['21012345678901', '012345678901'],
  ['2101234567890', '2101234567890'],
  ['1012', '1012'],
  ['PB24-7', 'PB24-7'],
])('the history of the device %s also has what was done to it as %s', (serial, other) => {
  expect(otherNumber(serial)).toBe(other);
});
