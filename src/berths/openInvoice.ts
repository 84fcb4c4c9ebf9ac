import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type BerthDraft, type BerthLine, berthDraftForm } from '../documents/drafts/berthDraft.ts';
import { draftKeeper } from '../documents/drafts/keeper.ts';
import { writeDraft } from '../documents/drafts/storedDraft.ts';
import type { QueuePlace } from '../offline/queuedRows.ts';
import type { DocumentType } from '../session/user.ts';

/** The berth invoice that a page shows, for as long as it is open. The device keeps it from the first change on. */
export interface OpenInvoice {
  readonly type: DocumentType;
  readonly place: QueuePlace;
  /** As it is now. Screens call `useInvoice`. */
  now(): BerthDraft;
  readonly store: StoreApi<BerthDraft>;
  change(values: Partial<BerthDraft>): void;
  /** Fills in what is still missing. One that holds nothing else isn't worth keeping. */
  preset(values: Partial<BerthDraft>): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
  close(): Promise<void>;
}

export function openInvoice({ type, draft }: { type: DocumentType; draft?: BerthDraft }): OpenInvoice {
  const uid = draft?.uid ?? crypto.randomUUID();
  const place: QueuePlace = { context: 'qoj_invoices', key: uid, userDocId: type.id };
  const keeper = draftKeeper(place, { isStored: !!draft });
  const store = createStore<BerthDraft>(() => ({ dateTime: new Date().toISOString(), items: [], ...draft, uid, docId: type.id }));
  const write = () => keeper.keep(() => writeDraft(berthDraftForm, store.getState()));
  return {
    type,
    place,
    store,
    now: store.getState,
    change(values) {
      store.setState(values);
      write();
    },
    preset(values) {
      const missing = Object.entries(values).filter(([name]) => store.getState()[name as keyof BerthDraft] === undefined);
      store.setState(Object.fromEntries(missing));
    },
    async keep() {
      write();
      await keeper.finish();
    },
    async close() {
      await keeper.finish();
      await keeper.stop();
    },
  };
}

/** A part of the invoice, drawn again when it changes. */
export const useInvoice = <Part>({ store }: OpenInvoice, select: (draft: BerthDraft) => Part): Part => useStore(store, select);

/** A new line gets the number after the highest one; any other takes its own place. */
export function withBerthLine(lines: readonly BerthLine[], line: BerthLine): BerthLine[] {
  if (line.number) return lines.map((known) => (known.number === line.number ? line : known));
  return [...lines, { ...line, number: Math.max(0, ...lines.map(({ number }) => number)) + 1 }];
}

export const withoutBerthLine = (lines: readonly BerthLine[], { number }: BerthLine) => lines.filter((line) => line.number !== number);
