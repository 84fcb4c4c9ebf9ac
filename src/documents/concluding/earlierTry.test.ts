import { expect, test } from 'vitest';
import type { Draft } from '../drafts/draft.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { changedSinceTry, inputAsIn } from './earlierTry.ts';

const [screw, drill] = [article({ acIdent: 'VIJ-0001  ', acName: 'Vijak' }), article({ acIdent: 'BRU-0030', acName: 'Svrdlo' })];

const field = { id: 'boja', name: 'Boja', arbitraryFieldLocation: 'ADDITIONAL_DOCUMENT_ENTRY_FIELD' };
const document = { type: { id: 1, arbitraryFields: [field] } } as never;
const items = [draftLine(screw, { quantity: 2, price: 5 }), draftLine(drill, { quantity: 1.257 }, 2)];
const first: Draft = { items, note: 'Na skladište', adDate: '2026-03-05T00:00:00', additionalEntryFields: { boja: 'plava' } };

test.each<[string, Partial<Draft>, string[]]>([
  ['nothing', { syncError: 'Nema veze' }, []],
  [
    'the same in more lines',
    { items: [draftLine(screw, { quantity: 1, price: 5 }), draftLine(screw, { quantity: 1, price: 5 }, 3), ...items.slice(1)] },
    [],
  ],
  [
    'more of one article, and none of the other',
    { items: [draftLine(screw, { quantity: 5, price: 5 })] },
    ['Vijak, VIJ-0001: +3', 'BRU-0030: -1,257'],
  ],
  ['a price', { items: [draftLine(screw, { quantity: 2, price: 4 }), ...items.slice(1)] }, ['Vijak, VIJ-0001']],
  ['the note', { note: 'Na gradilište' }, ['note']],
  [
    'the day, the delivery and a field of the company',
    { adDate: '2026-03-06T00:00:00', acDelivery: 'D', additionalEntryFields: {} },
    ['delivery', 'date', 'adDatePantheon', 'due_date', 'Boja'],
  ],
])('%s has changed since the document was sent', (_, changes, expected) => {
  const sent = inputAsIn({ documentType: 1, printTime: '2026-03-05T08:00:00.000Z' }, first, document);
  expect(changedSinceTry(sent, { ...first, ...changes }, document)).toEqual(expected);
});
