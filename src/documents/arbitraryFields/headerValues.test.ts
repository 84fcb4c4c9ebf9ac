import { expect, test } from 'vitest';
import type { Draft } from '../drafts/draft.ts';
import { article, customer, draftLine } from '../drafts/testing.ts';
import { customerAnalysis, customerErrors, documentAnalysis, withCustomerAnalysis } from './headerValues.ts';
import { typeWith } from './testing.ts';

const marina = customer({ acSubject: 'MARINA', anDaysForPayment: 30 });
const draft: Draft = { customer: marina, items: [draftLine(article({ acName: 'Kava' })), draftLine(article({ acName: 'Čaj' }))] };

test('the header shows what the fields say of customer and document, and leaves out what is blank', async () => {
  const type = typeWith(
    ['NEW_DOCUMENT_CUSTOMER_ERROR', { name: 'Rok', jSValue: "ctx.customer.anDaysForPayment > 15 ? 'Predug rok' : ''" }],
    ['NEW_DOCUMENT_CUSTOMER_ERROR', { jSValue: "' '" }],
    ['AFTER_HEADER_DOCUMENT_ANALYSIS', { value: ' [items.1.1.acName] za [document.customer.acSubject] ' }],
  );
  expect(await customerErrors(marina, type, undefined)).toEqual([{ id: 1, label: 'Rok', text: 'Predug rok' }]);
  expect(await documentAnalysis(draft, type, undefined)).toEqual([{ id: 3, label: '', text: 'Čaj za MARINA' }]);
});

test('the analysis of a customer is kept only while they are the customer', async () => {
  const type = typeWith(['AFTER_HEADER_CUSTOMER_ANALYSIS', { jSValue: "ctx.customer ? ctx.customer.acSubject : 'nitko'" }]);
  const analysis = await customerAnalysis(marina, type, undefined);
  expect(withCustomerAnalysis(draft, marina, analysis).arbitraryData).toEqual({ 1: 'MARINA' });
  expect(withCustomerAnalysis({ ...draft, customer: undefined }, marina, analysis).arbitraryData).toBeUndefined();
  expect(await customerAnalysis(undefined, type, undefined)).toEqual({ 1: 'nitko' });
});
