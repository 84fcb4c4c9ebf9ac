import { beforeAll, expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { setLanguage } from '../../text/texts.ts';
import type { Draft } from '../drafts/draft.ts';
import type { EnteredLine } from '../drafts/draftLine.ts';
import { article, customer, draftLine } from '../drafts/testing.ts';
import { changesSince } from './sourceChanges.ts';
import { contentOf, type SourceTerms } from './sourceContent.ts';

beforeAll(async () => {
  globalThis.document = { documentElement: {} } as Document;
  await setLanguage('hr');
});

const [first, second] = ['2601000000001', '2601000000002'] as const;
const screws = { acIdent: 'VIJAK-8', acName: 'Vijak', acUm: 'KOM', acNote: null, anRebate1: 0, anRebate2: 0, anRebate3: 0, anPackQty: 0 };
type Line = Partial<SourceTerms['lines'][number]>;

const order = (acKey: string, line: Line, header = {}): SourceTerms => ({
  kind: 'Order',
  header: { acKey, acReceiver: 'K1', ...header } as SourceTerms['header'],
  lines: [{ ...screws, acKey, anNo: 1, anQty: 2, anPrice: 10, ...line }],
});

const taken = (quantity: number, terms: Partial<EnteredLine> = {}, ...acKeys: string[]) =>
  draftLine(article(), {
    quantity,
    price: 10,
    originPantheonDetails: (acKeys.length ? acKeys : [first]).map((acKey) => ({ acKey, anNo: 1 })),
    ...terms,
  });

interface Case {
  before?: Line;
  now?: Line;
  header?: object;
  own: Partial<Draft>;
  type?: Partial<DocumentType>;
}

test.each<[string, Case, told: string[]]>([
  ['more is ordered', { now: { anQty: 5 }, own: { items: [taken(2)] } }, ['Vijak: 2 → 5 KOM']],
  ['nobody wants it any more', { now: { anQty: 0 }, own: { items: [taken(2)] } }, ['Vijak: 2 → 0 KOM']],
  ['the user has entered that too', { now: { anQty: 5 }, own: { items: [taken(5)] } }, []],
  ['the user has scanned the rest', { now: { anQty: 5 }, own: { items: [taken(2), draftLine(article(), { quantity: 3 }, 2)] } }, []],
  ['a cancellation takes it all back', { now: { anQty: 5 }, own: { items: [taken(-5)], negateValues: true } }, []],
  [
    'the other order has more, and this one’s change is missing',
    { now: { anQty: 5 }, own: { items: [taken(2), taken(3, {}, second)] } },
    ['Vijak: 2 → 5 KOM'],
  ],
  ['both stand in one line, which lacks it', { now: { anQty: 5 }, own: { items: [taken(5, {}, first, second)] } }, ['Vijak: 2 → 5 KOM']],
  ['both stand in one line, which has it', { now: { anQty: 5 }, own: { items: [taken(8, {}, first, second)] } }, []],
  [
    'some was delivered before, and the user takes all that is left',
    { now: { anQty: 5, anQtyDispDoc: 1 }, own: { items: [taken(4)] }, type: { copyOnlyLeftOverQuantity: true } },
    [],
  ],
  [
    'the user has entered the quantity, but not the price',
    { now: { anQty: 5, anPrice: 12 }, own: { items: [taken(5)] } },
    ['Vijak: Cijena 10,00 → 12,00'],
  ],
  ['it comes in other packages', { now: { anPackQty: 1 }, own: { items: [taken(2)] } }, ['Vijak']],
  ['in those that the user has entered', { now: { anPackQty: 1 }, own: { items: [taken(2, { packQuantity: 1 })] } }, []],
  ['a line has a note', { now: { acNote: 'crni' }, own: { items: [taken(2)] } }, ['Vijak: Napomena: – → crni']],
  [
    'another customer wants it, today',
    {
      header: { acReceiver: 'K2', acConsignee: 'K2', acNote: 'danas' },
      own: { items: [taken(2)], customer: customer({ acSubject: 'K1' }) },
    },
    ['Primatelj: K1 → K2', 'Napomena: – → danas'],
  ],
  [
    'the user knows that too',
    { header: { acReceiver: 'K2', acNote: 'danas' }, own: { items: [taken(2)], customer: customer({ acSubject: 'K2' }), note: 'danas' } },
    [],
  ],
  [
    'of several sources, only the last one’s note counts',
    { header: { acNote: 'danas' }, own: { items: [taken(2)], fromDocAcKey: second } },
    [],
  ],
])('since a document was begun, its order has changed: %s', (_, { now = {}, header, own, type }, told) => {
  const found = [order(first, now, header), order(second, { anQty: 3 })] as const;
  const draft = { items: [], fromDocAcKey: first, ...own };
  const changes = changesSince(contentOf(order(first, {}), draft), contentOf(found[0], draft), {
    draft,
    type: { ...type } as DocumentType,
    found,
  });
  expect(changes).toEqual(told);
});
