import { expect, test } from 'vitest';
import { zip } from '../../../dev-server/core/zip.ts';
import { readXml } from '../package/xml.ts';
import { readOffice } from '../readOffice.ts';
import { outlineOf } from './outlines.ts';
import { moverOf, placeOf } from './places.ts';
import type { Presentation } from './presentation.ts';

const office = 'http://schemas.openxmlformats.org';
const spaces = `xmlns:a="${office}/drawingml/2006/main" xmlns:p="${office}/presentationml/2006/main" xmlns:r="${office}/officeDocument/2006/relationships"`;
const emu = (points: number) => points * 12_700;

const transform = (x: number, y: number, width: number, height: number, more = '', inner = '') =>
  `<a:xfrm ${spaces} ${more}><a:off x="${emu(x)}" y="${emu(y)}"/><a:ext cx="${emu(width)}" cy="${emu(height)}"/>${inner}</a:xfrm>`;
const innerRoom = (x: number, y: number, width: number, height: number) =>
  `<a:chOff x="${emu(x)}" y="${emu(y)}"/><a:chExt cx="${emu(width)}" cy="${emu(height)}"/>`;

test.each([
  [
    'is moved and stretched',
    transform(100, 50, 200, 100, '', innerRoom(0, 0, 100, 100)),
    { x: 120, y: 60, width: 40, height: 20, turn: 30 },
  ],
  ['is mirrored', transform(0, 0, 100, 100, 'flipH="1"'), { x: 70, y: 10, width: 20, height: 20, turn: -30, isMirrored: true }],
  ['is turned', transform(0, 0, 100, 100, 'rot="5400000"'), { x: 70, y: 10, width: 20, height: 20, turn: 120 }],
])('a shape %s with its group', (_, group, place) => {
  const shape = placeOf(readXml(transform(10, 10, 20, 20, 'rot="1800000"')));
  const moved = shape && moverOf(readXml(group), (place) => place)(shape);
  const rounded = Object.fromEntries(
    Object.entries(moved ?? {}).map(([name, value]) => [name, typeof value === 'number' ? Math.round(value) : value]),
  );
  expect(rounded).toMatchObject(place);
});

test.each([
  [
    'a preset',
    '<a:prstGeom prst="roundRect"><a:avLst><a:gd name="adj" fmla="val 10000"/></a:avLst></a:prstGeom>',
    'M0 10a10 10 0 0 1 10 -10H190a10 10 0 0 1 10 10V90a10 10 0 0 1 -10 10H10a10 10 0 0 1 -10 -10Z',
  ],
  ['another shape is a plain box', '<a:prstGeom prst="cloud"/>', 'M0 0H200V100H0Z'],
  [
    'drawn lines are stretched to the shape',
    '<a:custGeom><a:pathLst><a:path w="10" h="10"><a:moveTo><a:pt x="0" y="5"/></a:moveTo><a:lnTo><a:pt x="10" y="10"/></a:lnTo><a:close/></a:path></a:pathLst></a:custGeom>',
    'M0 50L200 100Z',
  ],
])('outlines: %s', (_, geometry, outline) => {
  expect(outlineOf(readXml(`<p:spPr ${spaces}>${geometry}</p:spPr>`), { width: 200, height: 100 })).toBe(outline);
});

/** A part, and what it uses under which name. */
type Parts = Record<string, { xml: string; uses?: Record<string, string> }>;

async function read(parts: Parts): Promise<Presentation> {
  const related = (uses: Record<string, string>) =>
    `<Relationships xmlns="${office}/package/2006/relationships">${Object.entries(uses)
      .map(([id, target]) => `<Relationship Id="${id}" Type="x/${id.replace(/\d/, '')}" Target="/${target}.xml"/>`)
      .join('')}</Relationships>`;
  const files = Object.entries(parts).flatMap(([name, { xml, uses = {} }]) => [
    [`${name}.xml`, xml],
    [`_rels/${name}.xml.rels`, related(uses)],
  ]);
  const file = zip({ '_rels/.rels': related({ officeDocument: 'main' }), ...Object.fromEntries(files) });
  return (await readOffice(new Blob([new Uint8Array(file)]), 'hr')) as Presentation;
}

const shape = (text: string, placeholder = '', properties = '', style = '') => `<p:sp>
  <p:nvSpPr><p:cNvPr id="1" name=""/><p:cNvSpPr/><p:nvPr>${placeholder}</p:nvPr></p:nvSpPr><p:spPr>${properties}</p:spPr>
  <p:txBody><a:bodyPr/><a:lstStyle>${style}</a:lstStyle><a:p>${text}</a:p></p:txBody></p:sp>`;
const sheet = (kind: string, shapes: string, after = '', more = '') =>
  `<p:${kind} ${spaces} ${more}><p:cSld><p:spTree><p:nvGrpSpPr/><p:grpSpPr/>${shapes}</p:spTree></p:cSld>${after}</p:${kind}>`;
const run = (text: string, properties = '') => `<a:r>${properties}<a:t>${text}</a:t></a:r>`;

test('text takes its place and look from layout and master, and its own size and colour win', async () => {
  const title = '<p:ph type="title"/>';
  const { slides } = await read({
    main: {
      xml: `<p:presentation ${spaces}><p:sldIdLst><p:sldId r:id="slide2"/><p:sldId r:id="slide1"/><p:sldId r:id="slide3"/></p:sldIdLst></p:presentation>`,
      uses: { slide1: 'one', slide2: 'two', slide3: 'three' },
    },
    one: {
      xml: sheet(
        'sld',
        shape(run('plain') + run('own', '<a:rPr sz="1050"><a:solidFill><a:srgbClr val="00B050"/></a:solidFill></a:rPr>'), title),
      ),
      uses: { slideLayout: 'layout' },
    },
    two: { xml: sheet('sld', shape(run('first'), '', transform(1, 1, 9, 9)), '', 'showMasterSp="0"'), uses: { slideLayout: 'layout' } },
    three: { xml: sheet('sld', '', '', 'show="0"'), uses: { slideLayout: 'layout' } },
    layout: {
      xml: sheet(
        'sldLayout',
        shape(run('Sample'), title, '', '<a:lvl1pPr algn="ctr"><a:defRPr sz="3000"/></a:lvl1pPr>') +
          shape(run('Company'), '', transform(5, 5, 9, 9)),
      ),
      uses: { slideMaster: 'master' },
    },
    master: {
      xml: sheet(
        'sldMaster',
        shape(run('Sample'), title, transform(20, 30, 400, 50)),
        `<p:clrMap tx1="dk2"/><p:txStyles><p:titleStyle><a:lvl1pPr algn="r"><a:defRPr sz="4400" b="1"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill></a:defRPr></a:lvl1pPr></p:titleStyle></p:txStyles>`,
      ),
      uses: { theme: 'theme' },
    },
    theme: {
      xml: `<a:theme ${spaces}><a:themeElements><a:clrScheme><a:dk2><a:srgbClr val="44546A"/></a:dk2></a:clrScheme></a:themeElements></a:theme>`,
    },
  });
  const texts = slides.map(({ shapes }) =>
    shapes.flatMap(({ text }) => text?.blocks.flatMap((block) => (block.kind === 'paragraph' ? block.items : []))),
  );
  expect(texts).toMatchObject([[{ text: 'first' }], [{ text: 'Company' }, { text: 'plain' }, { text: 'own' }]]);
  expect(slides[1]?.shapes[1]).toMatchObject({
    place: { x: 20, y: 30, width: 400, height: 50 },
    text: {
      blocks: [
        {
          format: { align: 'center' },
          items: [{ letters: { size: 30, bold: true, color: '#44546A' } }, { letters: { size: 10.5, bold: true, color: '#00B050' } }],
        },
      ],
    },
  });
});

const filled = (x: number, preset: string) =>
  `<p:sp><p:nvSpPr/><p:spPr>${transform(x, 0, 100, 50)}<a:prstGeom prst="${preset}"/><a:solidFill><a:srgbClr val="4472C4"/></a:solidFill></p:spPr></p:sp>`;
const style = (index: number) => `<p:style><a:fillRef idx="${index}"><a:srgbClr val="ED7D31"/></a:fillRef></p:style>`;
const withStyle = (kind: string, index: number) =>
  shape(run('Text'), `<p:ph type="${kind}"/>`).replace('<p:txBody>', `${style(index)}<p:txBody>`);
const label = (x: number) => shape(run('White'), '', transform(x, 10, 60, 30));

test.each([
  ['by its own style before those that it follows', withStyle('title', 1), ['#ED7D31']],
  ['as those say that it follows when its style is none', withStyle('body', 0), ['#70AD47']],
  ['as a box when a text lies on an outline that is not known', filled(0, 'chevron') + label(20), ['#4472C4', undefined]],
  ['no more than a line is', filled(0, 'arc') + filled(0, 'leftBracket') + label(20), [undefined]],
  ['not at all when texts stand beside it or behind it', label(0) + filled(0, 'triangle') + label(90), [undefined, undefined]],
])('a shape is filled %s', async (_, shapes, colors) => {
  const { slides } = await read({
    main: {
      xml: `<p:presentation ${spaces}><p:sldIdLst><p:sldId r:id="slide1"/></p:sldIdLst></p:presentation>`,
      uses: { slide1: 'one' },
    },
    one: { xml: sheet('sld', shapes), uses: { slideLayout: 'layout' } },
    layout: {
      xml: sheet(
        'sldLayout',
        shape('', '<p:ph type="title"/>', `${transform(0, 60, 100, 50)}<a:noFill/>`) +
          shape('', '<p:ph type="body"/>', `${transform(0, 60, 100, 50)}<a:solidFill><a:srgbClr val="70AD47"/></a:solidFill>`),
      ),
    },
  });
  expect(slides[0]?.shapes.map(({ color }) => color)).toEqual(colors);
});
