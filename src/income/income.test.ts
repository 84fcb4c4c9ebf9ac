/*
 * Compares whole tickets as text on narrow paper, then checks how a conclusion is recognised and
 * what a recapitulation asks for at first. Nothing here talks to a server: days, documents and
 * users are plain objects, cast where they hold just the fields that the code under test reads.
 * The tickets get a fixed `now`, because the time of printing is part of their text.
 */
import { expect, test } from 'vitest';
import { listOf } from '../documents/lists/testing.ts';
import { settings } from '../printing/tickets/testing.ts';
import { ticketText } from '../printing/writing.ts';
import type { User } from '../session/user.ts';
import { conditions, startValues } from '../ui/lists/filters.ts';
import { wasConcluded } from './concludeDay.ts';
import { concludedDayTicket, type OpenDay, openDayTicket, recapitulationTicket, type SeenDocuments } from './incomeTickets.ts';
import { recapitulationFilters } from './recapitulationFilters.ts';

/**
 * Months count from 0, so 2 is March.
 */
const now = new Date(2026, 2, 5, 18, 30);
const company = { pantheonCompanyName: 'Luka Jela', pantheonCompanyAddress: 'Riva 2, Jela', pantheonCompanyPIN: '12345678903' };
/**
 * The space after the name is there on purpose: the tickets have to trim it, or the name would not
 * end at the right edge.
 */
const user = { ...settings({}, company).user, pantheonUser: { pantheonAcName: 'Ana Kovač ' } } as User;
const marks = { acWorkPlace: 'PP1', acFiscalDevice: '1' };
/**
 * The gaps are cases of their own: a missing end prints as a dash, also in front of the marks as
 * in -/PP1/1, and a blank way of paying gets a dash for its name.
 */
const day: OpenDay = {
  fromDate: '2026-03-05T00:00:00+01:00',
  toDate: null,
  fromDoc: 15,
  toDoc: null,
  items: [
    { payMethodName: 'Gotovina', anForPay: 100.5 },
    { payMethodName: ' ', anForPay: 20 },
  ],
};

// The deposit is added up from the takings, 100.5 + 20 = 120,50. Since `waiting` is left out, no
// line about uncounted bills follows it.
test('the day that was just concluded, as it is handed over', () => {
  expect(ticketText(openDayTicket(day, marks, user, { isConcluded: true, now }), '58 mm')).toMatchInlineSnapshot(`
    "Luka Jela
    Riva 2, Jela
    OIB: 12345678903
    ------------------------------------------
    Zaključak blagajne
    ------------------------------------------
    Zaposlenik                       Ana Kovač
    ------------------------------------------
    Od datuma                    05. 03. 2026.
    Do datuma                                -
    ------------------------------------------
    Od broja                          15/PP1/1
    Do broja                           -/PP1/1
    ------------------------------------------
    Promet                               Iznos
    ------------------------------------------
    Gotovina                            100,50
    -                                    20,00
    ------------------------------------------
    Za polog                            120,50
    ------------------------------------------
    Predao:



    ------------------------------------------
    Ispisano               05. 03. 2026. 18:30


    "
  `);
});

test('a concluded day and a recapitulation with its documents', () => {
  // `anPaid` is 1 while the takings come to 12, which shows that the ticket prints the sum of the
  // takings. The employee comes from the user too, not from `acSubject`.
  const concluded = { ackey: '2645000000007', addate: null, acDoctype: '3500', acSubject: 'ANA', anPaid: 1 };
  expect(ticketText(concludedDayTicket(concluded, [{ name: 'Gotovina', amount: 12 }], user, now), '58 mm')).toMatchInlineSnapshot(`
    "Luka Jela
    Riva 2, Jela
    OIB: 12345678903
    ------------------------------------------
    Računi po načinima plaćanja
    ------------------------------------------
    Zaposlenik                       Ana Kovač
    ------------------------------------------
    Datum                                    -
    ------------------------------------------
    Dokument                     26-450-000007
    ------------------------------------------
    Promet                               Iznos
    ------------------------------------------
    Gotovina                             12,00
    ------------------------------------------
    Za polog                             12,00
    ------------------------------------------
    Predao:



    ------------------------------------------
    Ispisano               05. 03. 2026. 18:30


    "
  `);
  // Two keys but, below, one document: the difference is what brings the note under the list. The
  // one taking has no name and prints as a dash.
  const recapitulation = {
    fromDate: null,
    toDate: null,
    fromDoc: '2630000000001',
    toDoc: null,
    items: [{ paid: 7, paymentType: null }],
    acKeys: ['2630000000001', '2630000000002'],
  };
  const nodes = [{ acKey: '2630000000001', acReceiver: 'Trgovina Pavlović d.o.o.', anForPay: 7 }] as SeenDocuments['nodes'];
  const documents = { nodes, areAllOwn: true };
  // The paper has 42 characters to a line. The key takes 13, the amount 6 for the width of its
  // heading, and two spaces part the columns. That leaves 21 for the recipient, so the name breaks
  // after "d.o" and goes on below, while the amount stays on the first line.
  expect(ticketText(recapitulationTicket(recapitulation, user, { documents, waiting: 2 }, now), '58 mm')).toMatchInlineSnapshot(`
    "------------------------------------------
    Po načinima plaćanja
    Filter:  -  -  -
    ------------------------------------------
    Ispisao/la                       Ana Kovač
    ------------------------------------------
    Prvi datum                               -
    Zadnji datum                             -
    ------------------------------------------
    Prvi dokument                26-300-000001
    Zadnji dokument                          -
    Dokument      Primatelj             Ukupno
    ------------------------------------------
    26-300-000001 Trgovina Pavlović d.o   7,00
                  .o.
    Tuđi dokumenti nisu na popisu
    ------------------------------------------
    Promet                               Iznos
    ------------------------------------------
    -                                     7,00
    ------------------------------------------
    Ukupno                                7,00
    Računi koji još nisu uračunati: 2
    ------------------------------------------
    Ispisano               05. 03. 2026. 18:30


    "
  `);
  // On the small print too, the key begins the line and the amount ends the same one, since the
  // dot in the pattern doesn't match a line break.
  expect(ticketText(recapitulationTicket(recapitulation, user, { documents, waiting: 2 }, now), 'small 58 mm')).toMatch(
    /^26-300-000001 .* 7,00$/m,
  );
  // An empty list still prints its heading and the note, unlike a recapitulation without
  // `documents`. With `areAllOwn` false, the note no longer says that the missing ones belong to
  // others.
  const noneSeen = ticketText(recapitulationTicket(recapitulation, user, { documents: { nodes: [], areAllOwn: false } }, now), '58 mm');
  expect(noneSeen).toMatch(/Dokument +Primatelj +Ukupno\n-+\nNeki dokumenti nisu na popisu\n/);
});

// A lower number counts as well as a higher one: after 15, both 21 and 1 mean that the old day is
// gone. A check for greater numbers would fail at the turn of the year.
test.each<[string, Partial<OpenDay> | null, boolean]>([
  ['nothing is left', { items: [] }, true],
  ['only a later bill is there', { items: day.items, fromDoc: 21 }, true],
  ['only the first bill of the new year is there', { items: day.items, fromDoc: 1 }, true],
  ['the same bills are there', { items: day.items, fromDoc: 15 }, false],
])('when %s, the cash register was concluded: %s', (_, after, expected) => {
  // The day before needs nothing but its first number.
  expect(wasConcluded({ fromDoc: 15 }, after as OpenDay)).toBe(expected);
});

test('a recapitulation begins with all of today, for all customers', () => {
  const filters = recapitulationFilters(listOf({ type: '3000', filterByAcDept: 'P1' }, { isHistory: true }));
  // The way through JSON gives the conditions the form in which they can be sent: dates become ISO
  // strings, and those that are undefined drop out.
  const asked = JSON.parse(JSON.stringify(conditions(filters, { ...startValues(filters), acPrsn3: { acSubject: 'K1' } })));
  // The day runs from local midnight to its last millisecond. Both sides are built from local
  // time, so the test doesn't depend on the time zone. The chosen customer is asked for by key,
  // not as an object.
  expect(asked).toEqual({
    from: new Date(2026, 2, 5).toISOString(),
    to: new Date(2026, 2, 5, 23, 59, 59, 999).toISOString(),
    acPrsn3: 'K1',
  });
});
