import { randomUUID } from 'node:crypto';
import { refuse } from '../core/domain.ts';
import type {
  AddTMnDocumentDtoInput,
  KeyValuePairOfStringAndStringInput,
  TMnDocument,
  TMnSetClassification,
  TMnSetClassificationMetaDatum,
  UpdateTMnDocumentDtoInput,
} from '../core/rows.generated.ts';
import { utc } from '../core/schema.ts';
import type { Store } from '../core/store.ts';
import { nextKey } from '../documents/documentKeys.ts';
import { type Hand, passOn, say, status, stepOf } from './approval.ts';

export const classificationWith = (store: Store, anQid: number): TMnSetClassification =>
  store.row('TMnSetClassification', { anQid }) ?? refuse('Klasifikacija ne postoji.');

type Target = Pick<TMnSetClassification, 'anQid' | 'acDocType'>;

export function enterDocument(hand: Hand, { anQid, acDocType }: Target, entry: AddTMnDocumentDtoInput): TMnDocument {
  const { store, me, at } = hand;
  const document = store.insert('TMnDocument', {
    acKey: nextKey(store, 'TMnDocument', acDocType, new Date(at).getFullYear()),
    acDocType,
    acGuid: randomUUID(),
    acTitle: entry.title,
    acNote: entry.note,
    acSubject: entry.subject,
    anClassifIcationQid: anQid,
    anStorageQid: entry.anStorageQid ?? 1,
    anMailBoxQid: entry.anMailBoxQid,
    acDeleted: 'F',
    adDate: at,
    anClerk: me,
    anUserIns: me,
    adTimeIns: at,
  });
  return passOn(hand, keepValues(hand, document, entry.metadata), 0, status.received);
}

export function changeDocument(hand: Hand, document: TMnDocument, entry: UpdateTMnDocumentDtoInput): TMnDocument {
  const reached = stepOf(hand.store, document);
  const changed = keepValues(hand, { ...document, ...described(entry) }, entry.metadata);
  // Somebody else may have become responsible for the step.
  return document.acStatus === status.inApproval ? passOn(hand, changed, reached - 1, status.received) : changed;
}

const described = ({ note, title, subject, ...entry }: UpdateTMnDocumentDtoInput) => ({
  acNote: note,
  acTitle: title,
  ...(subject && { acSubject: subject }),
  ...(entry.anClassifIcationQid && { anClassifIcationQid: entry.anClassifIcationQid }),
  ...(entry.anStorageQid && { anStorageQid: entry.anStorageQid }),
  ...(entry.anMailBoxQid && { anMailBoxQid: entry.anMailBoxQid }),
});

/** The document moves to the list of its new classification and keeps its key; its approval begins anew. */
export function classify(
  hand: Hand,
  document: TMnDocument,
  { anQid, acDocType, acType }: TMnSetClassification,
  metadata: KeyValuePairOfStringAndStringInput[] = [],
): TMnDocument {
  const steps = { acVarName: { contains: 'UserGroup' } };
  hand.store.remove('TMnDocumentMetaDatum', { anDocumentQid: document.anQid, anClassificationMetaQ: steps });
  const classified = keepValues(hand, { ...document, anClassifIcationQid: anQid, acDocType }, metadata);
  say(hand, document, ['Razvrstano', acType]);
  return passOn(hand, classified, 0, status.received);
}

/** Saves the document with the fields of its classification: what was entered, else what it had under that name, else the default. */
function keepValues(hand: Hand, document: TMnDocument, entered: KeyValuePairOfStringAndStringInput[]): TMnDocument {
  const { store, me } = hand;
  const { anQid } = document;
  const values = new Map([...knownValues(store, anQid), ...entered].map(({ key, value }) => [key.trim().toLowerCase(), value]));
  const fields = store.rows('TMnSetClassificationMetaDatum', { where: { anClassificationQid: document.anClassifIcationQid } });
  const filled = fields.map((field) => ({ ...field, value: values.get(field.acVarName?.toLowerCase() ?? '') ?? field.acDefaultValue }));
  store.remove('TMnDocumentMetaDatum', { anDocumentQid: anQid });
  store.insertAll(
    'TMnDocumentMetaDatum',
    filled.map((field) => ({ anDocumentQid: anQid, anUserId: me ?? 0, anClassificationMetaQid: field.anQid, acValue: field.value })),
  );
  const saved = { ...document, ...ownFields(filled), anUserChg: me, adTimeChg: hand.at };
  return store.update('TMnDocument', { anQid }, saved) as TMnDocument;
}

/** Some values are the document's own as well: its partner and its dates. */
function ownFields(fields: (TMnSetClassificationMetaDatum & { value: string | null })[]): Partial<TMnDocument> {
  const own = fields.flatMap(({ acDocumentFieldSync: name, acSetterDataType, value }) => {
    if (!name || !value) return [];
    if (acSetterDataType !== 'ftDate') return [[name, value]];
    const day = /^(\d{4})(\d\d)(\d\d)$/.exec(value)?.slice(1).join('-');
    return day ? [[name, utc(day)]] : [];
  });
  return Object.fromEntries(own);
}

const knownValues = (store: Store, anDocumentQid: number) =>
  store.query<KeyValuePairOfStringAndStringInput>(
    `SELECT acVarName key, acValue value
     FROM TMnDocumentMetaDatum JOIN TMnSetClassificationMetaDatum field ON field.anQid = anClassificationMetaQid
     WHERE anDocumentQid = ? AND acValue <> ''`,
    anDocumentQid,
  );
