import { expect, test } from 'vitest';
import { readUploaded, requestSize, uploadFile } from './upload.ts';

test('a file that was changed since it was picked is not taken for a silent server', async () => {
  const file = Object.assign(new File(['1'], 'a.xlsx'), { arrayBuffer: () => Promise.reject(new Error('NotReadableError')) });
  await expect(uploadFile(1, file)).rejects.toThrow('file_changed_since_picked');
});

test.each([
  ['{"anQid":7,"anDocumentQid":3,"acFileName":"a.pdf","anFileSize":12.0,"anUserIns":4}', 7],
  ['{"AnQid":7,"AnDocumentQid":3,"AcFileName":"a.pdf","AnFileSize":12,"AnUserIns":4}', 7],
  ['{"anQid":"7","anDocumentQid":3}', undefined],
  ['{"anQid":7}', undefined],
  ['[]', undefined],
  ['null', undefined],
  ['<html>', undefined],
])('the answer %s tells of the file %s', (text, anQid) => {
  const file = anQid ? { anQid, acFileName: 'a.pdf', anFileSize: 12, anUserIns: 4 } : undefined;
  expect(readUploaded(text)).toEqual(file);
});

test.each([
  [[], 65_536],
  [Array(1000).fill(0), 67_535],
  [[9, 10, 99, 100, 255], 65_536 + 4 + 1 + 2 + 2 + 3 + 3],
])('as numbers, %j makes a request of %i bytes', (bytes, size) => expect(requestSize(new Uint8Array(bytes))).toBe(size));
