import { onPaper } from '../../printing/papers/onPaper.ts';
import type { IOSPerSubjectQuery } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType, User } from '../../session/user.ts';
import { formatDate, formatDateTime, formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import type { A4Paper, Content } from '../a4.ts';
import { type Column, gap, inShares, labelledRow, lineTable } from '../elements.ts';
import { onLetterhead } from '../frame.ts';
import { bottomText, documentHeading } from '../sections.ts';

type Entry = NonNullable<NonNullable<IOSPerSubjectQuery['vaIOSPerSubject']>[number]>;

interface StatementSettings {
  user: Pick<User, 'companySettings'>;
  type?: DocumentType;
  customer: { acSubject: string; acName2: string | null };
  printedAt: Date;
}

/** The debts of a customer, document by document. */
export function openItemsPdf({ vaIOSPerSubject }: IOSPerSubjectQuery, { user, type, customer, printedAt }: StatementSettings): A4Paper {
  const entries = withoutNulls(vaIOSPerSubject);
  const currencies = [...groupBy(entries, ({ acCurrency }) => acCurrency?.trim() || 'EUR')];
  return onLetterhead(
    { user, type },
    [
      inShares(
        [1, labelledRow(onPaper('customer'), `${customer.acName2?.trim() ?? ''} (${customer.acSubject.trim()})`)],
        [1, labelledRow(onPaper('dateOfPrint'), formatDateTime(printedAt))],
      ),
      documentHeading('Otvorene stavke', 'sumarno po dokumentima'),
      // Euros and dollars can't be added.
      currencies.length < 2 ? table(entries) : currencies.map(([currency, own]) => [{ text: currency, bold: true }, table(own), gap(10)]),
      bottomText({ user }),
    ],
    { fontSize: 7 },
  );
}

function table(entries: readonly Entry[]): Content {
  let balance = 0;
  const balances = entries.map(({ saldo }) => {
    balance = sum([balance, saldo]);
    return formatNumber(balance);
  });
  const bold = (text: string): Content => ({ text, bold: true });
  const amount = (title: string, amountOf: (entry: Entry) => number): Column<Entry> => ({
    title,
    width: 52,
    align: 'right',
    cell: (entry) => formatNumber(amountOf(entry)),
    total: bold(formatNumber(sum(entries.map(amountOf)))),
  });
  return lineTable<Entry>(
    [
      {
        title: 'Subjekt',
        cell: ({ acSubject, acName2 }, index) =>
          (!acSubject || acSubject !== entries[index - 1]?.acSubject) && bold(`${acName2?.trim() ?? '-'} (${acSubject?.trim() ?? '-'})`),
        total: bold('Ukupno sve'),
      },
      { title: 'Datum dok.', width: 55, cell: ({ adDateInv }) => formatDate(adDateInv) },
      { title: 'Datum dosp.', width: 55, cell: ({ adDateDue }) => formatDate(adDateDue) },
      {
        title: 'Vezni dokument / Fiskalni broj',
        width: 75,
        breaksWords: true,
        cell: ({ acLinkDoc, acHrfiskalNumber }) => [acLinkDoc?.trim(), acHrfiskalNumber?.trim() && `Fisk: ${acHrfiskalNumber.trim()}`],
      },
      amount('Duguje', ({ anDebit }) => anDebit),
      amount('Potražuje', ({ anCredit }) => anCredit),
      amount('Saldo', ({ saldo }) => saldo),
      {
        title: 'Tekući saldo',
        width: 58,
        align: 'right',
        cell: (_, index) => balances[index],
        total: bold(formatNumber(balance)),
      },
    ],
    entries,
    { titlesAlignedAsCells: true },
  );
}
