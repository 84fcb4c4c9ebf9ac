import { beforeEach, expect, test, vi } from 'vitest';
import { article, draftLine } from '../drafts/testing.ts';
import { documentPasses, linePasses } from './checks.ts';
import { typeWith } from './testing.ts';

const shown: string[] = [];
let answer: boolean | undefined;
vi.mock('../../ui/dialogs/messages.tsx', () => ({
  showError: async (text: string) => void shown.push(text),
  confirm: async (text: string) => {
    shown.push(text);
    return answer;
  },
}));
vi.mock('../../text/texts.ts', () => ({ byKey: (...parts: string[]) => parts.join(' ') }));

beforeEach(() => {
  shown.length = 0;
});

const line = draftLine(article(), { quantity: 1200 });
const draft = { note: 'hitno', items: [line] };
const question = 'item_has_warnings_continue_anyway_{x}';
type Check = Parameters<typeof typeWith>[0];
const warning = (jSValue: string): Check => ['ON_ADD_NEW_DOCUMENT_ITEM_SHOW_WARNING', { jSValue }];
const error = (jSValue: string): Check => ['ON_ADD_NEW_DOCUMENT_ITEM_SHOW_ERROR', { jSValue, name: 'Količina' }];
const much = "ctx.item[2].quantity > 1000 ? 'Puno' : ''";
const urgent = "ctx.document.note == 'hitno' ? 'Hitno je' : ''";

test.each([
  ['passes when nothing speaks against it', [warning("''"), error('undefined')], undefined, true, []],
  ['asks once for all warnings', [warning(much), warning("' '"), warning(urgent)], true, true, [`${question} Puno\nHitno je`]],
  ['stays open when the user says no', [warning(much), error(urgent)], false, false, [`${question} Puno`]],
  ['stays open when the question is closed', [warning(much)], undefined, false, [`${question} Puno`]],
  ['is refused by an error after the warnings', [error(urgent), warning(much)], true, false, [`${question} Puno`, 'Hitno je']],
  [
    'is refused, naming the field, when a check fails',
    [error('ctx.item[5].price')],
    undefined,
    false,
    [expect.stringMatching(/^check_x_failed_y Količina TypeError/)],
  ],
])('a line %s', async (_, checks, given, passes, texts) => {
  answer = given;
  expect(await linePasses(draft, line, typeWith(...checks), undefined)).toBe(passes);
  expect(shown).toEqual(texts);
});

test('more of an article counts with what the document has of it', async () => {
  const type = { ...typeWith(error(much)), appendToItemIfExists: true };
  const half = { ...line, entered: { ...line.entered, quantity: 600 } };
  expect(await linePasses({ items: [] }, { ...half, number: undefined }, type, undefined)).toBe(true);
  expect(await linePasses({ items: [half] }, { ...half, number: undefined }, type, undefined)).toBe(false);
  expect(await linePasses({ items: [half] }, half, type, undefined)).toBe(true);
});

test('a document is checked as it is stored', async () => {
  const type = typeWith(['ON_SUBMIT_DOCUMENT_SHOW_ERROR', { jSValue: "ctx.items[0][2].quantity + ' kom, ' + ctx.note" }]);
  expect(await documentPasses(draft, type, undefined)).toBe(false);
  expect(shown).toEqual(['1200 kom, hitno']);
});
