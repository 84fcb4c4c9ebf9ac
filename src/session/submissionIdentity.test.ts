import { expect, test } from 'vitest';
import { SubmissionIdentityMismatch, submissionIdentity, withIdentity } from './submissionIdentity.ts';

const ana = { applicationUserId: 'ana', companySettingsId: 7 };

test('needs a user and a company', () => {
  expect(submissionIdentity(' ana ', 7)).toEqual(ana);
  expect(submissionIdentity('  ', 7)).toBeUndefined();
  expect(submissionIdentity('ana', undefined)).toBeUndefined();
});

test.each<Parameters<typeof withIdentity>>([
  [{}, ana],
  [{ originApplicationUserId: '  ', originCompanySettingsId: null }, ana],
  [{ originApplicationUserId: ' ana ', originCompanySettingsId: 7 }, ana],
])('%j is hers', (origin) => {
  const input = { uID: 'd1', ...origin };
  expect(withIdentity(input, ana)).toEqual({ uID: 'd1', originApplicationUserId: 'ana', originCompanySettingsId: 7 });
});

test.each([
  [{ originApplicationUserId: 'ana' }],
  [{ originCompanySettingsId: 7 }],
  [{ originApplicationUserId: 'Ana', originCompanySettingsId: 7 }],
  [{ originApplicationUserId: 'ana', originCompanySettingsId: 8 }],
])('%j is not hers', (input) => expect(() => withIdentity(input, ana)).toThrow(SubmissionIdentityMismatch));
