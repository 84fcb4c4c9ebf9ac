import { expect, test } from 'vitest';
import { paperText } from '../testing.ts';
import { formReportPdf } from './formReport.ts';
import { type FormSchema, withDefaults } from './schema.ts';

const schema: FormSchema = {
  title: 'Zapisnik',
  properties: {
    device: { type: 'string', title: 'Uređaj', default: '[item.name], [item.year:integer]' },
    pressure: { type: 'number', title: 'Tlak', description: 'mbar', default: 20.5 },
    tight: { type: 'boolean', title: 'Nepropusno' },
    flue: { title: 'Dimnjak', properties: { height: { type: 'integer', title: 'Visina' }, clean: { type: 'boolean', title: 'Čist' } } },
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
  const report = formReportPdf(schema, [{ data: { tight: true, 'flue.clean': false }, context, signatureText: '[item.name]' }], null, {
    signature: [1],
    companyStamp: [1],
  });
  expect(paperText(report)).toBe(`Zapisnik
Uređaj: Bojler, 2.020
Tlak: 20,50 (mbar)
Nepropusno: Da
Dimnjak
Visina:  -  | Čist: Ne
[picture]
[picture]
Bojler`);
});
