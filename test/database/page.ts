// The app's local database on a page without the app, for tests and measurements of the real thing.
import { CompiledQuery } from 'kysely';
import { articlePage, articleWithCode } from '../../src/codebooks/articles.ts';
import { customerPage } from '../../src/codebooks/customers.ts';
import { productionServer } from '../../src/server/environment.ts';
import { countEntries, getText, listEntries, putText, selectEntries } from '../../src/storage/drafts/keyValues.ts';
import { countUnsavedDocuments } from '../../src/storage/drafts/waitingDocuments.ts';
import { type LocalData, openLocalData } from '../../src/storage/localData.ts';
import { upsert } from '../../src/storage/upsert.ts';

const onPage = {
  openLocalData: (userId: string) => openLocalData(userId, productionServer),
  putText,
  getText,
  upsert,
  articlePage,
  articleWithCode,
  customerPage,
  /** The texts of all drafts, by their keys. */
  async drafts({ db }: LocalData): Promise<Record<string, string>> {
    const entries = await selectEntries(db, { context: 'generic_documents' }).execute();
    return Object.fromEntries(entries.map(({ key, text }) => [key, text]));
  },
  /** Follows them as the home page and a list do. */
  watchDrafts({ db, live }: LocalData) {
    const drafts = { context: 'generic_documents', inBin: false } as const;
    for (const query of [countUnsavedDocuments(db), countEntries(db, drafts), listEntries(db, drafts)])
      live<unknown>(query, () => {}, console.error);
  },
  /** In milliseconds, the time that the middle one of many takes. */
  async middleOf(times: number, work: (number: number) => Promise<unknown>): Promise<number> {
    const all = [];
    for (let number = 0; number < times; number++) all.push(await onPage.timeOf(() => work(number)));
    return all.sort((one, other) => one - other)[Math.floor(times / 2)] ?? 0;
  },
  async timeOf(work: () => Promise<unknown>): Promise<number> {
    const start = performance.now();
    await work();
    return performance.now() - start;
  },
  /** Plain SQL, for what the app itself never does. */
  run: ({ db }: LocalData, sql: string) => db.executeQuery<Record<string, unknown>>(CompiledQuery.raw(sql)).then(({ rows }) => rows),
};

declare global {
  var database: typeof onPage;
}
globalThis.database = onPage;
