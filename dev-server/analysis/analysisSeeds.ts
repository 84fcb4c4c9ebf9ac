import { roundToCents } from '../../src/text/round.ts';
import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { LedgerEntry } from '../core/rows.generated.ts';
import { accounts, postings } from './ledger.ts';

interface OpenDocument {
  accountId: number;
  partner: string;
  document: string;
  due: string;
  open: number;
}

/** The bank's statements: most invoices get paid, late ones sometimes in part, some not at all. */
export function seedLedger({ store, random, today }: Seeding) {
  store.insertAll('LedgerAccount', Object.values(accounts));

  const entries: Partial<LedgerEntry>[] = [];
  const euro = { acCurrency: 'EUR', anRate: 1 };
  const statementOf = (day: string) => `IZV-${day.slice(2, 10).replaceAll('-', '')}`;
  const beginning = dayAt(today, -200);
  entries.push({
    ...euro,
    accountId: accounts.bank.id,
    acSubject: 'DEMO',
    acDocument: 'POČETNO STANJE',
    adDate: beginning,
    anDebit: 250_000,
  });

  const unpaid = store.query<OpenDocument>(
    `${postings} SELECT accountId, partner, document, max(due) due, sum(debit - credit) open
     FROM posting JOIN LedgerAccount ON id = accountId WHERE type <> 'MONEY' GROUP BY accountId, partner, document`,
  );
  for (const { accountId, partner: acSubject, document: acLinkDoc, due, open } of unpaid) {
    const adDate = dayAt(new Date(due), random.between(-5, 25));
    if (adDate > today.toISOString() || random.percent(9)) continue;
    const paid = random.percent(7) ? roundToCents(open / 2) : open;
    const [received, spent] = [Math.max(paid, 0), Math.max(-paid, 0)];
    const line = { ...euro, acSubject, adDate, acDocument: statementOf(adDate) };
    entries.push({ ...line, accountId, acLinkDoc, adDateDue: due, anDebit: spent, anCredit: received });
    entries.push({ ...line, accountId: accounts.bank.id, anDebit: received, anCredit: spent });
  }

  // Each week's cash and card payments reach the bank the week after.
  const taken = store.query<{ accountId: number; last: string; amount: number }>(
    `${postings} SELECT accountId, max(day) last, sum(debit) amount
     FROM posting WHERE accountId IN (${accounts.till.id}, ${accounts.cards.id}) GROUP BY accountId, strftime('%Y-%W', day)`,
  );
  for (const { accountId, last, amount } of taken) {
    const adDate = dayAt(new Date(last), 4);
    if (adDate > today.toISOString()) continue;
    const line = { ...euro, acSubject: 'DEMO', adDate, acDocument: statementOf(adDate) };
    entries.push({ ...line, accountId, anCredit: amount }, { ...line, accountId: accounts.bank.id, anDebit: amount });
  }

  // Goods from overseas are invoiced in dollars.
  const dollar = { acCurrency: 'USD', anRate: 0.92 };
  entries.push({
    ...dollar,
    accountId: accounts.foreignBank.id,
    acSubject: 'DEMO',
    acDocument: 'POČETNO STANJE',
    adDate: beginning,
    anDebit: 40_000,
  });
  for (const [index, anCredit] of [12_400, 8_950.5, 15_300].entries()) {
    const invoice = { ...dollar, acSubject: 'D0003', acDocument: `INV-2${index}041`, adDate: dayAt(today, index * 40 - 120) };
    entries.push({ ...invoice, accountId: accounts.foreignSuppliers.id, adDateDue: dayAt(today, index * 40 - 60), anCredit });
    if (index === 2) continue;
    const adDate = dayAt(today, index * 40 - 58);
    const payment = { ...dollar, acSubject: 'D0003', acDocument: statementOf(adDate), adDate };
    entries.push({ ...payment, accountId: accounts.foreignSuppliers.id, acLinkDoc: invoice.acDocument, anDebit: anCredit });
    entries.push({ ...payment, accountId: accounts.foreignBank.id, anCredit });
  }
  store.insertAll('LedgerEntry', entries);
}
