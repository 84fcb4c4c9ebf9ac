import { expect, test } from 'vitest';
import type { DocumentType, User } from '../../session/user.ts';
import { pdfContext } from './pdfContext.ts';

test('nothing secret is kept with an invoice', () => {
  const companySettings = { id: 7, fiscCertPrivateKey: [1], pantheonCompanyPIN: '12345678903' };
  const user = { id: 'ana', fCMTokens: ['a'], companySettings, pantheonUser: { pantheonPIN: '1', pantheonAcWorker: 'Ana' } };
  const type = { id: 1, apiToken: 'a', mySecretKey: 'b', oldPASSWORD: 'c', fiscalPrivateKey: 'd' };
  expect(pdfContext(user as unknown as User, type as unknown as DocumentType, 100)).toEqual({
    user: { id: 'ana', companySettings: { id: 7, pantheonCompanyPIN: '12345678903' }, pantheonUser: { pantheonAcWorker: 'Ana' } },
    doc: { id: 1 },
    maxPdfBytes: 100,
  });
});
