import { documentTypes } from '../session/documentTypes.ts';

/** The company's accounts by their codes in the Croatian chart of accounts. */
export const accounts = {
  bank: { id: 1, account: '1000', name: 'Transakcijski račun', type: 'MONEY' },
  foreignBank: { id: 2, account: '1030', name: 'Devizni račun', type: 'MONEY' },
  till: { id: 3, account: '1020', name: 'Blagajna', type: 'MONEY' },
  cards: { id: 4, account: '1090', name: 'Kartice u naplati', type: 'MONEY' },
  buyers: { id: 5, account: '1200', name: 'Kupci u zemlji', type: 'CUSTOMER' },
  foreignBuyers: { id: 6, account: '1210', name: 'Kupci u inozemstvu', type: 'CUSTOMER' },
  suppliers: { id: 7, account: '2200', name: 'Dobavljači u zemlji', type: 'SUPPLIER' },
  foreignSuppliers: { id: 8, account: '2210', name: 'Dobavljači u inozemstvu', type: 'SUPPLIER' },
} as const;

const typesOf = (...functionalities: string[]) =>
  documentTypes.flatMap(({ type, functionality }) => (functionalities.includes(functionality) ? `'${type}'` : [])).join(', ');

/**
 * `posting`: every amount on every account, for queries that begin with it. Invoices post themselves: sales to their buyer,
 * or to the till when they are paid at once; receipts to their supplier. Credit notes take their amount off what the buyer owes. The rest stands in
 * LedgerEntry.
 */
export const postings = `
  WITH document AS (
    SELECT acKey, adDate, coalesce(adDateDue, adDate) due, acCurrency, anForPay, acPayMethod, acReceiver partner, 1 direction
      FROM THeMove WHERE acDocType IN (${typesOf('INVOICES', 'INVOICE_DELIVERY_NOTES', 'QOJ_INVOICE')})
    UNION ALL
    SELECT acKey, adDate, coalesce(adDateDue, adDate), acCurrency, -anForPay, NULL, acReceiver, 1
      FROM THeMove WHERE acDocType IN (${typesOf('APPROVALS')})
    UNION ALL
    SELECT acKey, adDate, coalesce(adDateDue, strftime('%Y-%m-%dT%H:%M:%fZ', adDate, '+30 days')), acCurrency, anForPay, NULL, acIssuer, -1
      FROM THeMove WHERE acDocType IN (${typesOf('WAREHOUSE_RECEIPT')})
  ),
  posting (accountId, partner, document, link, day, due, currency, rate, debit, credit) AS (
    SELECT CASE
        WHEN direction < 0 THEN ${accounts.suppliers.id}
        WHEN acFiscalGroup = 'G' THEN ${accounts.till.id}
        WHEN acFiscalGroup = 'K' THEN ${accounts.cards.id}
        WHEN acWayOfSale IN ('E', 'I') THEN ${accounts.foreignBuyers.id}
        ELSE ${accounts.buyers.id} END,
      partner, acKey, acKey, adDate, due, acCurrency, 1, max(direction * anForPay, 0), max(-direction * anForPay, 0)
    FROM document
      LEFT JOIN THeSetSubj ON acSubject = partner
      LEFT JOIN THeSetPayMet ON THeSetPayMet.acPayMethod = document.acPayMethod
    UNION ALL
    SELECT accountId, acSubject, acDocument, coalesce(acLinkDoc, acDocument), adDate, coalesce(adDateDue, adDate), acCurrency, anRate, anDebit, anCredit
      FROM LedgerEntry
  )`;
