import { expect, test, vi } from 'vitest';
import { providePages, startWith } from '../../ui/navigation.tsx';
import { typeWith } from '../arbitraryFields/testing.ts';
import { article } from '../drafts/testing.ts';
import { takeArticle } from './actions.ts';
import { looseDocument, type OpenDocument } from './openDocument.ts';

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
