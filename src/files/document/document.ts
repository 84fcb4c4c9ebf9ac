import { useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { thisSession } from '../../server/transport.ts';
import type {
  AddTMnDocumentMutation_addTMnDocument,
  GetTMnDocumentsQuery_tMnDocumentsWithStatus_nodes_document,
  TMnClassificationMetaDataFragmentFragment,
} from '../../server/types.generated.ts';
import { currentUser } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { type DocumentFile, isUnsent, newFile } from './documentFiles.ts';
import { entryOf, type Field, type FieldEntries, fieldValue, inOrder, isShown, nameOf, withFieldsOf, withKeptValues } from './fields.ts';

// A document of the archive, such as a supplier's invoice, is some files with what people say of them: a note, and the fields that its
// classification gives it. It lives on the server only.
//
// `newDocument` and `storedDocument` open one, to be shown. Each has a store of its own, whether it is a page, the pane beside a list or one of
// several that are made at once, so nothing can replace it or mix it up with another. Screens read it with `useDocument` and change it with
// the functions below.
//
// The store keeps apart what the server has (`known`) and what the user has done since; `currentFields` and `currentNote` put both together. So a newer
// answer of the server can take the place of an older one at any time, and only the user's own changes go over those of colleagues.
//
// Pages and lists are in src/archive. `open('archiveDocument', { type, document: anQid })` opens one on a page; `DocumentView` shows it anywhere,
// and a part of it is a row in documentTabs.tsx.
//
// `load` (load.ts) reads the document, `save` (save.ts) saves it with its files. The content of a file is one value, on the device and on the
// server: `contentOf` (documentFiles.ts). Rules for fields are in fields.ts.

/** The document as the server has it; of a new one only the fields that it begins with. */
export interface Known {
  document?: Omit<AddTMnDocumentMutation_addTMnDocument, 'acDocTypeNavigation'> &
    // What lists show of its fields.
    Partial<Pick<GetTMnDocumentsQuery_tMnDocumentsWithStatus_nodes_document, 'tMnDocumentMetaData'>>;
  statusName?: string | null;
  fields: readonly Field[];
}

export interface Classification {
  anQid: number;
  acType: string | null;
  acTypeDesc: string | null;
}

/** A classification that the user has chosen and not saved yet. */
interface NewClassification extends Classification {
  template: readonly Field[];
  /** Later documents of the same partner get it too. */
  isRemembered?: boolean;
  /** The partner's other documents get it at once. */
  forOthers?: boolean;
}

export interface DocumentState {
  /** Nothing until it was loaded. */
  known?: Known;
  /** As the user has changed it. */
  note?: string;
  entries: FieldEntries;
  classification?: NewClassification;
  /** It was classified since it was opened, so what is left to save needs no other classification. */
  isClassified?: boolean;
  files: readonly DocumentFile[];
  /** A colleague has brought it to another step of its approval since it was opened: no verdict from here is about that step. */
  isOvertaken?: boolean;
  /** The part that is being saved now. */
  saving?: 'document' | 'files';
  /** A creation that got no answer: the document as it was sent, and when. */
  tried?: { at: Date; sent: DocumentState };
}

export interface ArchiveDocument {
  readonly type: DocumentType;
  /** The server's number that it was opened by. */
  readonly anQid?: number;
  /** In which it was opened: it is saved in no other. */
  readonly session: AbortSignal;
  readonly store: StoreApi<DocumentState>;
  /** As it is now. Screens call `useDocument`. */
  now(): DocumentState;
  change(change: (state: DocumentState) => Partial<DocumentState>): void;
}

const opened = (type: DocumentType, start: DocumentState, anQid?: number): ArchiveDocument => {
  const store = createStore(() => start);
  return {
    type,
    anQid,
    session: thisSession(),
    store,
    now: store.getState,
    change: (change) => store.setState(change),
  };
};

/** One that the server has, by its number. It is empty until `load` was there. */
export const storedDocument = (type: DocumentType, anQid: number) => opened(type, { entries: {}, files: [] }, anQid);

/** The same document as it was left when its session ended, for the next one of its user, which has document types of its own. */
export function openedAgain({ type, anQid, now }: ArchiveDocument): ArchiveDocument {
  const state = now();
  const present = documentTypes(currentUser()).find(({ id }) => id === type.id) ?? type;
  return opened(present, { ...state, saving: undefined, files: state.files.map((file) => ({ ...file, isSaving: false })) }, anQid);
}

/** One that begins with files and the fields of a classification. */
export const newDocument = (
  type: DocumentType,
  files: readonly File[],
  template: readonly TMnClassificationMetaDataFragmentFragment[],
  owner?: number | null,
) =>
  opened(type, {
    known: { fields: inOrder(template.filter(isShown).map((field) => ({ ...field, acValue: field.acDefaultValue ?? '' }))) },
    entries: {},
    files: files.map((file) => newFile(file, owner)),
  });

/** A part of the document, drawn again when it changes. */
export const useDocument = <Part>({ store }: ArchiveDocument, select: (state: DocumentState) => Part): Part => useStore(store, select);

/**
 * The step of its approval that a document has reached. It begins anew with each classification. Where the classification doesn't count the steps, the
 * log does, which grows with each verdict.
 */
export function stepOf({ document, fields }: Known): string {
  const { acStatus, anClassifIcationQid, tMnDocumentChatLogs: log } = document ?? {};
  return [anClassifIcationQid, acStatus, fieldValue(fields, 'anCurrentGroupOrUserIndex') ?? `after ${log?.length}`].join(' ');
}

/** What somebody decides on: the step that a document has reached, and what its fields say. */
export const standOf = (known: Known): string =>
  JSON.stringify([stepOf(known), known.fields.filter(isShown).map((field) => [nameOf(field), field.acValue?.trim() ?? ''])]);

/** Its fields without what the user is typing, which each field follows by itself. */
export function useFields(document: ArchiveDocument): readonly Field[] {
  const known = useDocument(document, (state) => state.known);
  const classification = useDocument(document, (state) => state.classification);
  return useMemo(() => currentFields({ known, classification, entries: {} }), [known, classification]);
}

export const idOf = ({ known }: DocumentState) => known?.document?.anQid;
export const currentNote = ({ note, known }: DocumentState) => note ?? known?.document?.acNote ?? '';

/** The document's fields, each with the value that it would be saved with. */
export function currentFields({ known, classification, entries }: Pick<DocumentState, 'known' | 'classification' | 'entries'>): Field[] {
  const before = known?.fields ?? [];
  const fields = classification ? withKeptValues(classification.template, before) : before;
  return fields.map((field) => {
    const entry = entries[nameOf(field)];
    return entry?.value === undefined ? field : { ...field, acValue: entry.value };
  });
}

/** The first field in which something stands that isn't of its kind, such as a number that can't be read. */
export const unreadableField = (state: DocumentState): Field | undefined =>
  currentFields(state).find((field) => {
    const entry = state.entries[nameOf(field)];
    return entry && entry.value === undefined;
  });

/** Whether the user has changed what is said of the document. */
export function isChanged({ known, note, entries, classification }: DocumentState): boolean {
  if (classification || (note !== undefined && note !== (known?.document?.acNote ?? ''))) return true;
  return !!known?.fields.some((field) => {
    const entry = entries[nameOf(field)];
    return entry && entry.value !== (field.acValue ?? '');
  });
}

/** Whether anything would be lost with the document. */
export const isUnsaved = (state: DocumentState) => isChanged(state) || state.files.some(isUnsent);

export const isQueue = ({ functionality }: Pick<DocumentType, 'functionality'>) => functionality === 'TMN_DOCUMENTS_CLASSIFICATION_QUEUE';

/** A new document is made of files; in the queue people only classify. */
export function canSave(state: DocumentState, type: DocumentType): boolean {
  if (!state.known || state.saving || !isUnsaved(state)) return false;
  if (!idOf(state)) return state.files.length > 0;
  return !isQueue(type) || !!state.classification || !!state.isClassified;
}

/** The partner whose document it is, as its fields say. */
export const partnerOf = ({ known }: DocumentState) => (known?.document ? fieldValue(known.fields, 'acSubject') : undefined);

export const setNote = (document: ArchiveDocument, note: string) => document.change(() => ({ note }));

export const enterField = (document: ArchiveDocument, field: Field, text: string) =>
  document.change(({ entries }) => ({ entries: { ...entries, [nameOf(field)]: entryOf(field, text) } }));

export const chooseClassification = (
  document: ArchiveDocument,
  { anQid, acType, acTypeDesc }: Classification,
  template: readonly Field[],
) =>
  document.change(({ entries }) => ({
    classification: { anQid, acType, acTypeDesc, template },
    entries: withFieldsOf(entries, template),
  }));

/** The document stays in the classification that it has, whose approvers are others. */
export const clearClassification = (document: ArchiveDocument) =>
  document.change(({ entries, known }) => ({ classification: undefined, entries: withFieldsOf(entries, known?.fields ?? []) }));

export const setForPartner = (document: ArchiveDocument, choice: Pick<NewClassification, 'isRemembered' | 'forOthers'>) =>
  document.change(({ classification }) => ({ classification: classification && { ...classification, ...choice } }));

/** The user's changes, without those that have become the same as on the server. */
function ownChanges(state: DocumentState): Pick<DocumentState, 'note' | 'entries'> {
  const without = new Map(currentFields({ ...state, entries: {} }).map((field) => [nameOf(field), field.acValue ?? '']));
  const own = Object.entries(state.entries).filter(([name, { value }]) => !without.has(name) || value !== without.get(name));
  return { note: state.note === currentNote({ ...state, note: undefined }) ? undefined : state.note, entries: Object.fromEntries(own) };
}

/** The server has something newer: it takes the place of what was known, below what the user has changed. */
export const withKnown = (state: DocumentState, known: Known): Partial<DocumentState> => ({ ...ownChanges(state), known });

/** The server has accepted the document as it was `sent`. What was changed meanwhile is still to be saved. */
export function withSaved(state: DocumentState, sent: DocumentState, answer: Omit<Known, 'fields'>): Partial<DocumentState> {
  const known = { ...answer, fields: currentFields(sent) };
  const classification = state.classification === sent.classification ? undefined : state.classification;
  // Some servers keep a note in another form than it was sent.
  const note = state.note === sent.note ? undefined : state.note;
  return { ...ownChanges({ ...state, known, classification, note }), known, classification, tried: undefined };
}
