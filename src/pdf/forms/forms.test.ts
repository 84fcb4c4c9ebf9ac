import { expect, test } from 'vitest';
import { paperText } from '../testing.ts';
import { formReportPdf } from './formReport.ts';
import { type FormSchema, formDifferences, withDefaults } from './schema.ts';

const schema: FormSchema = {
  title: 'Zapisnik',
  properties: {
    device: { type: 'string', title: 'Uređaj', default: '[item.name], [item.year:integer]' },
    pressure: { type: 'number', title: 'Tlak', description: 'mbar', default: 20.5 },
    tight: { type: 'boolean', title: 'Nepropusno' },
    flue: {
      title: 'Dimnjak',
      required: ['open'],
      properties: {
        height: { type: 'integer', title: 'Visina' },
        clean: { type: 'boolean', title: 'Čist' },
        open: { type: 'boolean', title: 'Otvoren' },
        seen: { type: 'boolean', title: 'Snimljen' },
      },
    },
    place: { type: 'array', title: 'Mjesto', items: { properties: { c1: { title: 'Podrum' }, c2: { title: 'Tavan' } } } },
  },
};
const context = { item: { name: 'Bojler', year: 2020 } };

test('presets fill what nobody entered, templates always', () => {
  const entered = { device: 'Peć', pressure: '18,2', 'flue.height': '7' };
  expect(withDefaults(schema, entered, { context, company: null })).toEqual({
    device: 'Bojler, 2.020',
    pressure: '18,2',
    'flue.height': '7',
  });
});

test('the report of a form', () => {
  const report = formReportPdf(
    schema,
    [{ data: { pressure: '18.2', tight: true, 'flue.clean': false, place: 'c2' }, context, signatureText: '[item.name]' }],
    null,
    {
      signature: [1],
      companyStamp: [1],
    },
  );
  expect(paperText(report)).toBe(`Zapisnik
Uređaj: Bojler, 2.020
Tlak: 18,2 (mbar)
Nepropusno: Da
Dimnjak
Visina:  -  | Čist: Ne | Otvoren: Ne | Snimljen:  -
Mjesto: Tavan
[picture]
[picture]
Bojler`);
});

test('two versions of a form differ in what people read, not in how it was typed', () => {
  const [one, other] = [
    { pressure: '18.2', place: 'c1', device: 'Peć' },
    { pressure: '18,2', place: 'c2', 'flue.clean': true },
  ];
  expect(formDifferences(schema, [one, other], null)).toEqual([
    { title: 'Čist', texts: [' - ', 'Da'] },
    { title: 'Mjesto', texts: ['Podrum', 'Tavan'] },
  ]);
});
