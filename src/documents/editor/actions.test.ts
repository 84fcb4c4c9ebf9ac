import { expect, test, vi } from 'vitest';
import { parseBarcode } from '../../scanning/codes/barcode.ts';
import type { SerialTexts } from '../../serialNumbers/serialFields.ts';
import { open, providePages, startWith } from '../../ui/navigation.tsx';
import { typeWith } from '../arbitraryFields/testing.ts';
import { emptyLine } from '../drafts/draftLine.ts';
import { article, draftLine, picked, withSerials } from '../drafts/testing.ts';
import { carryOut, pickArticleForLine, takeArticle } from './actions.ts';
import { documentCards } from './lineView.ts';
import { looseDocument, type OpenDocument } from './openDocument.ts';

vi.mock('../../ui/navigation.tsx', async (original) => {
  const actual = await original<{ open: typeof open }>();
  return { ...actual, open: vi.fn(actual.open) };
});

test('no line opens for a user who has gone back after tapping on its article', async () => {
  const opened = vi.fn(async () => ({ default: () => null }));
  providePages(opened as never);
  const draft = { warehouse: { acSubject: 'SKL', acName2: null }, items: [] };
  const document = looseDocument({ type: typeWith(), company: undefined, draft: draft as never }) as OpenDocument;
  const isTaken = takeArticle(document, article(), undefined);
  void startWith('login');
  await isTaken;
  expect(opened.mock.calls).toEqual([['login']]);
});

test('what is entered is in sight, also while the lines of another article are shown', async () => {
  const type = { ...typeWith(), showArticlesGroupedByCodeButSeparate: true };
  const nut = draftLine(article({ acIdent: 'MATICA' }));
  const document = looseDocument({ type, company: undefined, draft: { items: [nut] } }) as OpenDocument;
  document.view.setState({ lines: { isGrouped: false, codeFilter: 'MATICA' } });
  await carryOut({ do: 'enter', line: { article: article(), entered: emptyLine() } }, document);
  const { lines, focused } = document.view.getState();
  expect(documentCards(document.now(), type, lines).map(([{ number }]) => number)).toEqual([1, focused]);
});

test('an article that is scanned where others pick it keeps the batch on its label', async () => {
  const type = { ...typeWith(), functionality: 'DELIVERY_NOTES', adminSerialNumbersAreNotAutomated: true } as const;
  const draft = { warehouse: { acSubject: 'SKL', acName2: null }, items: [] };
  const label = parseBarcode({ text: '010385000123456010L1', symbology: 'EAN128' });
  vi.mocked(open).mockResolvedValueOnce({ article: article({ acSerialNo: 'K' }), label } as never);
  vi.mocked(open).mockResolvedValueOnce(undefined);
  await pickArticleForLine(looseDocument({ type, company: undefined, draft }) as OpenDocument);
  expect(open).toHaveBeenLastCalledWith('documentLine', expect.objectContaining({ serialTexts: { serialNumber: 'L1' } }));
});

test.each<[string, SerialTexts | undefined, string, number[], string[]?]>([
  ['names an ordered one if its label was scanned', { serialNumber: 'A1' }, '', [2]],
  ['names an ordered one also if more than these were scanned there', { serialNumber: 'A1' }, '', [3], ['A1', 'A2', 'A3']],
  ['is one more if its article was tapped', undefined, '', [2, 1]],
  ['is one more if a note was typed for it', { serialNumber: 'A1' }, 'oštećena', [2, 1]],
])('a device whose line was opened first %s', async (_, serialTexts, note, quantities, numbers = ['A1']) => {
  const type = { ...typeWith(), functionality: 'DELIVERY_NOTES' } as const;
  const drill = article({ acSerialNo: 'S' });
  const ordered = draftLine(drill, { quantity: 2, originPantheonDetails: [{ acKey: '2601000000001', anNo: 1 }] });
  const document = looseDocument({
    type,
    company: undefined,
    draft: { items: [ordered], sources: [{ kind: 'Order' }] as never },
  }) as OpenDocument;
  const { number, ...line } = withSerials(draftLine(drill, { quantity: numbers.length }), ...numbers.map((number) => picked(number)));
  vi.mocked(open).mockResolvedValueOnce({ line: { ...line, entered: { ...line.entered, note } }, next: 'close' } as never);
  await carryOut({ do: 'openLine', line, serialTexts }, document);
  expect(document.now().items.map(({ entered }) => entered.quantity)).toEqual(quantities);
});
