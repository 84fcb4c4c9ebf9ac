/*
 * Sums up invoices by way of payment, for a clerk's open documents or for any period, and closes
 * the open ones into a cash register record. A document is open as long as it has no
 * `acCashRegKey`; `conclude` sets it, which takes the document out of the next summary. Seeding
 * uses the same path as the mutation, so it needs users and berth invoices in the store
 * beforehand.
 */
import { roundToCents, sum } from '../../src/text/round.ts';
import type { Domain } from '../core/domain.ts';
import type { ApplicationUser, THeMove } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { inDays } from '../documents/documentFilters.ts';
import { erpNumberOf, keyOf, numberIn } from '../documents/documentKeys.ts';

/** The code of a conclusion among the ERP's documents. */
const conclusions = '4500';

/** The money that came in: day by day for a period, and by cash register until its clerk hands it over. */
export const income: Domain = {
  tables: {
    THeCashRegItem: { relations: { acPayMethodNavigation: { acPayMethod: 'acPayMethod' } }, indexes: ['acKey'] },
    VOpCashReg: { indexes: ['acDoctype, acSubject, ackey'] },
  },

  resolvers: {
    BaseQuery: {
      // Covers the clerk's open documents of whatever date, and changes nothing. With none open,
      // the items are empty and the dates missing.
      tHeMoveDailyIncomeSummary: (_, { acDocType }, { store, user }) => {
        const open = openDocuments(store, acDocType, erpNumberOf(store, user.id));
        return {
          ...spanOf(open),
          fromDoc: open[0] && numberIn(open[0].acKey),
          toDoc: open.length ? numberIn(open.at(-1)?.acKey) : null,
          items: byPayMethod(open).map(([acPayMethod, anForPay]) => ({ anForPay, payMethodName: nameOf(store, acPayMethod) })),
        };
      },

      // Takes in all clerks, and concluded documents as well as open ones. The remaining arguments
      // go into the filter under their own names, so they must be named like columns of `THeMove`.
      // The documents' whole keys are returned here, not just their numbers as above.
      dailyRecap: (_, { docType, from, to, ...partners }, { store }) => {
        const found = store.rows('THeMove', {
          where: { acDocType: docType, adDate: inDays(from, to), ...partners },
          order: { acKey: 'ASC' },
        });
        return {
          ...spanOf(found),
          fromDoc: found[0]?.acKey,
          toDoc: found.at(-1)?.acKey,
          items: byPayMethod(found).map(([acPayMethod, paid]) => ({ paid, paymentType: nameOf(store, acPayMethod) })),
          acKeys: found.map(({ acKey }) => acKey),
        };
      },
    },

    BaseMutation: {
      // Everything open goes into one conclusion dated now, earlier days included. With nothing
      // open no record is made, and the answer is false.
      finalizeDailyIncome: (_, { acDocType }, { store, user }) => {
        const open = openDocuments(store, acDocType, erpNumberOf(store, user.id));
        if (open.length) conclude(store, user, acDocType, open, new Date().toISOString());
        return open.length > 0;
      },
    },
  },

  examples: {
    DailyRecap: () => ({ docType: '3500' }),
    THeMoveDailyIncome: () => ({ acDocType: '3500' }),
    FinalizeDailyIncome: () => ({ acDocType: '3500' }),
    InvoicesOfClerk: () => ({ acDocType: '3500' }),
    VOPCashRegsPaged: (store) => ({ acDocType: '3500', subject: store.row('VOpCashReg', {})?.acSubject }),
    THeCashRegItem: (store) => ({ acKey: store.row('THeCashRegItem', {})?.acKey }),
  },

  /** Each clerk has concluded every day but today. */
  seed({ store, today }) {
    for (const userName of ['demo', 'knjigovodstvo']) {
      const user = store.row('ApplicationUser', { userName });
      if (!user) continue;
      const earlier = openDocuments(store, '3500', erpNumberOf(store, user.id)).filter(
        ({ adDate }) => (adDate ?? '') < today.toISOString(),
      );
      // One conclusion for each date. The documents come sorted by key and the groups keep that
      // order, so conclusions are numbered in it too.
      for (const [adDate, documents] of Map.groupBy(earlier, (move) => move.adDate)) conclude(store, user, '3500', documents, adDate);
    }
  },
};

/**
 * The order by key matters to callers: they take the first and last document as the ends of the
 * range.
 */
const openDocuments = (store: Store, acDocType: string, clerk: number | null) =>
  store.rows('THeMove', { where: { acDocType, anUserIns: { eq: clerk }, acCashRegKey: { eq: null } }, order: { acKey: 'ASC' } });

function conclude(store: Store, user: ApplicationUser, acDoctype: string, documents: THeMove[], addate: string | null) {
  const year = new Date(addate ?? Date.now()).getFullYear();
  // Conclusions are numbered within a year: the highest key that shares the first six characters
  // with one of this year and code gives the number to continue from.
  const last = store.row('VOpCashReg', { ackey: { startsWith: keyOf(year, conclusions, 0).slice(0, 6) } }, { ackey: 'DESC' });
  const ackey = keyOf(year, conclusions, numberIn(last?.ackey) + 1);
  // Both the total and the items come from these rounded amounts, so they agree to the cent: 30.35
  // in cash and 5.00 by card make 35.35.
  const amounts = byPayMethod(documents);
  store.insert('VOpCashReg', {
    ackey,
    acDoctype,
    addate,
    acSubject: store.row('PantheonUser', { userId: user.id })?.pantheonAcWorker ?? '',
    anPaid: roundToCents(sum(amounts.map(([, amount]) => amount))),
  });
  store.insertAll(
    'THeCashRegItem',
    amounts.map(([acPayMethod, anAmount]) => ({ acKey: ackey, acPayMethod, anAmount })),
  );
  // Without this mark the same documents would be counted again in the next conclusion.
  store.update('THeMove', { acKey: documents.map(({ acKey }) => acKey) }, { acCashRegKey: ackey });
}

/**
 * Documents with no way of payment form a group of their own under null. Rounding each sum removes
 * the traces of binary fractions: 0.1 + 0.2 becomes 0.3.
 */
function byPayMethod(documents: THeMove[]): [string | null, number][] {
  const groups = Map.groupBy(documents, ({ acPayMethod }) => acPayMethod);
  return [...groups].map(([payMethod, moves]) => [payMethod, roundToCents(sum(moves.map(({ anForPay }) => anForPay)))]);
}

function spanOf(documents: THeMove[]) {
  // Missing dates are dropped. The rest are ISO texts, for which plain text order is also the
  // order of time.
  const days = documents.flatMap(({ adDate }) => adDate ?? []).sort();
  return { fromDate: days[0], toDate: days.at(-1) };
}

/**
 * A code that the codebook doesn't have gives no name, and its amount is still listed.
 */
const nameOf = (store: Store, acPayMethod: string | null) => store.row('THeSetPayMet', { acPayMethod: { eq: acPayMethod } })?.acName;
