import { expect, test } from 'vitest';
import type { Reception } from '../reclaimable.ts';
import { newReception, receptionEntry, receptionInput, withReceivedArticle } from './received.ts';

const article = (acIdent: string, acSetOfItem = '200 ') => ({ acIdent, acName: `${acIdent} by name `, acUm: 'KOM', acSetOfItem });
const entered = { ...newReception(article('BOILER')), serialNumber: 'PB24-1' };

test.each([
  ['a name that nobody changed follows it', entered, article('PUMP'), { name: 'PUMP by name', serialNumber: 'PB24-1' }],
  ['a typed name stays', { ...entered, name: 'Old boiler' }, article('PUMP'), { name: 'Old boiler', serialNumber: 'PB24-1' }],
  ['the serial number goes with the device', entered, article('CABLE', '100'), { name: 'CABLE by name', serialNumber: '' }],
])('when another article is chosen, %s', (_, before, chosen, expected) =>
  expect({ ...before, ...withReceivedArticle(before, chosen) }).toMatchObject({ article: chosen, ...expected }),
);

const line = { ...article('BOILER'), anNo: 3, anQty: 2, acName: 'Boiler in the cellar', acNote: null } as Reception;

test.each([
  ['a device is one piece', newReception(article('BOILER')), undefined, { anQty: 1, anNo: undefined }],
  ['the article for no device is none', newReception(article('S00')), undefined, { anQty: 0 }],
  ['two pieces stay two', receptionEntry(line), line, { anQty: 2, anNo: 3, acName: 'Boiler in the cellar' }],
  ['without a name it has the article’s', { ...entered, name: ' ' }, undefined, { acName: 'BOILER by name ' }],
])('what is sent of a reception: %s', (_, entry, changed, expected) =>
  expect(receptionInput(entry, '2681000000001', changed)).toMatchObject(expected),
);
