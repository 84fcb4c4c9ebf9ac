import { expect, test } from 'vitest';
import { article, draftLine } from '../drafts/testing.ts';
import { documentFromAnotherInput } from './documentInputs.ts';
import { changedSinceTry } from './earlierTry.ts';

const [screw, drill] = [article({ acIdent: 'VIJ-0001  ', acName: 'Vijak' }), article({ acIdent: 'BRU-0030', acName: 'Svrdlo' })];

test.each([
  ['nothing', [draftLine(screw, { quantity: 2 }), draftLine(drill, { quantity: 1.257 }, 2)], []],
  [
    'the same in more lines',
    [draftLine(screw, { quantity: 1 }), draftLine(screw, { quantity: 1 }, 3), draftLine(drill, { quantity: 1.257 }, 2)],
    [],
  ],
  ['more of one article, and none of the other', [draftLine(screw, { quantity: 5 })], ['Vijak, VIJ-0001: +3', 'BRU-0030: -1,257']],
])('%s has changed since the document was sent', (_, items, expected) => {
  const type = { id: 1, arbitraryFields: [] } as never;
  const sent = { items: [draftLine(screw, { quantity: 2 }), draftLine(drill, { quantity: 1.257 }, 2)] };
  const triedSubmittingGeneric = documentFromAnotherInput(sent, { type, printTime: new Date(), protectiveCode: '' });
  expect(changedSinceTry({ triedSubmittingGeneric, items })).toEqual(expected);
});
