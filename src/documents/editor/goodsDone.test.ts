/*
 * Runs `goodsDone` on small chains of documents, each written as a few short texts, and compares
 * what it tells with plain sentences. `chain` turns the texts into documents and lines, links the
 * lines in both directions and hands them to `goodsIn`. Each table row lays its own partial
 * document over common defaults and reads the answer for a single key. The last test builds its
 * maps by hand, because `chain` can't make links that run in a circle.
 */
import { expect, test } from 'vitest';
import { type GoodsDocument, type GoodsLine, goodsIn } from '../copying/goodsChain.ts';
import { type LineId, lineId } from '../drafts/draftLine.ts';
import type { Doing } from '../functionalities.ts';
import { goodsDone, type NewDocument } from './goodsDone.ts';

// A delivery note N, the returns R of its goods, the bills B, their cancellations C, and credit notes K, each with its quantity and what it was made of.
// N/2 is its second line.

const doings: Record<string, Doing> = { N: 'deliver', R: 'deliver', B: 'bill', C: 'bill', K: 'credit' };

/**
 * A name without a slash means the first line: 'N' and 'N/1' give the same id, 'N/2' that of the
 * second line. The split gives text, so the number has to be converted.
 */
function idOf(name: string): LineId {
  const [acKey, anNo = 1] = name.split('/');
  return lineId({ acKey, anNo: Number(anNo) });
}

/**
 * Each text reads as name, quantity, then sources: 'B 11 N N2 R' is line B/1 with quantity 11,
 * made of N/1, N2/1 and R/1. A source must stand earlier in the list than what is made of it,
 * since its line is looked up at once.
 */
function chain(...made: string[]) {
  const documents = new Map<string, GoodsDocument>();
  const lines = new Map<LineId, GoodsLine>();
  for (const [index, text] of made.entries()) {
    const [name = '', quantity, ...from] = text.split(' ');
    const [id, sources] = [idOf(name), from.map(idOf)];
    // Taken from the id rather than from the name, so that the line number is there even where the
    // text leaves it out.
    const [acKey = '', anNo] = id.split('/');
    // A further line of the same document keeps the time of the first. Otherwise the place in the
    // list sets the day: the first text gets day 10, the third day 12. Starting at 10 keeps two
    // digits, so these times also sort as text.
    const at = documents.get(acKey)?.at ?? `2026-01-${10 + index}`;
    // The first letter decides what the document does, so B, B2 and B/2 all bill.
    documents.set(acKey, { acKey, at, does: doings[acKey.charAt(0)], isWhole: true });
    lines.set(id, { acKey, anNo: Number(anNo), quantity: Number(quantity), links: sources });
    for (const source of sources) {
      // A source that isn't in the chain yet fails the test by its name, so a slip in a row can't
      // pass as a chain without that link.
      const line = lines.get(source) ?? expect.fail(source);
      // The source gets a link back. As both ends are in the same kind of list, a link alone
      // doesn't say which line was made of which.
      lines.set(source, { ...line, links: [...(line.links ?? []), id] });
    }
  }
  return goodsIn({ documents, lines });
}

/**
 * These leave out `acKeys`, which then comes from the row's `of`. A row that makes its document of
 * several others spreads one of these and adds its own keys.
 */
const bill: Partial<NewDocument> = { does: 'bill', way: 'goesOn' };
const again: Partial<NewDocument> = { does: 'bill', way: 'repeats' };
const cancel: Partial<NewDocument> = { does: 'bill', way: 'takesBack' };
const credit: Partial<NewDocument> = { does: 'credit', way: 'goesOn' };
const sold = ['N 10', 'B 10 N'];
const cancelled = [...sold, 'C -10 B'];
const returned = ['N 10', 'R -4 N'];
/**
 * One bill line for two notes less a return: 10 + 5 - 4 = 11. With a negative source and a sum no
 * greater than the bill's quantity, `billsAll` in goodsDone.ts holds for it.
 */
const addedUp = ['N 10', 'N2 5', 'R -4 N', 'B 11 N N2 R'];
/**
 * Here the return has a bill line of its own, B/2 with -4, instead of being subtracted within the
 * note's line.
 */
const billedWithReturn = [...returned, 'B 10 N', 'B/2 -4 R'];

// The columns are the title, the chain, the new document, the key that is looked up and the
// sentences expected for it. Take 'N 10' and 'B 4 N': 10 - 4 = 6 is unpaid, so billing all 10
// tells 'part of N billed by B', while a `taken` of 6 isn't more than 6 and tells nothing. After
// 'R -4 N' without a bill, 10 is more than 10 - 4, which tells of the return; with R among the
// keys too, its 4 no longer count.
test.each<[string, made: string[], document: Partial<NewDocument>, of: string, told: string[]]>([
  ['a note is billed', ['N 10'], bill, 'N', []],
  ['… once more', sold, bill, 'N', ['N billed by B']],
  ['… after its bill was cancelled', cancelled, bill, 'N', []],
  ['… after the cancellation was cancelled too', [...cancelled, 'C2 10 C'], bill, 'N', ['N billed by B']],
  ['… after that bill was written anew', [...cancelled, 'B2 10 B'], bill, 'N', ['N billed by B2']],
  ['… after its bill was repeated as a new sale, and then cancelled', [...sold, 'B2 10 B', 'C -10 B'], bill, 'N', []],
  ['… after what was taken back of its bill was written anew', [...sold, 'C -3 B', 'B2 3 B'], bill, 'N', ['N billed by B, B2']],
  ['… after more than that was sold anew', [...sold, 'C -3 B', 'B2 5 B'], bill, 'N', ['part of N billed by B']],
  ['… after its bill was credited', [...sold, 'K 10 B'], bill, 'N', ['N billed by B']],
  ['… after a part was billed', ['N 10', 'B 4 N'], bill, 'N', ['part of N billed by B']],
  ['… as to the rest', ['N 10', 'B 4 N'], { ...bill, taken: new Map([['N/1', 6]]) }, 'N', []],
  ['… after a part came back', returned, bill, 'N', ['part of N cameBack by R']],
  ['… as to what the customer has kept', returned, { ...bill, taken: new Map([['N/1', 6]]) }, 'N', []],
  ['… together with what came back', returned, { ...bill, acKeys: ['N', 'R'] }, 'N', []],
  ['… after what came back was billed', [...returned, 'B -4 R'], bill, 'N', []],
  ['… after what came back was credited', [...returned, 'K 4 R'], bill, 'N', []],
  ['… after all came back', ['N 10', 'R -4 N', 'R2 -6 N'], bill, 'N', ['N cameBack by R, R2']],
  ['… after a return was cancelled', [...returned, 'R2 4 R'], bill, 'N', []],
  [
    'two notes are billed that have one bill',
    ['N 10', 'N2 5', 'B 12 N N2'],
    { ...bill, acKeys: ['N', 'N2'] },
    'N2',
    ['part of N2 billed by B'],
  ],

  ['what came back is billed', [...sold, 'R -4 N'], bill, 'R', []],
  ['… before its note', returned, bill, 'R', []],
  ['… after its note was billed without it', [...returned, 'B 6 N'], bill, 'R', ['part of N billed by B']],
  ['… after its note was billed without another return', [...returned, 'B 6 N', 'R2 -2 N'], bill, 'R2', []],
  [
    '… that nobody had paid for, after the rest of its note was billed',
    ['N 10', 'N/2 5', 'R -10 N', 'B 5 N/2'],
    bill,
    'R',
    ['part of N billed by B'],
  ],
  ['… after another return was added up with its note and others', [...addedUp, 'R2 -2 N2'], bill, 'R2', []],
  ['… that was added up with its note and others', addedUp, bill, 'R', ['N billed by B']],
  ['… whose common bill was written anew', [...addedUp, 'C -11 B', 'B2 11 B'], bill, 'R', ['N billed by B2']],
  ['… once more', [...sold, 'R -4 N', 'B2 -4 R'], bill, 'R', ['R billed by B2']],
  ['… that was credited itself', [...sold, 'R -4 N', 'K 4 R'], bill, 'R', ['R credited by K']],
  ['… that was cancelled after it was credited', [...returned, 'K 4 R', 'R2 4 R'], bill, 'R', ['R credited by K', 'R cameBack by R2']],
  ['… after the bill of its note was cancelled', [...cancelled, 'R -4 N'], bill, 'R', ['B takenBack by C']],
  ['… together with its note then', [...cancelled, 'R -4 N'], { ...bill, acKeys: ['N', 'R'] }, 'R', []],
  ['… after that bill was written anew', [...cancelled, 'B2 10 B', 'R -4 N'], bill, 'R', []],
  ['… after it was credited', [...sold, 'R -4 N', 'K 4 B'], bill, 'R', ['part of B credited by K']],
  ['… on a bill that was written anew', [...cancelled, 'B2 10 B', 'K 10 B2', 'R -4 N'], bill, 'R', ['B2 credited by K']],

  ['a bill is repeated', sold, again, 'B', []],
  ['… after it was cancelled', cancelled, again, 'B', []],
  ['… that has no note', ['B 10', 'C -10 B', 'B2 10 B'], again, 'B', []],
  ['… whose note was billed anew', [...cancelled, 'B2 10 N'], again, 'B', ['N billed by B2']],
  ['… that was written anew already', [...cancelled, 'B2 10 B'], again, 'B', ['N billed by B2']],
  ['… whose goods came back', [...cancelled, 'R -10 N'], again, 'B', ['N cameBack by R']],
  ['… of which a part came back', billedWithReturn, again, 'B', []],
  ['… with which money went back', [...returned, 'B -4 R'], again, 'B', ['R billed by B']],

  ['… of which a part came back, after it was cancelled', [...billedWithReturn, 'C -10 B', 'C/2 4 B/2'], again, 'B', []],

  ['a bill is cancelled', sold, cancel, 'B', []],
  ['… with what came back on it', billedWithReturn, cancel, 'B', []],
  ['… once more', cancelled, cancel, 'B', ['B takenBack by C']],
  ['… after a part was', [...sold, 'C -3 B'], cancel, 'B', ['part of B takenBack by C']],
  ['… after it was credited', [...sold, 'K 10 B'], cancel, 'B', ['B credited by K']],
  ['… after the credit note was cancelled', [...sold, 'K 10 B', 'K2 -10 K'], cancel, 'B', []],
  ['… after its goods came back', [...sold, 'R -4 N'], cancel, 'B', []],
  ['… after what came back was credited', [...sold, 'R -4 N', 'B2 -4 R'], cancel, 'B', ['part of B returnCredited by B2']],

  ['a bill is credited', sold, credit, 'B', []],
  ['… once more', [...sold, 'K 4 B'], credit, 'B', ['part of B credited by K']],
  ['… by repeating the credit note', [...sold, 'K 10 B'], { ...credit, way: 'repeats' }, 'K', ['B credited by K']],
  ['… after what came back was credited', [...sold, 'R -10 N', 'B2 -10 R'], credit, 'B', ['B returnCredited by B2']],

  ['a note is handed on of which a part came back', returned, { does: 'deliver' }, 'N', ['part of N takenBack by R']],
  ['… as to the rest', returned, { does: 'deliver', taken: new Map([['N/1', 6]]) }, 'N', []],
  ['… together with what came back', returned, { does: 'deliver', acKeys: ['N', 'R'] }, 'N', []],
  [
    '… whose return was taken out again',
    returned,
    { does: 'deliver', acKeys: ['N', 'R'], taken: new Map([['N/1', 10]]) },
    'N',
    ['part of N takenBack by R'],
  ],
  ['a note is cancelled that was billed', sold, { does: 'deliver', way: 'takesBack' }, 'N', []],
  ['… that came back', returned, { does: 'deliver', way: 'takesBack' }, 'N', ['part of N takenBack by R']],
  ['a return is changed that was credited', [...returned, 'K 4 R'], { does: 'deliver', way: 'changes' }, 'R', ['R credited by K']],
  ['a note is changed that was billed in part', ['N 10', 'B 4 N'], { does: 'deliver', way: 'changes' }, 'N', ['part of N billed by B']],
])('%s (%s): who concludes it reads what was done with these goods', (_, made, document, of, told) => {
  // What the row gives wins over these defaults, so `{ does: 'deliver' }` still goes on. Where a
  // row names two keys, only the claims for `of` are compared.
  const done = goodsDone(chain(...made), { acKeys: [of], does: 'bill', way: 'goesOn', ...document }).get(of);
  // Order counts, both of the claims and of the keys after 'by'. An empty list stands for nothing
  // told; a key without an answer would give undefined and fail.
  expect(done?.map(({ acKey, what, isWhole, by }) => `${isWhole ? '' : 'part of '}${acKey} ${what} by ${by.join(', ')}`)).toEqual(told);
});

// Only the end of the search is tested, not what it tells: recursion that followed these links
// round and round would overflow the stack and throw.
test('documents can lead back to one another where the server doesn’t tell when each was made', () => {
  const acKeys = ['B', 'B2', 'B3', 'B4', 'B5', 'B6'];
  // All six lines share this list, so each is linked to the five others and to itself.
  const links = acKeys.map((acKey) => lineId({ acKey, anNo: 1 }));
  // B and B5 have the same time, B2 and B6 have none, so time can't put all of them in order.
  const times = ['3', '', '1', '2', '3', ''];
  const documents = new Map(acKeys.map((acKey, index) => [acKey, { acKey, at: times[index] ?? '', does: 'bill' as const, isWhole: true }]));
  // The third and the sixth line are negative, so lines of both signs are linked to one another.
  const lines = new Map<LineId, GoodsLine>(
    acKeys.map((acKey, index) => [lineId({ acKey, anNo: 1 }), { acKey, anNo: 1, quantity: index % 3 === 2 ? -10 : 10, links }]),
  );
  expect(() => goodsDone(goodsIn({ documents, lines }), { acKeys, does: 'bill', way: 'repeats' })).not.toThrow();
});
