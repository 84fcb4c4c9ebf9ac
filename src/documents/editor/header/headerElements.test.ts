import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { headerElements } from './HeaderTab.tsx';

const always = ['warehouse-button', 'own-fields', 'note-field'];
const aboutCustomer = ['customer-button', 'customer-errors', 'payer', 'customer-balance', 'customer-analysis', 'document-analysis'];
const dates = ['date', 'ad-date', 'ad-date-due'];

test.each<[string, Partial<DocumentType>, shown: string[], missing: string[]]>([
  ['a stocktaking', { functionality: 'INVENTORY', showAdDate: true }, ['date'], [...aboutCustomer, 'totals', 'ad-date', 'ad-date-due']],
  ['an invoice that is paid later', { functionality: 'INVOICES' }, [...aboutCustomer, 'totals', 'ad-date', 'ad-date-due'], ['date']],
  ['a fiscal bill', { functionality: 'INVOICES', mustFiscalize: true }, ['totals'], dates],
  ['one with a date of its own', { functionality: 'INVOICES', mustFiscalize: true, showAdDate: true }, ['ad-date'], ['ad-date-due']],
  ['a goods receipt', { functionality: 'WAREHOUSE_RECEIPT' }, ['customer-button'], ['totals', ...dates]],
  ['a production order', { functionality: 'WOEX' }, ['woex-ident-button', 'produced-quantity'], ['totals']],
  [
    'settings that were never made',
    { functionality: 'ORDERS', showContactEntry: null, showAdDateDoc1: null },
    ['totals'],
    ['contact-field', 'linked-document-1'],
  ],
  [
    'what a company hides: only what a document can do without',
    { functionality: 'ORDERS', hideDocumentElements: 'totals,customer-button, payer', showContactEntry: true },
    ['customer-button', 'payer', 'contact-field'],
    ['totals'],
  ],
])('%s', (_, settings, shown, missing) => {
  const ids = headerElements(settings as DocumentType).map(({ id }) => id);
  expect(ids).toEqual(expect.arrayContaining([...always, ...shown]));
  expect(ids.filter((id) => missing.includes(id))).toEqual([]);
});
