import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { conditions, startValues } from '../../ui/lists/filters.ts';
import { articleFilters, typeVariables } from './articleFilters.ts';

const type = (values: Partial<DocumentType>) =>
  ({ id: 3, articleSearchShowOnlyInStock: false, showOnlyArticlesWithCustomerContractPrice: false, ...values }) as DocumentType;

test('only articles with an agreed price are those of the payer, while the payer is known', () => {
  const filters = articleFilters(type({ showOnlyArticlesWithCustomerContractPrice: true }), { subject: 'HOTEL', warehouse: 'ZG' });
  const start = startValues(filters);
  expect(conditions(filters, start)).toMatchObject({ subject: 'HOTEL', acWarehouse: 'ZG', onlyWithCustomerContractPrices: 'HOTEL' });
  expect(conditions(filters, { ...start, acSubject: undefined }).onlyWithCustomerContractPrices).toBeUndefined();
});

test('articles whose stock is below nothing are found too, unless the document type wants stock', () => {
  expect(typeVariables(type({}))).toMatchObject({ minStock: -1e11, ignoreWarehouse: false, acFieldsAContains: '', docTypeId: 3 });
  expect(typeVariables(type({ articleSearchShowOnlyInStock: true })).minStock).toBe(0);
});
