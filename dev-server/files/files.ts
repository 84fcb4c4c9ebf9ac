import { type Domain, refuse } from '../core/domain.ts';
import type { ApplicationUser, Arguments, DocumentType, TMnDocument } from '../core/rows.generated.ts';
import { chosen, type Order, type Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { documentTypeWith, erpNumberOf } from '../documents/documentKeys.ts';
import { handOf, userGroups } from './approval.ts';
import { classifications, unclassified } from './classifications.ts';
import { fileRoutes, keepFile, removeFile } from './documentFiles.ts';
import { seedFiles } from './fileSeeds.ts';
import { changeDocument, classificationWith, classify, enterDocument } from './filing.ts';

const ofDocument = { anQid: 'anDocumentQid' };

export const files: Domain = {
  tables: {
    TMnDocument: {
      relations: {
        acDocTypeNavigation: { acDocType: 'acDocType' },
        status: { acDocType: 'acDocType', acStatus: 'acStatus' },
        tMnDocumentMetaData: ofDocument,
        tMnDocumentChatLogs: ofDocument,
        files: ofDocument,
        tasks: ofDocument,
      },
      indexes: ['acDocType, anQid', 'acKey'],
    },
    TPaSetDocType: { relations: { tPaSetDocTypeStats: { acDocType: 'acDocType' } } },
    TMnDocumentChatLog: { relations: { anUser: { anUserId: 'anUserId' } } },
    TMnDocumentMetaDatum: { relations: { anClassificationMetaQ: { anClassificationMetaQid: 'anQid' } } },
    TMnFileContent: { indexes: ['anFileQid'] },
    TMnSetClassificationMetaDatum: { indexes: ['anClassificationQid'] },
    VaDmsxmlitem: { indexes: ['anDocumentQid'] },
  },

  resolvers: {
    BaseQuery: {
      tMnDocumentsWithStatus: (_, { where, order, after, first, ...filters }, { store, user }) => {
        const page = store.page('TMnDocument', {
          after,
          first,
          where: { and: [onDocument(where ?? {}), ...asked(store, user, filters)] },
          order: [order ?? []].flat().map((each) => each?.document as Order),
        });
        return { ...page, nodes: page.nodes.map((document) => withStatus(store, document)) };
      },

      tMnDocumentsCount: (_, filters, { store, user }) => store.count('TMnDocument', { where: { and: asked(store, user, filters) } }),

      singleTMnDocumentsWithStatus: (_, { anQId }, { store }) => {
        const document = store.row('TMnDocument', { anQid: anQId });
        return document && withStatus(store, document);
      },

      allTMnDocumentFiles: (_, { anQId, order }, { store }) => store.rows('TMnFile', { where: { anDocumentQid: anQId }, order }),

      dmsXmlItemsForDocument: (_, { anDocumentQId }, { store }) =>
        store.rows('VaDmsxmlitem', { where: { anDocumentQid: anDocumentQId }, order: { anId: 'ASC' } }),

      pickersData: (_, { pickers }, { store }) => pickers.map((key) => ({ key: key ?? '', value: entriesOf(store, key) })),
    },

    BaseMutation: {
      addTMnDocument: (_, { documentTypeId, dto }, context) => {
        const usual = documentTypeWith(context.store, documentTypeId).tMNAnClassifIcationQid ?? unclassified;
        return enterDocument(handOf(context), classificationWith(context.store, dto.anClassifIcationQid ?? usual), dto);
      },

      updateTMnDocument: (_, { anQId, dto }, context) => changeDocument(handOf(context), documentWith(context.store, anQId), dto),

      classifyTMnDocument: (_, { anQId, targetClassificationQId, dto }, context) => {
        const { store } = context;
        const target = classificationWith(store, targetClassificationQId);
        const document = documentWith(store, anQId);
        classify(handOf(context), { ...document, acNote: dto.note }, target, dto.metadata);
        const acSubject = dto.subjectClassificationAcSubject;
        if (!acSubject || !dto.rememberSubjectClassificationMapping) return true;
        store.put('SubjectClassification', { acSubject }, { anClassificationQid: target.anQid });
        if (!dto.reclassifySubjectDocuments) return true;
        const { acDocType, anClassifIcationQid } = document;
        const others = store.rows('TMnDocument', { where: { acSubject, acDocType, anClassifIcationQid } });
        for (const other of others) classify(handOf(context), other, target);
        return true;
      },

      addTMnFile: (_, { dto }, context) =>
        keepFile(handOf(context), { anDocumentQid: dto.tMnDocumentId, acFileName: dto.fileName, content: dto.fileContent }),

      updateTMnFile: (_, { anQId: anQid, dto }, context) =>
        keepFile(handOf(context), { anQid, anDocumentQid: dto.tMnDocumentId, acFileName: dto.fileName, content: dto.fileContent }),

      deleteTMnFile: (_, { anQId }, { store }) => removeFile(store, anQId),

      updateVaDmsxmlitem: (_, { dto: { anDocumentQId, anId, ...booking } }, { store }) => [
        store.update('VaDmsxmlitem', { anDocumentQid: anDocumentQId, anId }, booking) ?? refuse('Stavka računa ne postoji.'),
      ],
    },

    VaDmsxmlitem: {
      acIdentName: ({ acIdent }, _, { store }) => (acIdent ? store.row('THeSetItem', { acIdent })?.acName : null),
    },
  },

  routes: {
    ...fileRoutes,
    /** Notifies the user that a document waits, the newest of their list, if they work with documents. */
    'POST /api/outside/document': {
      answer: ({ store, user }) => {
        const type = store.row('DocumentType', { userId: user.id, functionality: 'TMN_DOCUMENTS_DIRECT' });
        const document = type && store.row('TMnDocument', { acDocType: listedBy(type) }, { anQid: 'DESC' });
        if (!document) return new Response(null, { status: 404 });
        const data = { type: 'DMSDocument', docTypeId: String(type.id), anQId: String(document.anQid), userId: user.id };
        return Response.json({ title: 'Novi dokument', body: document.acTitle, data });
      },
    },
  },

  examples: {
    getTMnDocuments: (store) => ({ documentTypeId: typeId(store, '9000'), first: 16 }),
    getTMnDocumentsCount: (store) => ({ documentTypeId: typeId(store, '9000') }),
    getMobilePickersValues: () => ({ pickers: ['ltUser', 'ltUserGroupName'] }),
    addTMnDocument: (store) => ({
      documentTypeId: typeId(store, '9000'),
      dto: { note: '', title: 'Račun za struju', metadata: [{ key: 'acDoc1', value: '4471/1/1' }] },
    }),
    classifyTMnDocument: (store) => ({
      anQId: store.row('TMnDocument', { acDocType: '9100' })?.anQid,
      targetClassificationQId: classifications[1]?.anQid,
      dto: { note: '', metadata: [] },
    }),
  },

  seed: seedFiles,
};

const typeId = (store: Store, type: string) => store.row('DocumentType', { type })?.id;

const documentWith = (store: Store, anQid: number): TMnDocument => store.row('TMnDocument', { anQid }) ?? refuse('Dokument ne postoji.');

const withStatus = (store: Store, document: TMnDocument) => ({
  document,
  status: store.related('TMnDocument', 'status', { ...document }),
});

/** A condition on a document beside its status, said of the document itself. */
const onDocument = ({ and, or, document, status }: Where): Where => ({
  and: [document ?? {}, { status }, ...several(and)],
  or: several(or),
});
const several = (conditions: unknown) => [conditions ?? []].flat().map((each) => onDocument(each as Where));

function asked(store: Store, user: ApplicationUser, filters: Arguments['BaseQuery']['tMnDocumentsCount']): Where[] {
  const text = { contains: filters.search?.trim() || undefined };
  const mine = { tasks: { some: { anTaskQ: { anUserId: erpNumberOf(store, user.id) ?? 0 } } } };
  return [
    {
      acDocType: listedBy(documentTypeWith(store, filters.documentTypeId)),
      anQid: filters.byAnQid,
      acStatus: chosen(filters.dmsAcStatusIn),
      anClassifIcationQid: filters.anClassificationQId,
      acSubject: chosen(filters.acSubject),
    },
    text.contains ? { or: [{ acKey: text }, { acTitle: text }, { acNote: text }, { files: { some: { acFileName: text } } }] } : {},
    filters.showOnlyDMSDocumentsAssignedToMe ? mine : {},
  ];
}

/** Some only approve what others work with. */
const listedBy = ({ type }: DocumentType) => (type === '9010' ? '9000' : type);

/** The entries that a metadata field with a picker offers. */
function entriesOf(store: Store, picker: string | null) {
  if (picker === 'ltUserGroupName') return Object.entries(userGroups).map(([key, { name }]) => ({ key, value: name }));
  if (picker !== 'ltUser') return [];
  return store
    .rows('THeSetSubjContact', { where: { acUserId: { neq: null }, acActive: 'T' } })
    .map(({ anUserId, acName, acSurname }) => ({ key: String(anUserId), value: `${acName} ${acSurname}` }));
}
