import { createStore, type StoreApi } from 'zustand/vanilla';
import { reportError } from '../../reports/reports.ts';
import { type DocumentContext, deleteForGood, moveToBin, putBytes, rewriteBytes } from '../../storage/drafts/keyValues.ts';
import { type LocalData, localData } from '../../storage/localData.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import type { Writer } from '../../storage/writers.ts';
import { byKey } from '../../text/texts.ts';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { type PackedDraft, packedText } from './packedDraft.ts';

export interface DraftPlace {
  context: DocumentContext;
  key: string;
  userDocId?: number;
}

/**
 * New values. After something that took time (a dialog, a look-up, a script) a function finds them: it gets the newest state, and may answer
 * that there is nothing to change.
 */
export type Change<State> = Partial<State> | ((newest: State) => Partial<State> | undefined);

/** A document, work order or invoice that is being entered, for as long as its page is open. The device keeps it as it changes. */
export interface OpenDraft<State> {
  /** As it is at this moment. Screens follow the `store`. */
  now(): State;
  readonly store: StoreApi<State>;
  /** Takes what the user enters, until it is closed. */
  change(change: Change<State>): void;
  /** Takes what the app fills in by itself. A draft that holds nothing else leaves no trace. */
  fillIn(change: Change<State>): void;
  /** The user wants to have it, even if nothing was typed into it. */
  markAsOwn(): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
  /** Nothing gets in any more. What was entered right before is still written. */
  close(): Promise<void>;
  /** Closes it, and its draft goes into the bin. */
  discard(): Promise<void>;
  /** The server has it now: its draft is deleted, and nothing brings that back. The page may go on changing what it shows. */
  forget(): Promise<void>;
}

interface Opening<State> {
  place: DraftPlace;
  start: State;
  /** The device has it already. */
  isStored: boolean;
  /** Something in it is worth keeping before the user has entered anything, as in a copy of another document. */
  isOwn?: boolean;
  /** These values tell from then on that the user has entered something. */
  ownMark?: Partial<State>;
  /** Puts it into words for the disk. Without this, the device keeps nothing. */
  write?(state: State): string | PackedDraft;
}

export function openDraft<State extends object>(opening: Opening<State>): OpenDraft<State> {
  const { place, start, isStored, ownMark, write } = opening;
  const { db } = localData();
  const keeper = draftKeeper(place, { isStored });
  const store = createStore(() => start);
  let isOpen = true;
  let isOwn = isStored || !!opening.isOwn;

  function writeSoon() {
    if (write && isOwn) keeper.keep(() => write(store.getState()));
  }

  function apply(change: Change<State>, { byUser }: { byUser: boolean }) {
    if (!isOpen) return;
    const before = store.getState();
    const changes = typeof change === 'function' ? change(before) : change;
    if (!changes || changes === before) return;
    isOwn ||= byUser;
    store.setState({ ...changes, ...(byUser && ownMark) });
    writeSoon();
  }

  if (!isStored) writeSoon();
  return {
    now: store.getState,
    store,
    change: (change) => apply(change, { byUser: true }),
    fillIn: (change) => apply(change, { byUser: false }),
    markAsOwn: () => apply({}, { byUser: true }),
    keep: keeper.finish,
    close() {
      isOpen = false;
      return keeper.close();
    },
    async discard() {
      isOpen = false;
      await keeper.stop();
      await moveToBin(db, place);
    },
    async forget() {
      await keeper.stop();
      await deleteForGood(db, place);
    },
  };
}

/** Writes the draft of one document, picking or work order while it is being entered. Stop it before the document is discarded or concluded. */
export interface DraftKeeper extends Pick<Writer, 'finish' | 'stop'> {
  /** Soon; a newer state takes the place of one that still waits. It is put into words when it is written. */
  keep(draft: () => string | PackedDraft): void;
  /** Writes what still waits, and nothing after it. What a full device refuses is nowhere else, so that is tried until there is room. */
  close(): Promise<void>;
}

/** The keepers whose newest state isn't on the disk yet, by the user's data and the draft's place. */
const behind = new WeakMap<LocalData, Map<string, { newest(): string; stop(): Promise<void> }>>();

function behindOf(data: LocalData) {
  const keepers = behind.get(data) ?? new Map();
  behind.set(data, keepers);
  return keepers;
}

const nameOf = ({ context, key }: DraftPlace) => `${context} ${key}`;

/** The newest state of a draft, if the device hasn't taken it yet. The page that goes on with the draft begins with that. */
export const unwrittenText = (place: DraftPlace): string | undefined => behindOf(localData()).get(nameOf(place))?.newest();

/**
 * After its first write the row is only changed, never made again, and a finished document not even changed: a late write can't bring back what
 * was discarded or concluded meanwhile. Nor does it change what was entered later: the keeper of a page that was closed while the device was full
 * goes on trying, until another one writes the same draft. `isStored`: it has been written before.
 */
export function draftKeeper(place: DraftPlace, { isStored }: { isStored: boolean }): DraftKeeper {
  let newest: () => string | PackedDraft = () => '';
  let exists = isStored;
  const data = localData();
  const [keepers, name] = [behindOf(data), nameOf(place)];
  const former = keepers.get(name);
  const writer = data.writer(async (db) => {
    try {
      await former?.stop();
      const written = newest;
      const { bytes, isDeletable } = inBytes(written());
      await (exists ? rewriteBytes : putBytes)(db, { ...place, isDeletable }, bytes);
      exists = true;
      if (newest === written) settle();
    } catch (error) {
      // Trouble with the whole database is shown above the pages.
      if (!(error instanceof LocalDataError)) showToast(byKey('draft_not_kept'));
      throw error;
    }
  });
  const self = {
    newest: () => new TextDecoder().decode(inBytes(newest()).bytes),
    async stop() {
      settle();
      await Promise.all([former?.stop(), writer.stop()]);
    },
  };
  const settle = () => keepers.get(name) === self && keepers.delete(name);
  return {
    keep(draft) {
      newest = draft;
      keepers.set(name, self);
      writer.writeSoon();
    },
    finish: writer.finish,
    stop: self.stop,
    close: () => writer.finish().then(writer.stop, (error) => void (error instanceof LocalDataError || reportError(error))),
  };
}

const inBytes = (draft: string | PackedDraft) => (typeof draft === 'string' ? packedText(draft) : draft);
