import { expect, test } from 'vitest';
import type { DocumentType, User } from '../../session/user.ts';
import { aType, aUser, readOnly, tenant } from '../testing.ts';
import { classicTiles } from './tiles.ts';

/** `new_document (30, 31): ask` asks for the type; otherwise the page to which the tile leads stands there. */
const drawn = (user: User) =>
  classicTiles(user).map(
    ({ title, subtitle, to }) => `${title}${subtitle ? ` [${subtitle}]` : ''}: ${Array.isArray(to) ? 'ask' : to.page}`,
  );

test.each<[string, DocumentType[] | null, Partial<User>, string[]]>([
  [
    'one type is named, and needs no question',
    [aType(30, 'INVOICES')],
    {},
    ['new_document [invoices (30)]: newDocument', 'document_list [invoices (30)]: list', 'open_documents [invoices (30)]: drafts'],
  ],
  [
    'of several types, the user picks one; of one warehouse, they still pick the type',
    [aType(30, 'INVOICES', { warehouseName: 'ZG' }), aType(31, 'ORDERS', { warehouseName: 'ZG', ...readOnly })],
    {},
    [
      'new_document [invoices (30)]: newDocument',
      'document_list [30, 31]: ask',
      'open_documents [invoices (30)]: drafts',
      'warehouse_overview [ZG]: ask',
    ],
  ],
  [
    'berths have a price list instead of a warehouse',
    [aType(35, 'QOJ_INVOICE', { ...readOnly, read: false, warehouseName: 'ZG', adminShowDailyIncome: true })],
    {},
    ['price_list [qojInvoice (35)]: warehouse', 'cashiers_conclusion [qojInvoice (35)]: dailyIncome'],
  ],
  [
    'own work orders have tiles of their own',
    [aType(83, 'SELVARD_USER_WORK_ORDERS', { warehouseName: 'ZG' }), aType(84, 'SELVARD_USER_WORK_ORDERS')],
    {},
    ['open_jobs: newDocument', 'work_orders: list'],
  ],
  ['the analysis needs no document types', null, tenant, ['analysis: analysis']],
  ['nothing for nobody', [], {}, []],
])('%s', (_, types, more, tiles) => {
  expect(drawn(aUser(types, more))).toEqual(tiles);
});
