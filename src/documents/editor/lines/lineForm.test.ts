import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { byKey } from '../../../text/texts.ts';
import type { EnteredLine } from '../../drafts/draftLine.ts';
import { saveLine } from '../../drafts/lines.ts';
import { article, draftLine } from '../../drafts/testing.ts';
import { looseDocument } from '../openDocument.ts';
import { addQuantity, editedLine, followDocument, lineForm, typeInto } from './lineForm.ts';
import type { LineTexts } from './lineTexts.ts';

// Shows quantities without decimals.
const type = { quantityDecimalPlaces: 0, appendToItemIfExists: true, syncPackagingWhenAddingNewItem: true } as DocumentType;
const beer = article({ acIdent: 'PIVO', anUmtoUm2: 12 });

/** The document's only line, open while this happens. */
function openLine(entered: Partial<EnteredLine>) {
  const line = draftLine(beer, entered);
  const document = looseDocument({ type, company: undefined, draft: { items: [line] } });
  const form = lineForm(line, document);
  followDocument(form, line, document);
  return {
    type: (texts: Partial<LineTexts>) => typeInto(form, texts, document),
    add: (quantity: number) => addQuantity(form, quantity, document),
    /** Its look-up took longer than the user needed to open the line. */
    slowScan: (quantity: number) => {
      const { number: _, ...more } = draftLine(beer, { quantity });
      document.change((draft) => saveLine(draft, more, type, new Date())?.draft);
    },
    newPayer: (terms: Partial<EnteredLine>) =>
      document.change((draft) => ({ ...draft, items: draft.items.map((each) => ({ ...each, entered: { ...each.entered, ...terms } })) })),
    saved: () => editedLine(form, document).entered,
  };
}

type OpenLine = ReturnType<typeof openLine>;

test.each<[string, Partial<EnteredLine>, (line: OpenLine) => void, Partial<EnteredLine>]>([
  [
    'a new note leaves the rest as it was',
    { quantity: 1.257, price: 0.0045 },
    (line) => line.type({ note: 'hitno' }),
    { quantity: 1.257, price: 0.0045, note: 'hitno' },
  ],
  [
    'what comes meanwhile stays',
    { quantity: 1 },
    (line) => {
      line.type({ note: 'hitno' });
      line.slowScan(1);
      line.newPayer({ price: 8, rebate1: 5 });
    },
    { quantity: 2, price: 8, rebate1: 5, note: 'hitno' },
  ],
  [
    'it is counted beside what was added here',
    { quantity: 1 },
    (line) => {
      line.add(0.257);
      line.slowScan(1);
      line.add(1);
    },
    { quantity: 3.257 },
  ],
  [
    'what was typed counts',
    { quantity: 1, price: 10 },
    (line) => {
      line.type({ quantity: '5', price: '9' });
      line.slowScan(1);
      line.newPayer({ price: 8 });
      line.add(1);
    },
    { quantity: 6, price: 9 },
  ],
  [
    'a code that was typed into the packages leaves the quantity as it was',
    { quantity: 1.257 },
    (line) => {
      line.type({ packages: '0,103859100004008' });
      line.type({ packages: '0,10' });
    },
    { quantity: 1.257 },
  ],
  ['packages follow the quantity', { quantity: 18, packQuantity: 0.5 }, () => {}, { quantity: 18, packQuantity: 1.5 }],
  [
    'they follow what comes meanwhile too',
    { quantity: 6, packQuantity: 0.5 },
    (line) => line.slowScan(12),
    { quantity: 18, packQuantity: 1.5 },
  ],
  [
    'and what is scanned after they were corrected, and corrected back',
    { quantity: 12 },
    (line) => {
      line.type({ packages: '3' });
      line.type({ packages: '1' });
      line.add(12);
    },
    { quantity: 24, packQuantity: 2 },
  ],
])('%s', (_, entered, happens, saved) => {
  const line = openLine(entered);
  happens(line);
  expect(line.saved()).toMatchObject(saved);
});

test('one more than "1.000" isn’t 2', () => {
  const line = openLine({ quantity: 5 });
  line.type({ quantity: '1.000' });
  expect(line.add(1)).toBe(byKey('write_x_or_y', '1000', '1'));
  line.type({ quantity: '1000' });
  line.add(1);
  expect(line.saved().quantity).toBe(1001);
});
