import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { secondDisplay } from '../../device/screen/secondDisplay.ts';
import { type LookUps, lookUps } from '../../scanning/lookUps.ts';
import { forgoScans } from '../../scanning/scans.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { moveToBin } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import type { Company } from '../arbitraryFields/fields.ts';
import type { Draft } from '../drafts/draft.ts';
import { type DraftKeeper, type DraftPlace, draftKeeper } from '../drafts/keeper.ts';
import { packedDraft } from '../drafts/packedDraft.ts';
import { followers } from './afterEachChange.ts';
import type { DocumentLineInput } from './lines/linePage.ts';
import type { LineView } from './lineView.ts';
import type { GatheredLabels } from './scanning/labels.ts';

/**
 * What changes a draft. A plain value is a patch. Whatever took time (a dialog, a look-up, a script) brings a function: it gets the newest
 * draft.
 */
type Change = Partial<Draft> | ((draft: Draft) => Draft | undefined);

/** What the editor shows of the document; nothing of it is stored. */
interface EditorView {
  lines: LineView;
  tab: 'header' | 'lines' | 'attachments';
  /** Where articles and lines stand side by side and only one of them has room. */
  pane?: 'articles' | 'lines';
  /** The number of the line that was entered last: it stands out as a large card. */
  focused?: number;
  /** GS1 labels of an article that don't tell all of it yet. */
  labels?: GatheredLabels;
  /** Ends when the lines have the prices of whoever is to pay, or when these can't be had. */
  payerPrices?: Promise<void>;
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
export interface OpenDocument {
  readonly type: DocumentType;
  readonly pair?: DocumentTypePair;
  readonly company: Company;
  /** Whose record says whether pallets need a logistic label, for as long as the document is for the customer with whom it was begun. */
  consignee(): object | undefined;
  readonly place: DraftPlace & { context: 'generic_documents' };
  /** The newest draft. Screens call `useDraft`. */
  now(): Draft;
  readonly drafts: StoreApi<Draft>;
  readonly view: StoreApi<EditorView>;
  /** What was scanned and isn't in the draft yet. */
  readonly lookUps: LookUps;

  /** What the user enters. After closing, nothing gets in. */
  change(change: Change): void;
  /** What the app fills in by itself; leaving doesn't ask to keep it. */
  fillIn(change: Change): void;
  /** What its conclusion notes in it. All other changes wait until that has ended: the document stays as the customer has paid it. */
  note(values: Partial<Draft>): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
  /** Nothing is written or changed any more. The draft stays where it is. */
  close(): Promise<void>;
  /** Closes it, and its draft goes into the bin. */
  discard(): Promise<void>;
}

interface Opening extends Pick<OpenDocument, 'type' | 'pair' | 'company'> {
  draft: Draft;
  /** The partner with whom the document begins, as far as pallets go. */
  consignee?: object;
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
  const drafts = createStore(() => draft);
  return {
    ...settings,
    drafts,
    view: startView(settings.type),
    now: drafts.getState,
    consignee: () => undefined,
    change: (change) => drafts.setState((draft) => (typeof change === 'function' ? (change(draft) ?? draft) : change)),
  };
}

export function openDocument({ draft, isStored, consignee, ...settings }: Opening): OpenDocument {
  const { type } = settings;
  const { db } = localData();
  const place: OpenDocument['place'] = { context: 'generic_documents', key: draft.uid ?? '', userDocId: draft.docId };
  const keeper: DraftKeeper = draftKeeper(place, { isStored });
  const drafts = createStore(() => draft);
  const view = startView(type);

  let isOpen = true;

  /** A document that holds nothing but what the app has filled in leaves no trace, not even when the app is killed. */
  function keep() {
    const { isDirty, items } = drafts.getState();
    if (isDirty || items.length) keeper.keep(() => packedDraft(drafts.getState()));
  }

  function apply(change: Change, mark: Partial<Draft>) {
    if (!isOpen) return;
    const before = drafts.getState();
    const changed = typeof change === 'function' ? change(before) : { ...before, ...change };
    if (!changed || changed === before) return;
    drafts.setState({ ...changed, ...mark }, true);
    keep();
    for (const follow of followers) follow(document, before);
  }

  const waiting: (() => void)[] = [];
  const unlessConcluding = (run: () => void) => (view.getState().isConcluding ? waiting.push(run) : run());
  view.subscribe(({ isConcluding }) => {
    if (!isConcluding) for (const run of waiting.splice(0)) run();
  });

  async function close() {
    isOpen = false;
    forgoScans(document.lookUps.drop());
    secondDisplay.show('standby');
    await keeper.stop();
  }

  const document: OpenDocument = {
    ...settings,
    place,
    drafts,
    view,
    lookUps: lookUps(),
    now: drafts.getState,
    consignee() {
      const isSame = drafts.getState().customer?.acSubject === draft.customer?.acSubject;
      return isSame ? consignee : undefined;
    },
    change: (change) => unlessConcluding(() => apply(change, { isDirty: true })),
    fillIn: (change) => unlessConcluding(() => apply(change, {})),
    note: (values) => apply(values, { isDirty: true }),
    keep: () => keeper.finish(),
    close,
    async discard() {
      await close();
      await moveToBin(db, place);
    },
  };
  if (!isStored) keep();
  for (const follow of followers) follow(document, undefined);
  return document;
}

/** A part of the draft, drawn again when it changes. */
export const useDraft = <Part>(document: OpenDocument, select: (draft: Draft) => Part): Part => useStore(document.drafts, select);
export const useView = <Part>(document: OpenDocument, select: (view: EditorView) => Part): Part => useStore(document.view, select);
