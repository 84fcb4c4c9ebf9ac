import { dayAt } from '../core/days.ts';
import { type Domain, refuse, type Seeding } from '../core/domain.ts';
import type { VamoPhoneKeyValueStorageInput } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';

/** Copies of the drafts that lie on users' devices, so that a lost device loses nobody's work. */
export const storage: Domain = {
  tables: { VamoPhoneKeyValueStorage: { indexes: ['userId, id, updatedAt'] } },

  resolvers: {
    BaseQuery: {
      cloudBackedUpKeyValueStorageEntries: (_, __, { store, user }) =>
        store.rows('VamoPhoneKeyValueStorage', { where: { userId: user.id } }),

      cloudBackedUpKeyValueStorageCount: (_, { localIds }, { store, user }) => {
        const known = new Map(localIds.map((local) => [local?.key, local?.value ?? '']));
        const entries = store.query<{ id: string; updatedAt: string | null }>(
          'SELECT id, updatedAt FROM VamoPhoneKeyValueStorage WHERE userId = ?',
          user.id,
        );
        return entries.filter(({ id, updatedAt }) => !known.has(id) || (known.get(id) ?? '') < (updatedAt ?? '')).length;
      },
    },

    BaseMutation: {
      submitKeyValueStorageChangeLog: (_, { dto }, { store, user }) => {
        for (const entry of [...(dto.added ?? []), ...(dto.updated ?? [])]) if (entry) keep(store, user.id, entry);
        store.remove('VamoPhoneKeyValueStorage', { userId: user.id, id: (dto.deleted ?? []).filter(Boolean) });
        return true;
      },
      deleteAllCloudBackedUpKeyValueStorageEntries: (_, __, { store, user }) => {
        store.remove('VamoPhoneKeyValueStorage', { userId: user.id });
        return true;
      },
    },
  },

  seed: seedDrafts,
};

/** Keeps the newest version of an entry: the device on which somebody worked last is right. */
function keep(store: Store, userId: string, { id, ...entry }: VamoPhoneKeyValueStorageInput) {
  if (!id) return refuse('Zapis nema oznaku.');
  const [place, latest] = [{ userId, id }, entry.updatedAt ?? entry.createdAt];
  if (latest && store.row('VamoPhoneKeyValueStorage', { ...place, updatedAt: { gt: latest } })) return;
  store.remove('VamoPhoneKeyValueStorage', place);
  store.insert('VamoPhoneKeyValueStorage', { ...entry, ...place });
}

/** Two orders each that somebody began on another device, and one that they threw away. */
function seedDrafts({ store, random, today }: Seeding) {
  const customers = store.rows('THeSetSubj', { where: { acBuyer: 'T' }, first: 20 });
  const articles = store.rows('THeSetItem', { where: { acActive: 'T', acSetOfItem: '100' }, first: 50 });
  for (const type of store.rows('DocumentType', { where: { type: '0100', functionality: 'ORDERS' } })) {
    for (const [daysAgo, description] of [
      [9, ''],
      [2, 'Javiti rok isporuke'],
      [1, ''],
    ] as const) {
      const uid = random.uuid();
      const [createdAt, updatedAt] = [dayAt(today, -daysAgo, 9, 5), dayAt(today, -daysAgo, 9, 20)];
      const draft = {
        uid,
        description,
        docId: type.id,
        docType: type.type,
        docFunctionality: type.functionality,
        currency: 'EUR',
        dateTime: createdAt,
        localCreatedAt: createdAt,
        adDate: createdAt,
        isDirty: true,
        customer: random.pick(customers),
        items: random.some(articles, 3).map((article, index) => {
          const amounts = {
            quantity: random.between(1, 20),
            price: article.anSalePrice,
            packQuantity: 1,
            rebate1: 0,
            rebate2: 0,
            rebate3: 0,
          };
          return [index + 1, article, { originPantheonAnNo: 0, pantheonAcIdent: article.acIdent, ...amounts }, null, {}];
        }),
      };
      store.insert('VamoPhoneKeyValueStorage', {
        id: random.uuid(),
        userId: type.userId,
        key: uid,
        context: 'generic_documents',
        userDocId: type.id,
        isDeletable: true,
        value: [...Buffer.from(JSON.stringify(draft, (_, value) => value ?? undefined))],
        createdAt,
        updatedAt,
        deletedAt: daysAgo > 7 ? updatedAt : null,
      });
    }
  }
}
