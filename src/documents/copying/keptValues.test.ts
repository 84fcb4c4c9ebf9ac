import { expect, test } from 'vitest';
import { printedIn } from '../../text/testing.ts';
import { customer } from '../drafts/testing.ts';
import type { GoodsHeader } from './copyDocuments.ts';
import { withKeptValues } from './keptValues.ts';

test.each(['Europe/London', 'Asia/Shanghai'])('a document that is changed on a device with the time of %s keeps its days', (zone) => {
  const header = JSON.stringify({ adDate: '2026-03-04T23:00:00Z', adDateDue: '2026-07-14T22:00:00Z' });
  const code = `((draft) => draft.adDate + ' ' + draft.adDateDue)(its.withKeptValues(${header}, { items: [] }, {}))`;
  expect(printedIn(zone, new URL('./keptValues.ts', import.meta.url), code)).toBe('2026-03-05T00:00:00.000 2026-07-15T00:00:00.000');
});

test.each([
  ['Ana Horvat', 'HOTEL'],
  ['Portir', undefined],
])('in a document that is changed, the contact %s is one of the people of %s', (acContactPrsn, owner) => {
  const people = [{ acName: 'Ana ', acSurname: 'Horvat' }] as never;
  const copy = { items: [], customer: customer({ acSubject: 'HOTEL', tHeSetSubjContactAcSubjectNavigations: people }) };
  expect(withKeptValues({ acContactPrsn } as GoodsHeader, copy, {} as never).contactOf).toBe(owner);
});
