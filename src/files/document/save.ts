import { useAnswers } from '../../server/answers.ts';
import { failureText, NoAnswer, StaleAnswer } from '../../server/failure.ts';
import { handledMutation, handledQuery, unnoticed, unnoticedChange } from '../../server/handled.ts';
import { clockTolerance } from '../../server/silence.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { announceCodebookChange } from '../../storage/erp/codebookEvents.ts';
import { readDateTime } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import {
  AddTMnDocumentMutation,
  ClassifyTMnDocumentMutation,
  GetTMnDocumentsQuery,
  UpdateTMnDocumentMutation,
} from '../documents.generated.ts';
import { DeleteTMnFileMutation } from '../files.generated.ts';
import {
  type ArchiveDocument,
  canSave,
  currentFields,
  currentNote,
  type DocumentState,
  idOf,
  isChanged,
  type Known,
  partnerOf,
  stepOf,
  unreadableField,
  withKnown,
  withSaved,
} from './document.ts';
import { type DocumentFile, isUnsent, withFound, withUpload } from './documentFiles.ts';
import { haveSameValues } from './fields.ts';
import { readDocument, readFields, readFiles } from './load.ts';
import { uploadFile } from './upload.ts';

/** How a save went. What wasn't saved stays in the document, and the next save tries it again. */
export interface Saved {
  /** Why the document itself wasn't saved; its files weren't tried then. */
  problem?: string;
  /** There was nothing to save. */
  isNothing?: boolean;
}

/** Saves a document, and then its files one after the other. A second save of the same document sends what the first one has left. */
export async function save(document: ArchiveDocument): Promise<Saved> {
  while (document.now().saving) await nextChange(document);
  const state = document.now();
  document.session.throwIfAborted();
  if (!canSave(state, document.type)) return { isNothing: true };
  const unreadable = unreadableField(state);
  if (unreadable) return { problem: byKey('field_cannot_be_read', unreadable.acDisplayName) };
  const areOnlyFiles = !!idOf(state) && !isChanged(state);
  document.change(() => ({ saving: 'document' }));
  try {
    await saveDocument(document);
    const hasFiles = document.now().files.some(isUnsent);
    if (hasFiles) document.change(() => ({ saving: 'files' }));
    // Without files, a document that was classified closes now.
    const stays = hasFiles || !document.now().isClassified;
    await Promise.all([hasFiles && saveFiles(document), stays && readBack(document, areOnlyFiles)]);
    return {};
  } catch (failure) {
    if (failure instanceof StaleAnswer) throw failure;
    return { problem: failureText(failure) };
  } finally {
    document.change(() => ({ saving: undefined }));
    refreshDocuments();
  }
}

const nextChange = ({ store }: ArchiveDocument) =>
  new Promise<void>((resolve) => {
    const stop = store.subscribe(() => {
      stop();
      resolve();
    });
  });

/**
 * The server fills in some fields by itself, such as the step of the approval. If it doesn't tell them, those that were sent stay. Files alone bring no
 * document to another step: a colleague has.
 */
async function readBack(document: ArchiveDocument, areOnlyFiles: boolean): Promise<void> {
  const anQid = idOf(document.now());
  const now = anQid && (await readDocument(anQid).catch(() => undefined));
  if (now) document.change((state) => (areOnlyFiles ? withColleagues(state, now) : withKnown(state, now)));
}

/** The document as colleagues have left it, below what the user has changed. */
export const withColleagues = (state: DocumentState, now: Known): Partial<DocumentState> => ({
  ...withKnown(state, now),
  isOvertaken: state.isOvertaken || (!!state.known && stepOf(state.known) !== stepOf(now)),
});

/** Open lists of documents, and the numbers in the menu, are asked for again. */
export function refreshDocuments() {
  announceCodebookChange('TMnDocuments');
  // The menu's numbers come after all that the user waits for: many servers are asked no more than six things at a time.
  setTimeout(() => void useAnswers.getState().client.invalidateQueries({ queryKey: ['count'] }));
}

async function saveDocument(document: ArchiveDocument): Promise<void> {
  if (!idOf(document.now()) && !(await takeEarlierTry(document))) return create(document);
  const anQid = idOf(document.now());
  if (!anQid || !isChanged(document.now())) return;
  takeOver(document, await readDocument(anQid));
  if (!isChanged(document.now())) return;
  const { type } = document;
  const sent = document.now();
  const known = sent.known as Known;
  if (sent.classification) {
    const dto = { ...saidOf(sent), ...forPartner(sent) };
    const targetClassificationQId = sent.classification.anQid;
    await handledMutation(
      ClassifyTMnDocumentMutation,
      { anQId: anQid, documentTypeId: type.id, targetClassificationQId, dto },
      unnoticedChange,
    );
    const classified = known.document && { ...known.document, acNote: currentNote(sent), anClassifIcationQid: targetClassificationQId };
    document.change((state) => ({ ...withSaved(state, sent, { ...known, document: classified }), isClassified: true }));
    return;
  }
  const answer = await handledMutation(
    UpdateTMnDocumentMutation,
    { anQId: anQid, documentTypeId: type.id, dto: entryFor(sent) },
    unnoticedChange,
  );
  document.change((state) => withSaved(state, sent, answered(answer.updateTMnDocument)));
}

/**
 * Puts what the user has changed over what the server has by now. A document that somebody has classified meanwhile isn't classified again, unless
 * the user chooses so. An earlier try without an answer may have given it the one that they wanted.
 */
function takeOver(document: ArchiveDocument, now: Known) {
  const { known, classification } = document.now();
  const present = now.document?.anClassifIcationQid;
  document.change((state) => withColleagues(state, now));
  if (!classification || present === known?.document?.anClassifIcationQid) return;
  document.change(() => ({ classification: undefined, isClassified: true }));
  if (present !== classification.anQid) throw new Error(byKey('document_was_classified_meanwhile'));
}

type Answer = NonNullable<Awaited<ReturnType<typeof addDocument>>>;

function answered(answer: Answer | null): Omit<Known, 'fields'> {
  const { acDocTypeNavigation: kind, ...document } = answer as Answer;
  return { document, statusName: kind?.tPaSetDocTypeStats?.find((status) => status?.acStatus === document.acStatus)?.acName };
}

async function create(document: ArchiveDocument) {
  document.session.throwIfAborted();
  const sent = document.now();
  const at = new Date();
  try {
    const answer = await addDocument(document);
    if (answer) created.add(answer.anQid);
    document.change((state) => withSaved(state, sent, answered(answer)));
  } catch (failure) {
    // A server that says no hasn't created anything.
    document.change(() => ({ tried: failure instanceof NoAnswer || failure instanceof StaleAnswer ? { at, sent } : undefined }));
    throw failure;
  }
}

const addDocument = async ({ type, now }: ArchiveDocument) =>
  (await handledMutation(AddTMnDocumentMutation, { documentTypeId: type.id, dto: entryFor(now()) }, unnoticedChange)).addTMnDocument;

/** The documents of which the server has said that it created them. None of them can have come of a try that got no answer. */
const created = new Set<number>();

/**
 * The server may have created the document although its answer got lost. Then it is there as it was sent, and what the user has changed since is
 * saved next. If it isn't found, the user decides whether to create another.
 */
async function takeEarlierTry(document: ArchiveDocument): Promise<boolean> {
  const { tried } = document.now();
  if (!tried) return false;
  const found = await findTried(document.type, tried);
  if (found) document.change((state) => withSaved(state, tried.sent, found));
  else if (!(await confirm(byKey('create_document_again')))) throw new Error(byKey('document_was_not_created'));
  return !!found;
}

/** The user's own document, made since, with the note and the fields that were sent, and still without files. */
async function findTried(
  type: DocumentType,
  { at, sent }: NonNullable<DocumentState['tried']>,
): Promise<Omit<Known, 'fields'> | undefined> {
  const me = currentUser()?.pantheonUser?.pantheonAnUserId;
  const newest = { documentTypeId: type.id, sortDirection: 'DESC', first: 20 } as const;
  const { tMnDocumentsWithStatus: list } = await handledQuery(GetTMnDocumentsQuery, newest, unnoticed);
  const earliest = at.getTime() - clockTolerance;
  for (const each of list?.nodes ?? []) {
    const { anQid, anUserIns, acNote, adTimeIns } = each?.document ?? {};
    if (!anQid || created.has(anQid) || anUserIns !== me || (acNote ?? '') !== currentNote(sent)) continue;
    if (!adTimeIns || readDateTime(adTimeIns).getTime() < earliest) continue;
    const [files, fields] = await Promise.all([readFiles(type, anQid), readFields(anQid)]);
    // Another document's save may have found it meanwhile.
    if (files.length || created.has(anQid) || !haveSameValues(currentFields(sent), fields)) continue;
    created.add(anQid);
    return { document: each?.document ?? undefined, statusName: each?.status?.acName };
  }
}

const saidOf = (state: DocumentState) => ({
  note: currentNote(state),
  metadata: currentFields(state).map(({ acVarName, acValue }) => ({ key: acVarName ?? '', value: acValue ?? '' })),
});

function entryFor(state: DocumentState) {
  const { acTitle, acSubject, anClassifIcationQid, anStorageQid, anMailBoxQid } = state.known?.document ?? {};
  return {
    ...saidOf(state),
    title: acTitle ?? '',
    subject: acSubject ?? undefined,
    anClassifIcationQid: state.classification?.anQid ?? anClassifIcationQid ?? undefined,
    anStorageQid: anStorageQid ?? undefined,
    anMailBoxQid: anMailBoxQid ?? undefined,
  };
}

/** The choices that go out with a classification: it can count for the partner's later documents, and for the present ones. */
function forPartner(state: DocumentState) {
  const partner = partnerOf(state);
  if (!partner || !state.classification?.isRemembered) return {};
  return {
    rememberSubjectClassificationMapping: true,
    subjectClassificationAcSubject: partner,
    ...(state.classification.forOthers && { reclassifySubjectDocuments: true }),
  };
}

async function saveFiles(document: ArchiveDocument) {
  const { type } = document;
  const state = document.now();
  const anDocumentQid = idOf(state) as number;
  if (state.files.some(({ sent }) => sent)) {
    const onServer = await readFiles(type, anDocumentQid);
    document.change(({ files }) => ({ files: withFound(files, onServer) }));
  }
  for (const { id } of document.now().files.filter(isUnsent)) {
    const file = document.now().files.find((each) => each.id === id);
    if (file && isUnsent(file)) await saveFile(document, file);
  }
}

async function saveFile(document: ArchiveDocument, file: DocumentFile) {
  document.session.throwIfAborted();
  const change = (changed: (now: DocumentFile) => DocumentFile | []) =>
    document.change(({ files }) => ({ files: files.flatMap((each) => (each.id === file.id ? changed(each) : each)) }));
  const { anQid, content, isRemoved } = file;
  change((now) => ({ ...now, isSaving: true, problem: undefined }));
  try {
    if (isRemoved) {
      if (anQid) await deleteFile(document, anQid);
      return change(() => []);
    }
    if (!content) return;
    const answer = await uploadFile(idOf(document.now()) as number, content, anQid);
    change((now) => withUpload(now, file, answer));
  } catch (failure) {
    const isOver = failure instanceof StaleAnswer;
    const mayHaveArrived = (isOver || failure instanceof NoAnswer) && !anQid;
    change((now) => ({ ...now, problem: isOver ? undefined : failureText(failure), sent: mayHaveArrived ? content : undefined }));
    // Somebody else is signed in by now: the other files aren't theirs.
    if (isOver) throw failure;
  } finally {
    change((now) => ({ ...now, isSaving: false }));
  }
}

/** A file that is gone counts as deleted, also when somebody else did it. */
async function deleteFile(document: ArchiveDocument, anQId: number) {
  try {
    await handledMutation(DeleteTMnFileMutation, { anQId }, unnoticedChange);
  } catch (failure) {
    const onServer = await readFiles(document.type, idOf(document.now()) as number);
    if (onServer.some(({ anQid }) => anQid === anQId)) throw failure;
  }
}
