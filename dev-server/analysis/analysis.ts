import { dayAt } from '../core/days.ts';
import type { Domain } from '../core/domain.ts';
import type { AnalysisCurrencyTotal, ApplicationUser } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import type { Value } from '../core/tables.ts';
import { seedLedger } from './analysisSeeds.ts';
import { postings } from './ledger.ts';

export const analysis: Domain = {
  tables: {
    LedgerEntry: { indexes: ['acSubject'] },
    VaIOSPerSubject: { indexes: ['acSubject, adDateDue'] },
  },

  resolvers: {
    BaseQuery: {
      analysisTotals: (_, __, { store, user }) => {
        if (!hasAccounts(user)) return {};
        const totals = totalsBy(store, 'type');
        return { customer: totals.get('CUSTOMER'), money: totals.get('MONEY'), supplier: totals.get('SUPPLIER') };
      },

      analysisPerAccountForType: (_, { type }, { store, user }) => {
        if (!hasAccounts(user)) return [];
        const totals = totalsBy(store, 'accountId', 'type = ?', type);
        return store
          .rows('LedgerAccount', { where: { type }, order: { account: 'ASC' } })
          .flatMap((account) => (totals.has(account.id) ? { ...account, value: totals.get(account.id) } : []));
      },

      analysisPerCustomerForAccount: (_, { accountId }, { store }) =>
        [...totalsBy(store, 'partner', 'accountId = ?', accountId)].map(([customer, value]) => ({
          customer,
          customerName: store.row('THeSetSubj', { acSubject: customer })?.acName2,
          value,
        })),

      analysisDocumentsForCustomer: (_, { customer, accountId }, { store }) =>
        store.query(
          `${postings} SELECT document, max(day) date, round(sum((debit - credit) * rate), 2) value
           FROM posting WHERE partner = ? AND accountId = ? GROUP BY document ORDER BY date DESC, document DESC`,
          customer,
          accountId,
        ),

      analysisBalanceForCustomer: (_, { customer }, { store }) =>
        store.query(
          `${postings} SELECT round(coalesce(sum((debit - credit) * rate), 0), 2) due,
             round(coalesce(sum((debit - credit) * rate) FILTER (WHERE due < ?), 0), 2) period
           FROM posting JOIN LedgerAccount ON id = accountId WHERE partner = ? AND type = 'CUSTOMER'`,
          // A payment of today is in time.
          dayAt(new Date(), 0),
          customer,
        )[0],

      vaIOSPerSubject: (_, selection, { store }) => {
        renewOpenItems(store);
        return store.rows('VaIOSPerSubject', selection);
      },
    },
  },

  examples: {
    AnalysisPerCustomerForAccount: () => ({ accountId: 5 }),
    AnalysisDocumentsForCustomer: (store) => ({ accountId: 5, customer: debtor(store) }),
    AnalysisBalanceForCustomer: (store) => ({ customer: debtor(store) }),
    IOSPerSubject: (store) => ({ acSubject: debtor(store), adDateDue: '2100-01-01T00:00:00Z' }),
  },

  seed: seedLedger,
};

const debtor = (store: Store) =>
  store.query<{ partner: string }>(
    `${postings} SELECT partner FROM posting WHERE accountId = 5 GROUP BY partner ORDER BY sum(debit - credit) DESC LIMIT 1`,
  )[0]?.partner;

/** The mill in Zagorje has not been told yet which of its accounts are money, customers' and suppliers'. */
const hasAccounts = ({ companySettingsId }: ApplicationUser) => companySettingsId !== 3;

/** One line for each currency, for each type, account or partner. */
function totalsBy(store: Store, group: 'type' | 'accountId' | 'partner', condition = 'TRUE', ...values: Value[]) {
  const lines = store.query<AnalysisCurrencyTotal & { key: string | number }>(
    `${postings} SELECT ${group} key, currency,
       round(sum(debit * rate), 2) debit, round(sum(credit * rate), 2) credit, round(sum((debit - credit) * rate), 2) value,
       round(sum(debit), 2) debitInCurrency, round(sum(credit), 2) creditInCurrency, round(sum(debit - credit), 2) valueInCurrency
     FROM posting JOIN LedgerAccount ON id = accountId WHERE ${condition} GROUP BY ${group}, currency ORDER BY ${group}, currency`,
    ...values,
  );
  return Map.groupBy(lines, ({ key }) => key);
}

/** The open items follow from the ledger; they are written down so that they can be filtered and sorted like any other rows. */
function renewOpenItems(store: Store) {
  store.run('DELETE FROM VaIOSPerSubject');
  store.run(
    `INSERT INTO VaIOSPerSubject (acLinkDoc, acHrfiskalNumber, acSubject, acName2, adDateInv, adDateDue, anDebit, anCredit, saldo, acCurrency)
     SELECT * FROM (${postings}
       SELECT link, acHrfiskalNumber, partner, acName2, min(day), min(due), round(sum(debit), 2), round(sum(credit), 2),
         round(sum(debit - credit), 2) saldo, currency
       FROM posting JOIN LedgerAccount ON id = accountId
         LEFT JOIN THeSetSubj ON acSubject = partner LEFT JOIN VHeMoveFiscalisation ON acKey = link
       WHERE type <> 'MONEY' GROUP BY partner, link, currency HAVING saldo <> 0)`,
  );
}
