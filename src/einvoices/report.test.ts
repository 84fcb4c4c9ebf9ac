import { expect, test } from 'vitest';
import { type ReportRow, readReport } from './report.ts';

const row = (kind: string, status: string, more: Partial<ReportRow> = {}) =>
  ({ acReportType: kind, acReportStatus: status, greska: null, tipDokumenta: null, subjekt: null, ...more }) as ReportRow;
const invoice = row('IRA', 'Document', { brojDokumenta: '7/VP1/1' });
const nothing = { documents: [], error: undefined, noChange: false };

test.each([
  ['an answer without rows', null, { isEmpty: true, ura: nothing, ira: nothing }],
  ['only lost rows', [null], { isEmpty: true }],
  [
    'no change here, a document there',
    [row('URA', 'NoChange'), null, invoice],
    { ura: { ...nothing, noChange: true }, ira: { ...nothing, documents: [invoice] } },
  ],
  [
    'two errors of one kind',
    [row('URA', 'Error', { greska: 'prva' }), row('URA', 'Error', { greska: 'druga' })],
    { error: undefined, ura: { ...nothing, error: 'prva' }, ira: nothing },
  ],
  ['an error that says nothing', [row('URA', 'Error', { greska: '  ' })], { isEmpty: false, ura: nothing }],
  ['an error of the whole', [row('GENERIC', 'Error', { greska: 'Razmjena ne odgovara' })], { error: 'Razmjena ne odgovara' }],
  ['a status that nobody knows', [row('URA', 'Skipped'), row('GENERIC', 'Skipped')], { ura: nothing, infos: new Map() }],
  [
    'infos: the last of a kind counts, and one without a kind is none',
    [
      row('GENERIC', 'Info', { tipDokumenta: 'Opomena', subjekt: 'Prvi' }),
      row('GENERIC', 'Info', { tipDokumenta: 'Opomena', subjekt: 'Drugi' }),
      row('GENERIC', 'Info', { subjekt: 'Treći' }),
      row('URA', 'Info', { tipDokumenta: 'Račun', subjekt: 'Četvrti' }),
    ],
    { infos: new Map([['Opomena', 'Drugi']]) },
  ],
])('a report with %s', (_, rows, expected) => {
  expect(readReport(rows)).toMatchObject(expected);
});
