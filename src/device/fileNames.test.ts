import { expect, test } from 'vitest';
import { safeFileName } from './fileNames.ts';

test.each([
  ['26/0100:123', 'pdf', '26_0100_123.pdf'],
  [' . . ', 'pdf', 'file.pdf'],
  ['REPORT.PDF', 'pdf', 'REPORT.PDF'],
  ['report', ' .PDF', 'report.pdf'],
  ['report. . ', 'pdf', 'report.pdf'],
  ['..', '', 'file'],
  ['red\nak', 'txt', 'red_ak.txt'],
])('%j with the extension %j is %s', (name, extension, safe) => expect(safeFileName(name, extension)).toBe(safe));
