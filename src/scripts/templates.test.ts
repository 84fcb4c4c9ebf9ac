import { expect, test } from 'vitest';
import { fillTemplate } from './templates.ts';

const order = {
  acKey: '2601000000123',
  customer: { acName2: 'Pekara [Kod Đure] $&', acNote: null, password: 'lozinka' },
  adDate: '2026-03-05T00:00:00',
  items: [{ acIdent: '00120', anQty: 12.5, anPrice: 3 }],
  anRebate: -2,
  files: [],
};

test.each([
  ['Kupac: [customer.acName2]!', 'Kupac: Pekara [Kod Đure] $&!'],
  ['[customer.acName2], [items.0.acIdent:trim0]', 'Pekara [Kod Đure] $&, 12'],
  ['[acKey:asAcKey] od [adDate:date]', '26-010-000123 od 05. 03. 2026.'],
  ['Količina [items.0.anQty:number] kg', 'Količina 12,50 kg'],
  ['Napomena: [customer.acNote][customer.acPhone]', 'Napomena: '],
  ['[customer.password]', ''],
  ['[payer.acName2] plaća', '- '],
  ['Prilog [files.0.name]', '- '],
  ['[items.1.acIdent]', '- '],
  ['[items.prvi.acIdent]', '- '],
  ['[acKey.number]', '- '],
  ['Kupac: [customer', 'Kupac: [customer'],
  ['=[items.0.anQty]*[items.0.anPrice]:#,##0.00', '37,50'],
  ['=[items.0.anQty:number]*[items.0.anPrice]', '37.5'],
  ['=10-[anRebate]^2', '6.0'],
  ['=0.1+0.2', '0.3'],
  ['=[items.0.anPrice]*[customer.acNote]', '=3*'],
  ['=[payer.anRebate]*2', '- '],
])('"%s" reads "%s"', (template, text) => expect(fillTemplate(template, order, undefined)).toBe(text));
