import { type Context, createOnce, type Domain } from '../core/domain.ts';
import type { SubmittingWorkOrderMaterialViewModelInput, WorkOrderList } from '../core/rows.generated.ts';
import type { Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { keepSignedDocument } from '../documents/documents.ts';
import { fileAnswer } from '../files/fileAnswer.ts';
import { keepImage, keepLine, keepWork, openWorkOrder, removeLine } from './workOrderLines.ts';
import { seedWorkOrders } from './workOrderSeeds.ts';
import { duplicateWorkOrder, endWorkOrder, stages, startWorkOrder, unlockWorkOrder, updateWorkOrder } from './workOrderStages.ts';
import { headerOf, workOrderOf } from './workOrderView.ts';

/** Work orders are goods moves of their own types; devices, services and material are their items. */
export const workorders: Domain = {
  tables: {
    THeMoveItemFieldValue: { indexes: ['acKey, anNo'] },
    VeskWorkOrderSpecQuery: { indexes: ['acKey', 'acWorker'] },
    VeskWorkOrderImageQuery: { indexes: ['acLnkKey'] },
  },

  resolvers: {
    BaseQuery: {
      workOrder: (_, { acKey }, { store }) => {
        const move = store.row('THeMove', { acKey });
        return move && workOrderOf(store, move);
      },

      workOrderPDF: (_, { acKey }, { store }) => {
        const signed = store.row('SignedDocument', { acKey, fileCategory: '' });
        return signed && { data: signed.content };
      },

      tHeMoveItemFieldValue: (_, field, { store }) => store.row('THeMoveItemFieldValue', { ...field })?.fieldValue,

      tHeSetItemPaged: (_, { where, ...selection }, { store }) =>
        store.page('THeSetItem', {
          ...selection,
          search: searchedText(where ?? {}),
          where: { and: [where ?? {}, inStock(store, where?.tHeStock)] },
        }),

      tHrPrsnPaged: (_, { tHrPrsnForOnlyVamoPhoneUsers: onlyWithApp, where, ...selection }, { store }) => {
        const withApp = onlyWithApp && { acWorker: store.rows('PantheonUser').map(({ pantheonAcWorker }) => pantheonAcWorker) };
        return store.page('THrPrsn', { ...selection, where: { and: [where ?? {}, withApp || {}] } });
      },
    },

    BaseMutation: {
      startWorkOrder: (_, { data, docType }, { store, user }) =>
        createOnce(store, 'THeMove', { acPhoneUID: data.uID }, () => startWorkOrder(store, user, data, docType)),
      updateWorkOrder: (_, { update }, { store }) => {
        const move = updateWorkOrder(store, update);
        return move && headerOf(store, move);
      },
      endWorkOrder: (_, { data }, { store }) => endWorkOrder(store, data),
      unlockWorkOrder: (_, { acKey, documentTypeId }, { store }) => unlockWorkOrder(store, acKey, documentTypeId),
      duplicateWorkOrder: (_, { acKey }, { store, user }) => duplicateWorkOrder(store, user, acKey),

      addWorkOrderReception: (_, { data }, { store }) => keepLine(store, 'RECEPTION', data),
      addWorkOrderReclamation: adding('RECLAMATION'),
      addWorkOrderService: adding('SERVICE'),
      addWorkOrderMaterial: adding('MATERIAL'),
      addWorkOrderSpec: (_, { data }, { store }) => keepWork(store, data),
      addWorkOrderImage: (_, { data }, { store }) => keepImage(store, data),

      deleteWorkOrderReception: removing('RECEPTION'),
      deleteWorkOrderReclamation: removing('RECLAMATION'),
      deleteWorkOrderService: removing('SERVICE'),
      deleteWorkOrderMaterial: removing('MATERIAL'),
      deleteWorkOrderSpec: (_, { acKey: key, anNo }, { store }) => {
        const { acKey } = openWorkOrder(store, key);
        return store.remove('VeskWorkOrderSpecQuery', { acKey, anNo }) ? { acKey, anNo } : null;
      },
      deleteWorkOrderImage: (_, { acKey: key, anKey }, { store }) => {
        const { acKey } = openWorkOrder(store, key);
        return store.remove('VeskWorkOrderImageQuery', { acLnkKey: acKey, anKey }) ? { acKey, anKey } : null;
      },

      saveSignedDocument: (_, { ackey, content, fileCategory, fileName }, { store }) =>
        keepSignedDocument(store, ackey, content, fileCategory, fileName),

      setTHeMoveItemFieldValue: (_, { fieldValue, ...field }, { store }) => {
        const { acKey, anNo } = field;
        if (!store.row('THeMoveItem', { acKey, anNo })) return false;
        return !!store.put('THeMoveItemFieldValue', { ...field }, { fieldValue });
      },
    },
  },

  routes: {
    'GET /api/WorkOrder/image': {
      answer({ store, url }) {
        const image = { acLnkKey: url.searchParams.get('acKey') ?? '', anKey: Number(url.searchParams.get('anKey')) };
        return fileAnswer(store.row('VeskWorkOrderImageQuery', image)?._AcPicture);
      },
    },
  },

  examples: {
    GetWorkOrder: (store) => ({ acKey: openOne(store) }),
    GetWorkOrderPDF: (store) => ({ acKey: store.row('THeMove', { acDocType: '8100', acVerifyStatus: stages.closed })?.acKey }),
    StartWorkOrder: (store) => ({
      docType: typeOf(store),
      data: { buyer: { acSubject: 'K00001', anRebate: 0 }, otherAcWorkers: ['Luka Jurić'], startingMileage: 0, endingMileage: 0 },
    }),
    UpdateWorkOrder: (store) => ({ update: { acKey: openOne(store), acNote: 'Nazvati prije dolaska.' } }),
    EndWorkOrder: (store) => ({ data: { acKey: openOne(store), startingMileage: 10, endingMileage: 25, signature: [37, 80, 68, 70] } }),
    UnlockWorkOrder: (store) => ({
      documentTypeId: typeOf(store),
      acKey: store.row('THeMove', { acDocType: '8100', acVerifyStatus: stages.closed })?.acKey,
    }),
    SaveSignedDocument: () => ({ content: [37, 80, 68, 70] }),
    DuplicateWorkOrder: (store) => ({ cKey: openOne(store) }),
    AddWorkOrderReception: (store) => ({ data: { acKey: openOne(store), acIdent: 'UPB-0001', anQty: 1, acSerialNo: 'PB24-100200' } }),
    AddWorkOrderReclamation: (store) => ({ data: { acKey: openOne(store), acIdent: 'USL-0101', quantity: 1 } }),
    AddWorkOrderService: (store) => ({ data: { acKey: openOne(store), acIdent: 'USL-0101', quantity: 1 } }),
    AddWorkOrderMaterial: (store) => ({ data: { acKey: openOne(store), acIdent: 'VIJ-0001', quantity: 8 } }),
    DeleteWorkOrderReception: (store) => lineOf(store, 'RECEPTION'),
    DeleteWorkOrderReclamation: (store) => lineOf(store, 'RECLAMATION'),
    DeleteWorkOrderService: (store) => lineOf(store, 'SERVICE'),
    DeleteWorkOrderMaterial: (store) => lineOf(store, 'MATERIAL'),
    DeleteWorkOrderSpec: (store) => ({ acKey: openOne(store), anNo: 1 }),
    DeleteWorkOrderImage: (store) => {
      const open = store.rows('THeMove', { where: { acDocType: ofService, adFieldDA: { eq: null } } }).map(({ acKey }) => acKey);
      const image = store.row('VeskWorkOrderImageQuery', { acLnkKey: open });
      return { acKey: image?.acLnkKey, anKey: image?.anKey };
    },
    getTHeMoveItemFieldValue: (store) => {
      const { acKey, anNo, fieldName } = store.row('THeMoveItemFieldValue', {}) ?? {};
      return { acKey, anNo, fieldName };
    },
    FindWorkOrderMaterialByBarcode: (store) => {
      const stocked = store.row('THeStock', { acWarehouse: 'SERVIS', anStock: { gt: 0 } });
      return { warehouse: 'SERVIS', barcode: store.row('THeSetItemExtItemSubj', { acIdent: { eq: stocked?.acIdent } })?.acCode };
    },
    WorkOrderMaterialsPaged: () => ({ warehouse: 'SERVIS', minStock: 0.01 }),
    WorkOrderBearerContacts: (store) => ({ buyer: store.row('THeSetSubjContact', { anNo: 1, acUserId: { eq: null } })?.acSubject }),
    NullWorkOrdersPaged: () => ({ anClerk: 1 }),
    WorkOrderDeviceHistory: () => ({ docTypes: ofService, serial: 'PB24' }),
    THeMoveWorkOrdersPaged: () => ({ docTypes: ofService, acWorker: 'Ana Kovačević' }),
    AddWorkOrderImage: (store) => ({ data: { acLnkKey: openOne(store), acName: 'Natpisna pločica', _AcPicture: [255, 216] } }),
    AddWorkOrderSpec: (store) => ({
      data: {
        acKey: openOne(store),
        ident: 'RAD-0001',
        worker: 'Luka Jurić',
        note: '',
        kilometers: 12,
        from: '2026-01-05T08:00:00Z',
        to: '2026-01-05T09:30:00Z',
        location: { longitude: 0, latitude: 0 },
      },
    }),
  },

  seed: seedWorkOrders,
};

const ofService = ['8000', '8100', '8200'];

const openOne = (store: Store) => store.row('THeMove', { acDocType: '8000', adFieldDA: { eq: null } })?.acKey;

/** A workshop keeps few of the company's articles; looking at these alone is quicker than asking every article for its stock. */
function inStock(store: Store, stock: unknown): Where {
  const { some: where } = (stock ?? {}) as { some?: Where };
  if (!where || store.count('THeStock', { where }) > 1000) return {};
  return { acIdent: store.rows('THeStock', { where }).map(({ acIdent }) => acIdent) };
}

type Text = { contains?: string };

/** The text that may stand in any of the fields by which articles are searched: their index is quicker than reading all articles. */
function searchedText({ or }: Where): string | undefined {
  const alternatives = (or ?? []) as { acIdent?: Text; acName?: Text; tHeSetItemExtItemSubj?: { some?: { acCode?: Text } } }[];
  const [text, ...others] = alternatives.map(
    ({ acIdent, acName, tHeSetItemExtItemSubj: codes }) => (acIdent ?? acName ?? codes?.some?.acCode)?.contains,
  );
  return others.every((other) => other === text) ? text : undefined;
}

const typeOf = (store: Store) => store.row('DocumentType', { type: '8100' })?.id;

function lineOf(store: Store, workOrderList: WorkOrderList) {
  const line = store.row('THeMoveItem', { workOrderList, acKeyNavigation: { adFieldDA: { eq: null } } });
  return { acKey: line?.acKey, anNo: line?.anNo };
}

function adding(list: WorkOrderList) {
  return (_: undefined, { data }: { data: SubmittingWorkOrderMaterialViewModelInput }, { store }: Context) => {
    const { quantity, note, ...line } = data;
    return keepLine(store, list, { ...line, anQty: quantity, acNote: note });
  };
}

function removing(list: WorkOrderList) {
  return (_: undefined, { acKey, anNo }: { acKey: string; anNo: number }, { store }: Context) => removeLine(store, list, acKey, anNo);
}
