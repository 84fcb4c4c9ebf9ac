import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type LookUps, lookUps } from '../../scanning/lookUps.ts';
import { forgoScans } from '../../scanning/scans.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import type { Company } from '../arbitraryFields/fields.ts';
import type { Draft } from '../drafts/draft.ts';
import { type DraftPlace, type OpenDraft, openDraft } from '../drafts/keeper.ts';
import { packedDraft } from '../drafts/packedDraft.ts';
import { followers } from './afterEachChange.ts';
import type { DocumentLineInput } from './lines/linePage.ts';
import type { PriceEntry } from './lines/priceEntry.ts';
import type { LineView } from './lineView.ts';
import type { GatheredLabels } from './scanning/labels.ts';

/** The state of the editor's screens; nothing of it is stored. */
interface EditorView {
  lines: LineView;
  tab: 'header' | 'lines' | 'attachments';
  /** The one that a narrow screen shows, where a wider one has articles and lines side by side. */
  pane?: 'articles' | 'lines';
  /** The number of the line that was entered last: it stands out as a large card. */
  focused?: number;
  /** The price of what was scanned last, in a price change. */
  priceEntry?: StoreApi<PriceEntry>;
  /** GS1 labels of an article that don't tell all of it yet. */
  labels?: GatheredLabels;
  /** Ends when the lines have the payer's prices, or when these can't be had. */
  payerPrices?: Promise<void>;
  /** A pallet is being begun. Answers whether it was. */
  palletStart?: Promise<boolean>;
  /** Typing a quantity fills in the packages, and the other way round. */
  syncPackages: boolean;
  /** Somebody has tried to conclude it: what is still to be chosen stands out. */
  wasTried: boolean;
  /** It is being concluded: nothing else may happen to it. */
  isConcluding: boolean;
  /** Articles that other stocktakings have counted already. */
  countedElsewhere: ReadonlySet<string>;
}

/** The document that is being entered, for as long as its editor is open. Its draft changes in one way only. */
export interface OpenDocument extends OpenDraft<Draft> {
  readonly type: DocumentType;
  readonly pair?: DocumentTypePair;
  readonly company: Company;
  readonly place: DraftPlace & { context: 'generic_documents' };
  readonly view: StoreApi<EditorView>;
  /** Scanned codes that aren't in the draft yet. */
  readonly lookUps: LookUps;
  /** Takes the notes of its conclusion. All other changes wait until that has ended: the document stays as the customer has paid it. */
  note(values: Partial<Draft>): void;
}

interface Opening extends Pick<OpenDocument, 'type' | 'pair' | 'company'> {
  draft: Draft;
  /** It was stored before. */
  isStored: boolean;
}

const startView = (type: DocumentType) =>
  createStore<EditorView>(() => ({
    tab: type.useVerySmallMobileInterface ? 'lines' : 'header',
    lines: { isGrouped: true },
    syncPackages: type.syncPackagingWhenAddingNewItem,
    wasTried: false,
    isConcluding: false,
    countedElsewhere: new Set(),
  }));

/** A document that is never stored, for a line that is entered on its own. */
export function looseDocument({
  draft,
  ...settings
}: Pick<OpenDocument, 'type' | 'company'> & { draft: Draft }): DocumentLineInput['document'] {
  const store = createStore(() => draft);
  return {
    ...settings,
    store,
    view: startView(settings.type),
    now: store.getState,
    change: (change) => store.setState((draft) => (typeof change === 'function' ? (change(draft) ?? draft) : change)),
  };
}

export function openDocument({ draft, isStored, ...settings }: Opening): OpenDocument {
  const { type } = settings;
  const place: OpenDocument['place'] = { context: 'generic_documents', key: draft.uid ?? '', userDocId: draft.docId };
  const isOwn = !!draft.isDirty || draft.items.length > 0;
  const kept = openDraft({ place, start: draft, isStored, isOwn, ownMark: { isDirty: true }, write: packedDraft });
  const view = startView(type);

  function followed(change: () => void) {
    const before = kept.now();
    change();
    if (kept.now() !== before) for (const follow of followers) follow(document, before);
  }

  const waiting: (() => void)[] = [];
  const unlessConcluding = (change: () => void) =>
    view.getState().isConcluding ? void waiting.push(() => followed(change)) : followed(change);
  view.subscribe(({ isConcluding }) => {
    if (!isConcluding) for (const run of waiting.splice(0)) run();
  });

  function leave(end: Promise<void>) {
    forgoScans(document.lookUps.drop());
    return end;
  }

  const document: OpenDocument = {
    ...settings,
    ...kept,
    place,
    view,
    lookUps: lookUps(),
    change: (change) => unlessConcluding(() => kept.change(change)),
    fillIn: (change) => unlessConcluding(() => kept.fillIn(change)),
    markAsOwn: () => unlessConcluding(kept.markAsOwn),
    note: (values) => followed(() => kept.change(values)),
    close: () => leave(kept.close()),
    discard: () => leave(kept.discard()),
  };
  for (const follow of followers) follow(document, undefined);
  return document;
}

/** A part of the draft, drawn again when it changes. */
export const useDraft = <Part>({ store }: OpenDocument, select: (draft: Draft) => Part): Part => useStore(store, select);
export const useView = <Part>({ view }: OpenDocument, select: (view: EditorView) => Part): Part => useStore(view, select);
