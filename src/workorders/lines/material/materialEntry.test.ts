import { expect, test, vi } from 'vitest';
import type { Article } from '../../../articles/article.ts';
import { parseBarcode } from '../../../scanning/codes/barcode.ts';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { type MaterialEntry, withPickedMaterial } from './materialEntry.ts';
import { type Material, pickPiece } from './pickedMaterial.ts';

vi.mock('../../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));

const material = (acIdent: string, acName: string) =>
  ({ acIdent, acName, acUm: 'KOM', tHeStock: [{ anStock: 2 }, null, { anStock: 3 }] }) as Material;
const [pump, heater] = [material('P1', 'Pumpa'), material('G1', 'Grijač')];

const entry = (values: Partial<MaterialEntry>): MaterialEntry => ({
  material: pump,
  name: 'Pumpa',
  quantity: '4',
  note: 'novo',
  ...values,
});

test.each<[string, Partial<MaterialEntry>, string | undefined, Partial<MaterialEntry>]>([
  ['brings its name and leaves the quantity', {}, undefined, { name: 'Grijač', quantity: '4', acSerialNo: '' }],
  ['leaves the name that the user gave it', { name: 'Pumpa lijeva' }, undefined, { name: 'Pumpa lijeva' }],
  ['takes the old serial number away', { acSerialNo: 'SN1' }, undefined, { acSerialNo: '' }],
  ['with a serial number is one piece', { quantity: '7' }, 'SN2', { acSerialNo: 'SN2', quantity: '1,00' }],
])('another material %s', (_, before, acSerialNo, expected) => {
  const changed = entry(before);
  expect({ ...changed, ...withPickedMaterial(changed, { material: heater, acSerialNo }) }).toMatchObject({
    material: { acIdent: 'G1' },
    stock: 5,
    note: 'novo',
    ...expected,
  });
});

test.each(['21035WL26498765', '035WL26498765'])(
  'the label of a piece tells which one it is, also where it came in as %s',
  async (acSerialNo) => {
    const tHeStockSerialNos = [{ acSerialNo: 'SN1' }, { acSerialNo }] as Material['tHeStockSerialNos'];
    const label = parseBarcode({ text: '21035WL26498765', symbology: 'CODE128' });
    expect(await pickPiece({ ...pump, tHeStockSerialNos }, label)).toMatchObject({ acSerialNo });
  },
);

test.each<[string, string, string, string[], string[] | undefined]>([
  ['another device than the only one', 'S', '21SN9', ['SN1'], ['SN1']],
  ['a batch that isn’t in stock', 'O', '10L9', ['L1 27'], ['L1 27']],
  ['a batch with two dates', 'O', '10L1', ['L1 27', 'L1 28', 'L2 28'], ['L1 27', 'L1 28']],
  ['a batch with one date', 'O', '10l1', ['L1 27', 'L2 28'], undefined],
  ['a batch for which the ERP names no field', 'K', '10L9', ['L1'], ['L1']],
  ['only its article', 'S', '', ['SN1'], undefined],
])('a label that tells %s', async (_, acSerialNo, told, inStock, offered) => {
  vi.mocked(showOptionPicker).mockClear();
  const fields = [
    { acName: 'Šarža', gS1Mapping: '10', anLen: 3, acHandling: 'L' },
    { acName: 'Rok', anLen: 2, acHandling: 'L' },
  ];
  const acColumnNavigation = { tHeSetItemSntserialNos: acSerialNo === 'O' ? fields : [] } as Article['acColumnNavigation'];
  const tHeStockSerialNos = inStock.map((number) => ({ acSerialNo: number })) as Material['tHeStockSerialNos'];
  const label = parseBarcode({ text: `0103850001234567${told}`, symbology: 'EAN128' });
  const picked = await pickPiece({ ...pump, acSerialNo, acColumnNavigation, tHeStockSerialNos }, label);
  expect(vi.mocked(showOptionPicker).mock.calls[0]?.[1]).toEqual(offered?.map((number) => ({ acSerialNo: number })));
  expect(picked?.acSerialNo).toBe(offered ? undefined : inStock[0]);
});
