import { expect, test } from 'vitest';
import { listOf } from '../documents/lists/testing.ts';
import type { DocumentType } from '../session/user.ts';
import { type Move, moveCard } from './moveCard.ts';

const invoice = { type: '3000', functionality: 'INVOICES', mustFiscalize: true } as const;
const transfer = { type: '2000', functionality: 'TRANSFER' } as const;

const move = (values: Partial<Move>) => ({ acDocType: '3000', anForPay: 12.5, acCurrency: 'EUR', ...values }) as Move;

test.each<[string, Partial<DocumentType>, Partial<Move>, string | undefined]>([
  ['a bill without its fiscal code', invoice, {}, 'errored'],
  ['a bill with its fiscal code', invoice, { tHeMoveFiscalisation: { acJir: 'a1', acZik: null, acError: null } }, undefined],
  [
    'a bill of a company that only tests',
    invoice,
    { tHeMoveFiscalisation: { acJir: null, acZik: null, acError: 'Fiscalization test mode: on' } },
    undefined,
  ],
  [
    'a bill that is paid by transfer',
    invoice,
    { acPayMethodNavigation: { acFiscalGroup: 'T' } as Move['acPayMethodNavigation'] },
    undefined,
  ],
  ['a bill whose e-invoice failed', invoice, { eInvoiceStatus: { hasFailure: true } as Move['eInvoiceStatus'] }, 'errored'],
  ['a bill that goes out as an e-invoice', invoice, { eInvoiceStatus: { hasFailure: false } as Move['eInvoiceStatus'] }, undefined],
  ['a transfer that nobody has checked', transfer, { acDocType: '2000', acVerifyStatus: 'P' }, 'errored'],
  ['a transfer that was checked', transfer, { acDocType: '2000', acVerifyStatus: 'T' }, 'succeeded'],
])('%s', (_, settings, values, state) => expect(moveCard(move(values), listOf(settings)).state).toBe(state));

test.each<[Partial<DocumentType>, Partial<Move>, string[]]>([
  [invoice, { acPrsn3: 'K1', acReceiver: 'K1 ' }, ['recipient: K1']],
  [invoice, { acPrsn3: 'K1', acReceiver: 'K2' }, ['recipient: K1', 'customer: K2']],
  [{ ...invoice, showDepartmentAsReceiver: true }, { acDept: 'PRO', acReceiver: 'K2' }, ['recipient: PRO', 'customer: K2']],
  [transfer, { acDocType: '2000', acPrsn3: 'SKL-ST', acIssuer: 'SKL-ZG' }, ['receiving_warehouse: SKL-ST', 'issue_warehouse: SKL-ZG']],
])('with %j, %j shows %j', (settings, values, parties) => {
  expect(moveCard(move(values), listOf(settings)).figures.map(({ label, value }) => `${label}: ${value}`)).toEqual(parties);
});
