/*
 * Lists the port's invoices and enters those that devices submit. Entering writes the move first,
 * then each line with its fee, then the fiscal number, and at the end puts the totals into the
 * move. Lines are priced from the port's offer and the article together, so both must exist under
 * the same code.
 */
import { withoutNulls } from '../../src/server/withoutNulls.ts';
import { daysAfter } from '../core/days.ts';
import { createOnce, type Domain, refuse } from '../core/domain.ts';
import type { ApplicationUser, SubmittingQOJInvoiceViewModelInput, THeMove } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { documentTypeWith, erpNumberOf, nextKey, numberIn } from '../documents/documentKeys.ts';
import { documentTypes } from '../session/documentTypes.ts';
import { berthLine, feeOf, invoiceAmounts } from './berthPrices.ts';
import { seedBerths } from './berthSeeds.ts';

/** A berth invoice is a goods move: the boat is its first linked document, the berth its second, the location its department. */
export const berths: Domain = {
  tables: {
    VOpSetBoatName: { indexes: ['acsubject', 'acBoatName'] },
  },

  resolvers: {
    BaseQuery: {
      // The client's filter is joined with the port's document types by `and`, so it can narrow
      // the list but not bring in other goods moves.
      qOJInvoiceListItems: (_, { where, ...selection }, { store }) =>
        store.page('THeMove', { ...selection, where: { and: [where ?? {}, { acDocType: ofPort }] } }),
    },

    BaseMutation: {
      // The invoice is identified by the device's `uID`, and `enterInvoice` writes that same value
      // to `acPhoneUID`. The two must go on using one column, or an invoice sent again couldn't be
      // matched with its first copy.
      submitQOJInvoice: (_, { invoice, docType }, { store, user }) =>
        invoice
          ? createOnce(store, 'THeMove', { acPhoneUID: invoice.uID }, () => enterInvoice(store, user, invoice, docType)).acKey
          : refuse('Račun je prazan.'),
    },

    QOJInvoiceListItemDto: {
      acHrFiskalNumber: ({ acKey }, _, { store }) => store.row('VHeMoveFiscalisation', { acKey })?.acHrfiskalNumber,
    },
  },

  examples: {
    // The quantity is already metres times days: 12 × 2 = 24. A price of 0 asks for the one in the
    // price list.
    AddQOJInvoice: (store) => ({
      docType: store.row('DocumentType', { functionality: 'QOJ_INVOICE' })?.id,
      invoice: {
        date: new Date().toISOString(),
        customer: { acSubject: 'K00001' },
        moveItems: [
          {
            acIdent: 'VEZ-0001',
            quantity: 24,
            anPrice: 0,
            numberOfDays: 2,
            boatLength: 12,
            anRebate: 0,
            rebate1: 0,
            rebate2: 0,
            rebate3: 0,
          },
        ],
      },
    }),
    QOJInvoiceItems: (store) => ({ ackey: store.row('THeMove', { acDocType: '3500' })?.acKey }),
    ArrivedBerthInvoices: () => ({ docTypes: ['3500'] }),
    QOJInvoiceListPaged: () => ({ docTypes: ['3500'] }),
    VOPSetBoatNames: (store) => ({ subject: store.row('VOpSetBoatName', {})?.acsubject }),
    // Picks an invoice with a fee on some line, so that the printed one has a fee to show.
    QOJInvoicePDF: (store) => ({
      ackey: store.row('THeMove', { acDocType: '3500', tHeMoveItem: { some: { anPvexcise: { gt: 0 } } } })?.acKey,
    }),
  },

  seed: seedBerths,
};

/**
 * Used inside a resolver, which runs after the module has loaded; that's why it may stand below
 * `berths`.
 */
const ofPort = documentTypes.flatMap(({ type, functionality }) => (functionality === 'QOJ_INVOICE' ? type : []));

function enterInvoice(store: Store, user: ApplicationUser, invoice: SubmittingQOJInvoiceViewModelInput, docType: number): THeMove {
  const { type, acWorkPlace, acFiscalDevice } = documentTypeWith(store, docType);
  const acSubject = invoice.customer?.acSubject?.trim() ?? '';
  const customer = store.row('THeSetSubj', { acSubject }) ?? refuse(`Kupac ${acSubject} ne postoji.`);
  const adDate = invoice.date;
  // The key belongs to the year of the invoice's date, which needn't be the current one.
  const acKey = nextKey(store, 'THeMove', type, new Date(adDate).getFullYear());
  // Income finds a clerk's open invoices by this number in `anUserIns`.
  const clerk = erpNumberOf(store, user.id);
  store.insert('THeMove', {
    acKey,
    acDocType: type,
    acCurrency: 'EUR',
    acVerifyStatus: 'T',
    acVerifiedPrices: 'T',
    anClerk: clerk,
    anNoteClerk: clerk,
    anUserIns: clerk,
    acReceiver: customer.acPayer || acSubject,
    acPrsn3: acSubject,
    acNote: invoice.note,
    acDoc1: invoice.boatName,
    acDoc2: invoice.berth,
    acDept: invoice.department,
    acPayMethod: invoice.payMethod,
    anFieldNB: 1,
    adDate,
    adDateDue: daysAfter(adDate, customer.anDaysForPayment),
    adDateTimePrint: invoice.printTime,
    acPhoneUID: invoice.uID,
  });
  const lines = withoutNulls(invoice.moveItems);
  if (!lines.length) refuse('Račun nema stavki.');
  // The note is taken out because it goes straight to the row, while the rest of the line is what
  // pricing reads. Numbers start at 1.
  for (const [index, { acNote, ...line }] of lines.entries()) {
    const acIdent = line.acIdent?.trim() ?? '';
    const offer = store.row('VOPSetItem', { acIdent });
    const article = store.row('THeSetItem', { acIdent });
    if (!offer || !article) return refuse(`Artikl ${acIdent} ne postoji.`);
    const item = store.insert('THeMoveItem', { acKey, anNo: index + 1, acNote, ...berthLine(article, offer, line) });
    // Made from the stored item, whose `acKey` and `anNo` tie the fee to its line. Without a fee
    // the list is empty.
    store.insertAll('THeMoveItemExciseOut', feeOf(item, offer));
  }
  store.insert('VHeMoveFiscalisation', { acKey, acHrfiskalNumber: `${numberIn(acKey)}/${acWorkPlace}/${acFiscalDevice}` });
  // Totals can't be known before the lines are in; they are summed from the stored rows.
  return store.update('THeMove', { acKey }, invoiceAmounts(store.rows('THeMoveItem', { where: { acKey } }))) as THeMove;
}
