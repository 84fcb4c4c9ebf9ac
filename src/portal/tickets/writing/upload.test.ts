import { expect, test } from 'vitest';
import { refusalText, troubleWith } from './upload.ts';

const mebibytes10 = 10 * 1024 * 1024;

test.each([
  ['Scan.PNG', 1, undefined],
  ['scan.pdf', mebibytes10, undefined],
  ['scan.pdf', mebibytes10 + 1, 'portal_upload_too_large'],
  ['scan.pdf', 0, 'portal_upload_empty'],
  ['a.exe', 0, 'portal_upload_type'],
  ['.env', 1, 'portal_upload_type'],
  ['notes.', 1, 'portal_upload_type'],
  ['png', 1, 'portal_upload_type'],
])('%s with %i bytes', (name, size, trouble) => {
  expect(troubleWith({ name, size })).toBe(trouble);
});

test.each([
  [403, '', 'portal_upload_unauthorized'],
  [413, '<html>', 'portal_upload_too_large'],
  [400, '{"traceId":"1","PORTAL_UPLOAD_TYPE":["Not allowed"]}', 'portal_upload_type'],
  [400, '{"File":["Bad name"]}', 'Bad name'],
  [400, '{"File":[]}', 'portal_upload_failed'],
  [500, '<html>', 'portal_upload_failed'],
  [400, '["PORTAL_UPLOAD_TYPE"]', 'portal_upload_failed'],
])('status %i with %s', (status, answer, text) => {
  expect(refusalText(status, answer)).toBe(text);
});
