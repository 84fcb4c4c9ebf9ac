/*
 * Serves the THfWoex documents and their item lines: paged reads with many filters, entry of a
 * document from another one, and removal of a single item. An entry passes from the mutation
 * through createOnce into enterWoex, which settles the key, clears what stands under it, writes
 * the lines by enterLine and the header last. Items belong to a header by acKey, serial numbers to
 * an item by acKey and anNo, so both parts of the key have to agree between the tables.
 */
import { withoutNulls } from '../../src/server/withoutNulls.ts';
import { createOnce, type Domain, refuse } from '../core/domain.ts';
import type {
  ApplicationUser,
  CreateGenericDocumentFromAnotherDtoInput,
  CreateGenericDocumentFromAnotherItemDtoInput,
  THfWoex,
  THfWoexItem,
} from '../core/rows.generated.ts';
import { chosen } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { inDays, inKeys, onShelf, searched, sorting } from '../documents/documentFilters.ts';
import { erpNumberOf, nextKey } from '../documents/documentKeys.ts';
import { typeOfEntry } from '../documents/entry.ts';
import { seedWoex } from './woexSeeds.ts';

export const woex: Domain = {
  tables: {
    THfWoex: {
      relations: {
        acIdentNavigation: { acIdent: 'acIdent' },
        acConsigneeNavigation: { acConsignee: 'acSubject' },
        acReceiverNavigation: { acReceiver: 'acSubject' },
        acDeptNavigation: { acDept: 'acSubject' },
        tHfWoexItems: { acKey: 'acKey' },
      },
      indexes: ['acDocType, acKey', 'acKey', 'adDate', 'acPhoneUID'],
    },
    THfWoexItem: {
      relations: { acIdentNavigation: { acIdent: 'acIdent' }, tHfWoexItemSerialNos: { acKey: 'acKey', anNo: 'anNo' } },
    },
  },

  resolvers: {
    BaseQuery: {
      // The list of acKeys stands in a condition of its own because the range from inKeys already
      // takes the acKey property of the first object. Joined by "and", a document must satisfy
      // both.
      tHfWoexPagedParametrized: (_, { after, first, ...asked }, { store }) =>
        store.page('THfWoex', {
          after,
          first,
          where: {
            and: [
              {
                acDocType: chosen(asked.acDocTypes),
                acDept: chosen(asked.acDept),
                acStatus: chosen(asked.acStatus),
                acReceiver: chosen(asked.acReceiver),
                acConsignee: chosen(asked.acConsignee),
                anUserIns: asked.anUserIns,
                adDate: inDays(asked.from, asked.to),
                acKey: inKeys(asked.fromAcKey, asked.toAcKey),
              },
              { acKey: chosen(asked.acKeys) },
              searched(asked.search, ['acKey', 'acNote', 'acIdent'], ['acConsigneeNavigation', 'acReceiverNavigation']),
            ],
          },
          order: sorting(asked.sortField, asked.sortDescending),
        }),

      tHfWoexItem: (_, { where, scannedModifierChar }, { store }) =>
        store.rows('THfWoexItem', {
          where: { and: [where ?? {}, onShelf(scannedModifierChar)] },
          order: [{ acKey: 'ASC' }, { anNo: 'ASC' }],
        }),
    },

    BaseMutation: {
      // The uID that createOnce gets here is the one that enterWoex writes into acPhoneUID on
      // insert, so the two must stay in step.
      createWoexFromAnotherDocument: (_, { dto }, { store, user }) =>
        dto ? createOnce(store, 'THfWoex', { acPhoneUID: dto.uID }, () => enterWoex(store, user, dto)) : refuse('Dokument je prazan.'),

      removeTHfWoexItem: (_, { acKey, anNo }, { store }) => {
        // Serial numbers go with their line. The answer depends on the line alone, and the other
        // lines keep their numbers: of 1, 2 and 3, removing 2 leaves 1 and 3.
        store.remove('THfWoexItemSerialNo', { acKey, anNo });
        return store.remove('THfWoexItem', { acKey, anNo }) > 0;
      },
    },
  },

  examples: {
    THfWoexs: (store) => ({ acKeys: latest(store).map(({ acKey }) => acKey) }),
    THfWoexItems: (store) => ({ ackeys: latest(store).map(({ acKey }) => acKey), warehouse: 'SKL-ZG' }),
    THfWoexPDF: (store) => ({ ackey: store.row('SignedDocument', { acKey: store.rows('THfWoex').map(({ acKey }) => acKey) })?.acKey }),
    RemoveTHfWoexItem: (store) => {
      // The empty object lets the destructuring work when there are no items; both values are then
      // undefined.
      const { acKey, anNo } = store.row('THfWoexItem', {}) ?? {};
      return { acKey, anNo };
    },
    CreateWoexFromAnotherDocument: (store) => ({ dto: { documentType: store.row('DocumentType', { type: '7000' })?.id } }),
  },

  seed: seedWoex,
};

const latest = (store: Store) => store.rows('THfWoex', { order: { adDate: 'DESC' }, first: 3 });

function enterWoex(store: Store, user: ApplicationUser, entry: CreateGenericDocumentFromAnotherDtoInput): THfWoex {
  const type = typeOfEntry(store, entry, 'WOEX');
  const adDate = entry.adDate ?? entry.documentDate ?? new Date().toISOString();
  // An existing document is looked up only when updateExisting is set. If none is found, the entry
  // goes on as a new document with a new key.
  const changed = entry.updateExisting ? store.row('THfWoex', { acKey: { eq: entry.originPantheonAcKey } }) : undefined;
  // Without a fiscal year the key takes the year of the document's date, so an entry dated in June
  // 2021 is numbered in 2021 whenever it is entered.
  const acKey = changed?.acKey ?? nextKey(store, 'THfWoex', type.type, entry.fiscalYear ?? new Date(adDate).getFullYear());
  store.remove('THfWoexItem', { acKey });
  store.remove('THfWoexItemSerialNo', { acKey });
  const items = withoutNulls(entry.items);
  for (const [index, item] of items.entries()) enterLine(store, { acKey, anNo: index + 1 }, item);

  // The first line is the product, the lines below are what it is made of.
  const [product] = items;
  // These fields are shared by update and insert. Without items the product is undefined, and so
  // are acIdent and both quantities.
  const header: Partial<THfWoex> = {
    acDocType: type.type,
    acIdent: product?.pantheonAcIdent,
    anPlanQty: product?.quantity,
    anProducedQty: product?.quantity,
    acNote: entry.note,
    // Unlike an order, such a document calls the one who pays its receiver.
    acConsignee: entry.pantheonReceiverAcSubject,
    acReceiver: entry.pantheonPayerAcSubject || entry.pantheonReceiverAcSubject,
    acDept: type.filterByAcDept ?? 'PRO',
    adDate,
  };
  // A changed document keeps its acPhoneUID, acStatus, anPriority and anUserIns, since the header
  // contains none of them.
  if (changed) return store.update('THfWoex', { acKey }, header) as THfWoex;
  const anUserIns = erpNumberOf(store, user.id);
  return store.insert('THfWoex', { acKey, acPhoneUID: entry.uID, acStatus: 'P', anPriority: 5, anUserIns, ...header });
}

function enterLine(store: Store, line: Pick<THfWoexItem, 'acKey' | 'anNo'>, item: CreateGenericDocumentFromAnotherItemDtoInput) {
  const acIdent = item.pantheonAcIdent?.trim();
  const article = store.row('THeSetItem', { acIdent: { eq: acIdent } }) ?? refuse(`Artikl ${acIdent} ne postoji.`);
  // A price of 0 counts as not given, as an empty one does, and the article's anRtPrice is used.
  store.insert('THfWoexItem', {
    ...line,
    acIdent,
    acUm: article.acUm,
    acNote: item.note,
    anPlanQty: item.quantity,
    anQty: item.quantity,
    anPrice: item.price || article.anRtPrice,
    anRebate: item.rebate1,
  });
  for (const serial of item.serialNumbers ?? [])
    if (serial) store.insert('THfWoexItemSerialNo', { ...line, acSerialNo: serial.serialNumber, anQty: serial.quantity });
}
