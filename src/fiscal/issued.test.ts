import { expect, test } from 'vitest';
import { isIssued } from './issued.ts';

type Bill = Parameters<typeof isIssued>[0];

const sent = { state: 'PROCESSING', hasFailure: false } as Bill['eInvoiceStatus'];

test.each<[string, Bill, boolean]>([
  [
    'a bill that the tax office has confirmed',
    { tHeMoveFiscalisation: { acZik: 'f00d', acJir: 'a1', acError: null }, eInvoiceStatus: null },
    true,
  ],
  [
    'a bill that the tax office has not confirmed yet',
    { tHeMoveFiscalisation: { acZik: 'f00d', acJir: null, acError: 'Timeout' }, eInvoiceStatus: null },
    true,
  ],
  ['an invoice that is on its way to the customer', { tHeMoveFiscalisation: null, eInvoiceStatus: sent }, true],
  [
    'an invoice that did not get to the customer',
    { tHeMoveFiscalisation: null, eInvoiceStatus: { ...sent, hasFailure: true } as typeof sent },
    false,
  ],
  [
    'an invoice whose code the ERP fills with blanks',
    { tHeMoveFiscalisation: { acZik: '  ', acJir: null, acError: null }, eInvoiceStatus: null },
    false,
  ],
  ['a delivery note', { tHeMoveFiscalisation: null, eInvoiceStatus: null }, false],
])('whether %s stays as it is', (_, values, keeps) => expect(isIssued(values)).toBe(keeps));
