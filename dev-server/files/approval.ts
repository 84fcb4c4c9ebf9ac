import { concat } from '../../src/text/strings.ts';
import { type Context, type Domain, refuse } from '../core/domain.ts';
import type { TMnDocument } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { erpNumberOf, readableKey } from '../documents/documentKeys.ts';

export const status = { received: '1', inApproval: '2', confirmed: 'P', rejected: 'D' };

/** Groups in which one member decides for all. */
export const userGroups: Record<string, { name: string; members: number[] }> = {
  NAB: { name: 'Nabava', members: [1, 3] },
  KOM: { name: 'Komercijala', members: [1, 2, 6] },
  RAC: { name: 'Računovodstvo', members: [4] },
  SER: { name: 'Servis', members: [5] },
};

/** Documents go from step to step, each to a person or a group, until the last one has confirmed them. */
export const approval: Domain = {
  tables: {
    TPaWorkflowTaskInstance: { relations: { tMnLinkDocumentsWfs: { anQid: 'anTaskQid' } }, indexes: ['anUserId'] },
    TMnLinkDocumentsWf: { relations: { anDocumentQ: { anDocumentQid: 'anQid' }, anTaskQ: { anTaskQid: 'anQid' } } },
  },

  resolvers: {
    BaseQuery: {
      workflowTasks: (_, { where, ...selection }, context) =>
        context.store.page('TPaWorkflowTaskInstance', {
          ...selection,
          where: { and: [where ?? {}, { anUserId: handOf(context).me ?? 0 }] },
        }),

      workflowTasksCount: (_, __, context) =>
        context.store.count('TPaWorkflowTaskInstance', { where: { anUserId: handOf(context).me ?? 0 } }),
    },

    BaseMutation: {
      confirmTMnDocuments: (_, { anQIds, message }, context) => {
        for (const anQid of anQIds) confirm(handOf(context), openDocument(context.store, anQid), message);
        return anQIds.length > 0;
      },

      rejectTMnDocuments: (_, { anQIds, message }, context) => {
        for (const anQid of anQIds) reject(handOf(context), openDocument(context.store, anQid), message);
        return anQIds.length > 0;
      },
    },
  },

  examples: {
    confirmTMnDocuments: (store) => ({ anQIds: waiting(store) }),
    rejectTMnDocuments: (store) => ({ anQIds: waiting(store), message: 'Cijena nije prema ugovoru.' }),
    WorkflowTasks: () => ({ search: '' }),
  },
};

const waiting = (store: Store) => store.rows('TMnDocument', { where: { acStatus: status.inApproval }, first: 2 }).map(({ anQid }) => anQid);

/** The user who does something with a document, by their number in the ERP, and when. */
export interface Hand {
  store: Store;
  me: number | null;
  at: string;
}

export const handOf = ({ store, user }: Context): Hand => ({ store, me: erpNumberOf(store, user.id), at: new Date().toISOString() });

function openDocument(store: Store, anQid: number): TMnDocument {
  const document = store.row('TMnDocument', { anQid }) ?? refuse('Dokument ne postoji.');
  return document.acStatus === status.confirmed ? refuse(`Dokument ${readableKey(document.acKey)} već je potvrđen.`) : document;
}

export function confirm(hand: Hand, document: TMnDocument, note?: string | null): TMnDocument {
  const step = stepOf(hand.store, document);
  setValue(hand.store, document, `acUserGroup${step}Note`, note);
  say(hand, document, ['Potvrđeno', note]);
  return passOn(hand, document, step, status.confirmed);
}

/** The document goes back to the user who entered it, and stays at its step. */
export function reject(hand: Hand, document: TMnDocument, reason?: string | null) {
  say(hand, document, ['Odbijeno', reason]);
  giveTo(hand, document, document.anUserIns ? [document.anUserIns] : [], 'Ispraviti odbijeni dokument', reason);
  hand.store.update('TMnDocument', { anQid: document.anQid }, { acStatus: status.rejected, anUserChg: hand.me, adTimeChg: hand.at });
}

export function say({ store, me, at }: Hand, { anQid }: TMnDocument, words: (string | null | undefined)[]) {
  store.insert('TMnDocumentChatLog', {
    anDocumentQid: anQid,
    acMessage: concat(words, ': '),
    anUserId: me ?? 0,
    anUserIns: me,
    adTimeIns: at,
    adTimeChg: at,
  });
}

/** The document waits for the first step after this one that belongs to somebody; without one it has `otherwise` as its status. */
export function passOn(hand: Hand, document: TMnDocument, step: number, otherwise: string): TMnDocument {
  const { store, me, at } = hand;
  const steps = stepsOf(store, document);
  const next = steps.find(({ number, people }) => number > step && people.length);
  setValue(store, document, 'anCurrentGroupOrUserIndex', String(next?.number ?? 0));
  giveTo(hand, document, next?.people ?? [], 'Potvrditi ili odbiti dokument');
  const acStatus = next ? status.inApproval : otherwise;
  return store.update('TMnDocument', { anQid: document.anQid }, { acStatus, anUserChg: me, adTimeChg: at }) as TMnDocument;
}

/** The number of the step that the document has reached; 0 when it waits for nobody. */
export const stepOf = (store: Store, { anQid }: TMnDocument) =>
  Number(store.row('TMnDocumentMetaDatum', valueNamed(anQid, 'anCurrentGroupOrUserIndex'))?.acValue ?? 0);

function stepsOf(store: Store, { anQid }: TMnDocument) {
  const found = store.query<{ setter: string; value: string | null }>(
    `SELECT acSetter setter, acValue value
     FROM TMnDocumentMetaDatum JOIN TMnSetClassificationMetaDatum field ON field.anQid = anClassificationMetaQid
     WHERE anDocumentQid = ? AND acVarName GLOB 'anUserGroup[0-9]*' ORDER BY acVarName`,
    anQid,
  );
  return found.map(({ setter, value }, index) => ({
    number: index + 1,
    people: setter === 'ltUser' ? [Number(value)].filter(Boolean) : (userGroups[value ?? '']?.members ?? []),
  }));
}

function setValue(store: Store, { anQid }: TMnDocument, name: string, acValue: string | null | undefined) {
  store.update('TMnDocumentMetaDatum', valueNamed(anQid, name), { acValue });
}

const valueNamed = (anDocumentQid: number, acVarName: string) => ({ anDocumentQid, anClassificationMetaQ: { acVarName } });

/** Gives these people a task with the document. Earlier tasks with it are done. */
function giveTo({ store, at }: Hand, document: TMnDocument, people: number[], acTask: string, acComments?: string | null) {
  const { anQid, acTitle, acKey } = document;
  const done = store.rows('TMnLinkDocumentsWf', { where: { anDocumentQid: anQid } }).map(({ anTaskQid }) => anTaskQid);
  store.remove('TPaWorkflowTaskInstance', { anQid: done });
  store.remove('TMnLinkDocumentsWf', { anTaskQid: done });
  for (const anUserId of people) {
    const task = { acName: acTask, acTask, acTitle, acDescription: `Dokument ${acKey}`, acComments };
    const { anQid: anTaskQid } = store.insert('TPaWorkflowTaskInstance', { ...task, anUserId, adCreatedOn: at, adTimeIns: at });
    store.insert('TMnLinkDocumentsWf', { anTaskQid, anDocumentQid: anQid });
  }
}
