import { expect, test } from 'vitest';
import { pictureAddress } from './receivedFiles.ts';

test.each([
  [' /api/portal/attachments/12/5 ', 'https://company.example/app/api/portal/attachments/12/5'],
  ['/api/portal/attachments/../../users', undefined],
  ['/api/portal/attachments/%2e%2e/x', undefined],
  ['https://elsewhere.example/api/portal/attachments/12/5', undefined],
  ['//elsewhere.example/api/portal/attachments/12/5', undefined],
  ['data:image/png;base64,AA', undefined],
  [null, undefined],
])('a picture at %s', (source, address) => {
  expect(pictureAddress('https://company.example/app/', source)).toBe(address);
});
