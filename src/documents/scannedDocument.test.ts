import { expect, test } from 'vitest';
import type { User } from '../session/user.ts';
import { documentFromScan } from './scannedDocument.ts';

/** The company has two types with the code 0100; only the second leads to invoices. Of these there is no right to create any on their own. */
const user = {
  documentTypes: [
    { id: 1, type: '0100', create: true },
    { id: 2, type: '0100', create: true },
    null,
    { id: 3, type: '3000' },
    { id: 4, type: '3200' },
  ],
  documentTypePairs: [null, { fromId: 9, toId: 3 }, { fromId: 2, toId: 3, functionality: 'COPY' }],
} as unknown as User;

const ofTypes = (code: string, user: User) => {
  const asked = documentFromScan(code, user, new Date(2026, 11, 30));
  return 'refusal' in asked ? asked.refusal : [asked.acKeys[0], asked.from.id, asked.to?.id, asked.using, asked.modifierChar];
};

test.each([
  ['260100123', ['2601000000123', 1, undefined, undefined, undefined]],
  ['2601000000123', ['2601000000123', 1, undefined, undefined, undefined]],
  ['260100123--X', ['2601000000123', 1, undefined, undefined, 'X']],
  ['260100123-3000-X', ['2601000000123', 2, 3, 'COPY', 'X']],
  ['263000123', ['2630000000123', 3, undefined, undefined, undefined]],
  ['263200123', 'may_not_create_this_document_type'],
  ['260100123-3200', 'error_ackey_document_type_pair_not_found'],
  ['260100123-9999', 'error_ackey_document_type_to_not_found'],
  ['269999123', 'error_ackey_document_type_not_found'],
  ['990100123', ['9901000000123', 1, undefined, undefined, undefined]],
  ['3801001234560', 'scanned_code_is_no_document'],
  ['26010', 'error_ackey_not_valid'],
])('the printed code %s asks for %j', (code, asked) => expect(ofTypes(code, user)).toEqual(asked));

test('who has no document types can make no documents', () =>
  expect(ofTypes('260100123', { documentTypes: [null] } as User)).toBe('document_types_not_set'));
