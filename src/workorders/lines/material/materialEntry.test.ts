import { expect, test } from 'vitest';
import { parseBarcode } from '../../../scanning/codes/barcode.ts';
import { type MaterialEntry, withPickedMaterial } from './materialEntry.ts';
import { type Material, pickPiece } from './pickedMaterial.ts';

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
