/*
 * Checks the package layer from whole archives down to single colours. Small office files are
 * zipped in memory and opened through `openPackage`, so relationships, names and the theme are
 * followed as in a real file. The size limit, the XML reader and the colour arithmetic are tested
 * directly, without an archive.
 */
import { expect, test } from 'vitest';
import { zip } from '../../../dev-server/core/zip.ts';
import { modifyColor, readTheme, rgb } from './colors.ts';
import { openPackage, textIn } from './officePackage.ts';
import { inside, isOn, readXml } from './xml.ts';

const office = 'http://schemas.openxmlformats.org';
/**
 * The prefix `q` is arbitrary: `readXml` goes by the namespace address and makes
 * `rels:Relationship` of it.
 */
const related = (...targets: [id: string, type: string, target: string][]) =>
  `<q:Relationships xmlns:q="${office}/package/2006/relationships">${targets
    .map(
      ([id, type, target]) => `<q:Relationship Id="${id}" Type="${office}/officeDocument/2006/relationships/${type}" Target="${target}"/>`,
    )
    .join('')}</q:Relationships>`;
const fileOf = (parts: Record<string, string>) => new Blob([new Uint8Array(zip(parts))]);

test('parts are found through what leads to them, whatever they are called and wherever they lie', async () => {
  const main = await openPackage(
    fileOf({
      '_rels/.rels': related(['a', 'officeDocument', '/Data/Book.xml']),
      'data/book.xml': '<book/>',
      'data/_rels/book.xml.rels': related(['b', 'theme', '../colors.xml'], ['c', 'styles', '/data/deep/s.xml'], ['d', 'gone', 'gone.xml']),
      'colors.xml': `<t:theme xmlns:t="${office}/drawingml/2006/main"><t:themeElements><t:clrScheme>
        <t:dk1><t:sysClr val="windowText" lastClr="010203"/></t:dk1><t:accent1><t:srgbClr val="4472c4"/></t:accent1><t:lt1/>
      </t:clrScheme></t:themeElements></t:theme>`,
      'data/deep/s.xml': '<s/>',
    }),
  );
  expect((await main.xml()).name).toBe('book');
  expect((await (await main.byId('c'))?.xml())?.name).toBe('s');
  // The relationship exists but its target isn't in the archive, which gives nothing instead of an
  // error.
  expect(await main.byId('d')).toBeUndefined();
  expect(await main.byId(undefined)).toBeUndefined();
  // `lastClr` goes before `val`, so dk1 is 010203 and not "windowText". The empty lt1 is dropped
  // and keeps the plain white.
  expect(await readTheme(main)).toEqual({ lt1: '#FFFFFF', dk1: '#010203', accent1: '#4472C4' });
});

test('an archive without a main part, and what is no archive, are refused', async () => {
  await expect(openPackage(fileOf({ 'content.xml': '<a/>' }))).rejects.toThrow('Not an office file');
  await expect(openPackage(new Blob(['%PDF-1.7']))).rejects.toThrow('Not a ZIP file');
});

// The first is refused by its header alone, before its one byte is read. The second has no such
// header, so only the count of the bytes read stops it, one above the limit.
test.each([
  ['tells', new Response('a', { headers: { 'Content-Length': '200000001' } })],
  ['says nothing of it', new Response(new Uint8Array(200_000_001))],
])('a text that unpacks to more than a device can hold is refused when its archive %s', async (_, unpacked) => {
  await expect(textIn(unpacked)).rejects.toThrow('Too much text');
});

test('elements are known by their namespace, and count where they belong', () => {
  const taken: string[] = [];
  const tree = readXml(
    `<y:row xmlns:y="${office}/spreadsheetml/2006/main" xmlns:z="${office}/officeDocument/2006/relationships" ht="3" z:id="r1">
      <y:c><y:v>a&amp;<![CDATA[<b>]]></y:v></y:c><y:c><y:v>2</y:v></y:c><y:b val="0"/><y:i/>
    </y:row>`,
    { 'x:c': (cell) => taken.push(inside(cell, 'x:v')?.text ?? '') },
  );
  expect(tree).toMatchObject({ name: 'x:row', attributes: { ht: '3', 'r:id': 'r1' } });
  expect(taken).toEqual(['a&<b>', '2']);
  // `inside` looks only at direct children, and the cells that held the values were given over and
  // never joined the row.
  expect(inside(tree, 'x:v')).toBeUndefined();
  expect([isOn(inside(tree, 'x:b')), isOn(inside(tree, 'x:i')), isOn(inside(tree, 'x:u'))]).toEqual([false, true, false]);
  expect(() => readXml('<a><b></a>')).toThrow();
});

test('colours are lightened and darkened, and what is no colour is none', () => {
  // Fractions are cut off, not rounded: 68 × 0.5 + 127.5 is 161.5, which gives 161, or A1.
  expect(modifyColor('#4472C4', 0.5, 0.5)).toBe('#A1B8E1');
  // Blue would be 196 + 102 = 298 and stops at 255.
  expect(modifyColor('#4472C4', 1, 0.4)).toBe('#AAD8FF');
  expect(modifyColor('#FFFFFF', 0.75)).toBe('#BFBFBF');
  expect(['FF00B050', '00b050', 'auto', 'red;}', undefined].map(rgb)).toEqual(['#00B050', '#00B050', undefined, undefined, undefined]);
});
