import { sql } from 'kysely';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { openInvoice } from '../../berths/openInvoice.ts';
import type { DocumentType } from '../../session/user.ts';
import { getText, moveToBin } from '../../storage/drafts/keyValues.ts';
import { type LocalData, localData } from '../../storage/localData.ts';
import { openTestData } from '../../storage/testing.ts';
import { openWorkOrder } from '../../workorders/editor/openWorkOrder.ts';
import { openDocument } from '../editor/openDocument.ts';
import type { Draft } from './draft.ts';
import { draftKeeper, unwrittenText } from './keeper.ts';
import { packedDraft } from './packedDraft.ts';
import { draftForm, readDraft, writeDraft } from './storedDraft.ts';
import { article, draftLine } from './testing.ts';

const place = { context: 'generic_documents', key: 'draft', userDocId: 7 } as const;
let db: LocalData['db'];

beforeEach(async () => {
  db = (await openTestData()).db;
});

test('of many changes the newest is written, once', async () => {
  const keeper = draftKeeper(place, { isStored: false });
  const older = vi.fn(() => 'older');
  keeper.keep(older);
  keeper.keep(() => 'newest');
  await keeper.finish();
  expect([older.mock.calls.length, await getText(db, place)]).toEqual([0, 'newest']);
});

const texts: Record<string, string> = {
  concluded: '{"isUnsavedButFinalized":true}',
  'sent as an e-invoice': '{"triedSubmittingGeneric":{"expectedEInvoiceRoute":"F2"}}',
};

test.each([
  ['discarded', () => moveToBin(db, place)],
  ['concluded', async () => {}],
  ['sent as an e-invoice', async () => {}],
])('a late write changes nothing of what was %s', async (what, happen) => {
  const [editor, late] = [draftKeeper(place, { isStored: false }), draftKeeper(place, { isStored: true })];
  const text = texts[what] ?? '{}';
  editor.keep(() => text);
  await editor.finish();
  await happen();
  late.keep(() => 'late');
  await late.finish();
  expect(await getText(db, place)).toBe(text);
});

test('a write that failed is tried again with the newest state, and the user is told', async () => {
  const keeper = draftKeeper(place, { isStored: false });
  keeper.keep(() => {
    throw new Error('too long');
  });
  await expect(keeper.finish()).rejects.toThrow('too long');
  keeper.keep(() => 'newest');
  await keeper.finish();
  expect(await getText(localData().db, place)).toBe('newest');
});

test('a draft that a full device refused is reopened with its newest state, and the closed page never overwrites what is entered then', async () => {
  vi.useFakeTimers();
  const holdPages = (count: number) => sql`pragma max_page_count = ${sql.raw(String(count))}`.execute(db);
  const closed = draftKeeper(place, { isStored: false });
  closed.keep(() => 'older');
  await closed.finish();
  await holdPages(1);
  const newest = 'newest '.repeat(100_000);
  closed.keep(() => newest);
  await closed.close();
  expect([await getText(db, place), unwrittenText(place) === newest]).toEqual(['older', true]);

  const reopened = draftKeeper(place, { isStored: true });
  reopened.keep(() => 'entered then');
  await reopened.finish();
  await holdPages(10_000);
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect([await getText(db, place), unwrittenText(place)]).toEqual(['entered then', undefined]);
});

test('a draft reads as it was written', () => {
  const draft: Draft = {
    uid: 'a',
    note: '"items":[] $& hitno',
    items: [draftLine(article({ acName: 'Vijak' }), { quantity: 2 })],
    shadowItems: [draftLine(article(), {}, -1)],
  };
  expect(readDraft(draftForm, { text: new TextDecoder().decode(packedDraft(draft).bytes), isDeletable: 1 })).toEqual(
    readDraft(draftForm, { text: writeDraft(draftForm, draft), isDeletable: 1 }),
  );
});

const type = { id: 7, functionality: 'INVOICES', arbitraryFields: [] as DocumentType['arbitraryFields'] } as DocumentType;

/** Each kind has a note, which the user types here, and the number of another document, which the app fills in. */
const kinds = {
  document() {
    const document = openDocument({ type, company: undefined, draft: { uid: 'a', docId: 7, items: [] }, isStored: false });
    return { ...document, enter: (note: string) => document.change({ note }), preset: () => document.fillIn({ acDoc1: 'P-1' }) };
  },
  'work order'() {
    const workOrder = openWorkOrder({ type });
    return {
      ...workOrder,
      enter: (note: string) => workOrder.change(({ edited }) => ({ edited: { ...edited, note } })),
      preset: () => workOrder.fillIn(({ edited }) => ({ edited: { ...edited, acDoc1: 'P-1' } })),
    };
  },
  'port invoice'() {
    const invoice = openInvoice({ type });
    return { ...invoice, enter: (note: string) => invoice.change({ note }), preset: () => invoice.fillIn({ acDoc1: 'P-1' }) };
  },
};

describe.each(Object.entries(kinds))('a %s that is being entered', (_, open) => {
  const kept = async ({ place }: ReturnType<typeof open>) => {
    const text = await getText(db, { ...place, inBin: false });
    return text && JSON.parse(text);
  };

  test('has on the disk what was typed right before closing, and takes nothing after it', async () => {
    const opened = open();
    opened.enter('Hitno');
    const closed = opened.close();
    opened.enter('Nije hitno');
    await closed;
    expect(await kept(opened)).toMatchObject({ note: 'Hitno' });
  });

  test('leaves no trace while it holds only what the app has filled in, unless the user wants to have it', async () => {
    const opened = open();
    opened.preset();
    await opened.keep();
    expect(await kept(opened)).toBeUndefined();
    opened.markAsOwn();
    await opened.keep();
    expect(await kept(opened)).toMatchObject({ acDoc1: 'P-1' });
  });

  test.each(['discard', 'forget'] as const)("doesn't come back after its end: %s", async (end) => {
    const opened = open();
    opened.enter('Hitno');
    await opened.keep();
    opened.enter('Vrlo hitno');
    await opened[end]();
    opened.enter('Nije hitno');
    await opened.close();
    expect(await kept(opened)).toBeUndefined();
  });
});
