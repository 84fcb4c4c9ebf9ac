import { useStore } from 'zustand';
import { type BerthDraft, type BerthLine, berthDraftForm } from '../documents/drafts/berthDraft.ts';
import { type Change, type OpenDraft, openDraft } from '../documents/drafts/keeper.ts';
import { writeDraft } from '../documents/drafts/storedDraft.ts';
import type { QueuePlace } from '../offline/queuedRows.ts';
import type { DocumentType } from '../session/user.ts';
import { firstRebate } from './enteredLine.ts';

/** The berth invoice that a page shows, for as long as it is open. */
export interface OpenInvoice extends OpenDraft<BerthDraft> {
  readonly type: DocumentType;
  readonly place: QueuePlace;
}

export function openInvoice({ type, draft }: { type: DocumentType; draft?: BerthDraft }): OpenInvoice {
  const uid = draft?.uid ?? crypto.randomUUID();
  const place: QueuePlace = { context: 'qoj_invoices', key: uid, userDocId: type.id };
  const start: BerthDraft = { dateTime: new Date().toISOString(), items: [], ...draft, uid, docId: type.id };
  const write = (state: BerthDraft) => writeDraft(berthDraftForm, state);
  const kept = openDraft({ place, start, isStored: !!draft, write });
  return {
    type,
    place,
    ...kept,
    change: (change) => kept.change(followed(change, type)),
    fillIn: (change) => kept.fillIn(followed(change, type)),
  };
}

/** Whoever the customer comes from, a clerk or a boat, the lines follow: a first rebate that the last one has brought becomes the new one's. */
const followed =
  (change: Change<BerthDraft>, type: DocumentType): Change<BerthDraft> =>
  (before) => {
    const changes = typeof change === 'function' ? change(before) : change;
    if (!changes?.customer) return changes;
    const rebate1 = firstRebate(changes.customer, type);
    const follows = ({ entered }: BerthLine) => entered?.rebate1 === (before.customer?.anRebate ?? 0);
    const items = (changes.items ?? before.items)?.map((line) =>
      line.entered && follows(line) ? { ...line, entered: { ...line.entered, rebate1 } } : line,
    );
    return { ...changes, items };
  };

/** A part of the invoice, drawn again when it changes. */
export const useInvoice = <Part>({ store }: OpenInvoice, select: (draft: BerthDraft) => Part): Part => useStore(store, select);

/** A new line gets the number after the highest one; any other takes its own place. */
export function withBerthLine(lines: readonly BerthLine[], line: BerthLine): BerthLine[] {
  if (line.number) return lines.map((known) => (known.number === line.number ? line : known));
  return [...lines, { ...line, number: Math.max(0, ...lines.map(({ number }) => number)) + 1 }];
}

export const withoutBerthLine = (lines: readonly BerthLine[], { number }: BerthLine) => lines.filter((line) => line.number !== number);

/** The lines whose price is from another place's list: the location was changed after they were entered. */
export const pricedElsewhere = ({ items = [], location }: Pick<BerthDraft, 'items' | 'location'>) =>
  items.filter(({ service }) => service?.acdept?.trim() !== location?.acSubject?.trim());
