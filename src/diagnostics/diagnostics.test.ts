/*
 * Checks which rows each role sees, how the claims of a token become text, and the exact JSON of
 * shared scans. The expected values are written out in full, so a change of order, spacing or
 * names fails too.
 */
import { expect, test } from 'vitest';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import type { User } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { claimsIn } from './readouts.ts';
import { rowsFor } from './rows.ts';
import { scansAsJson } from './scanners/scanExport.ts';

/**
 * Only the names of the roles are filled in. The cast hides that the rest of the user is absent.
 */
const withRoles = (...roles: string[]) => ({ userRoles: roles.map((name) => ({ role: { name } })) }) as User;

test('only administrators act as others, and only testers try out parts of the app', () => {
  const titles = (...roles: string[]) => rowsFor(withRoles(...roles)).map(({ title }) => title);
  // The role here is in lower case and matches none, so these are the rows that everybody sees.
  // The helper below subtracts them, leaving what a role adds.
  const everybodys = titles('tester');
  const others = (...roles: string[]) => titles(...roles).filter((title) => !everybodys.includes(title));
  // The keys stand in the order of the rows, because toEqual compares arrays by position.
  const [actAs, ...trials] = [byKey('mimic_user'), byKey('testing_components'), byKey('testing_application_parts'), byKey('gzip_test')];
  expect(others('Admin')).toEqual([actAs]);
  expect(others('Tester')).toEqual(trials);
  expect(others('Admin', 'Tester')).toEqual([actAs, ...trials]);
});

test('a token tells all its claims', () => {
  const claims = { name: 'Ana Kovačević', exp: 1798666041, roles: ['Tester', null], company: { id: 1, own: true } };
  // Only the middle part carries claims. The letters outside ASCII in the name also check that the
  // bytes are read as UTF-8.
  const token = `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.y`;
  expect(claimsIn(token)).toEqual({
    name: 'Ana Kovačević',
    exp: '1798666041',
    roles: '[Tester, null]',
    company: '{id: 1, own: true}',
  });
  expect(claimsIn('no token')).toEqual({});
});

test('scans are shared to the letter', () => {
  // Months count from 0, so 2 is March. The date is made from local parts and expected as local
  // time, so the test holds in any time zone; 30 milliseconds must be padded to 030.
  const at = new Date(2026, 2, 5, 7, 4, 9, 30);
  // After the prefix ]C1, the identifier 01 takes the 14 digits 38500012345671, and 10 takes the
  // lot L7.
  const barcode = parseBarcode({ text: ']C1013850001234567110L7', symbology: 'EAN128' });
  // The first scan has no barcode: it must still give a full record, with nulls for its data.
  const shared = scansAsJson([
    { source: 'Camera', at },
    { source: 'Keyboard', at, barcode },
  ]);
  expect(shared).toBe(
    '[{"dateTime":"2026-03-05 07:04:09.030","source":"BarcodeSource.Camera","type":"UniversalBarcodeSymbology.UNDEFINED","data":{"endQuantity":null,"gtin":null,"lot":null,"originalBarcode":null,"quantityEach":null,"quantityInKg":null,"type":null,"unitsContained":null}},' +
      '{"dateTime":"2026-03-05 07:04:09.030","source":"BarcodeSource.Keyboard","type":"UniversalBarcodeSymbology.EAN128","data":{"endQuantity":null,"gtin":"38500012345671","lot":"L7","originalBarcode":"013850001234567110L7","quantityEach":null,"quantityInKg":null,"type":"BarcodeType.Package","unitsContained":null}}]',
  );
});
