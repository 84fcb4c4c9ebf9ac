import { expect, test } from 'vitest';
import { localData, ownServer } from './localData.ts';

test.each([
  ['https://common.example', ''],
  ['https://Common.example/', ''],
  ['http://common.example', 'common.example'],
  ['https://mlin.example', 'mlin.example'],
  ['http://Mlin.example/', 'mlin.example'],
  ['https://mlin.example:5001/erp', 'mlin.example:5001/erp'],
])('to the users of %s belong the files with "%s"', (address, expected) => {
  expect(ownServer(address, 'https://common.example')).toBe(expected);
});

test('work that goes on after its user has signed out says that nothing was saved', () => {
  expect(localData).toThrow('local_data_closed');
});
