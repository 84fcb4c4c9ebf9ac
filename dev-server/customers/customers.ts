import { type Domain, refuse } from '../core/domain.ts';
import type { THeSetSubjPagedParametrizedDtoInput } from '../core/rows.generated.ts';
import { chosen } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { documentTypes } from '../session/documentTypes.ts';
import { seedCustomers, unmarked } from './customerSeeds.ts';

export const customers: Domain = {
  tables: {
    THeSetSubj: {
      relations: {
        acPostNavigation: { acPost: 'acPost' },
        acPayerNavigation: { acPayer: 'acSubject' },
        anClerkNavigation: { anClerk: 'anUserId' },
        acPayMethodNavigation: { acPayMethod: 'acPayMethod' },
        tHeSetSubjContactAcSubjectNavigations: { acSubject: 'acSubject' },
      },
      indexes: ['acName2'],
    },
    THeSetSubjContact: { relations: { tHeSetSubjContactAddresses: { acSubject: 'acSubject', anNo: 'anNo' } }, indexes: ['acUserId'] },
  },

  resolvers: {
    BaseQuery: {
      tHeSetSubjPagedParametrizedDto: (_, { where, after, first, dto }, { store }) => {
        // Users who see only their own customers may see some colleagues' too.
        const clerks = dto?.anClerk == null ? [] : [dto.anClerk, ...(dto.anClerks ?? [])];
        const asked = {
          acFieldSa: chosen(dto?.acFieldSa),
          acBuyer: chosen(dto?.acBuyer),
          acSupplier: chosen(dto?.acSupplier),
          acWarehouse: chosen(dto?.acWarehouse),
          acDept: chosen(dto?.acDept),
          acSubject: chosen(dto?.acSubject),
          acPayer: chosen(dto?.acPayer),
          acSkis: chosen(dto?.byAcSkis),
        };
        const ofPrefix = dto?.byPrefix ? { acSubject: { startsWith: dto.byPrefix } } : {};
        const ofClerks = clerks.length ? { or: [{ anClerk: clerks }, { acPayerNavigation: { anClerk: clerks } }] } : {};
        return store.page('THeSetSubj', {
          after,
          first,
          order: { acName2: 'ASC' },
          where: { and: [where ?? {}, asked, ofPrefix, ofClerks, isOwnPlace(dto) ? { acWarehouse: 'T' } : {}] },
        });
      },
    },

    BaseMutation: {
      addSubject: (_, { add: { docId: _document, ...given } }, { store }) => {
        const acSubject = given.acSubject.trim() || nextCode(store, given.acSkis?.trim() || 'K');
        if (store.row('THeSetSubj', { acSubject })) refuse(`Partner sa šifrom ${acSubject} već postoji.`);
        addCompany(store, acSubject);
        return store.insert('THeSetSubj', { ...unmarked, ...given, acSubject, acPayer: acSubject, acPriceRate: '1' });
      },

      updateSubject: (_, { update: { acSubject, acEmail, ...changes } }, { store }) => {
        if (typeof acEmail === 'string') keepEmail(store, acSubject, acEmail);
        return store.update('THeSetSubj', { acSubject }, { ...changes, anDaysForPayment: changes.anDaysForPayment ?? undefined });
      },

      updateSubjectGeolocation: (_, { acSubject, ...position }, { store }) => !!store.update('THeSetSubj', { acSubject }, position),

      addTHeSetSubjContact: (_, { dto }, { store }) => {
        if (!store.row('THeSetSubj', { acSubject: dto.acSubject ?? '' })) refuse('Partner ne postoji.');
        const last = store.row('THeSetSubjContact', { acSubject: dto.acSubject }, { anNo: 'DESC' });
        return store.insert('THeSetSubjContact', { acActive: 'T', ...dto, anNo: (last?.anNo ?? 0) + 1, anUserId: nextUserId(store) });
      },

      updateTHeSetSubjContact: (_, { anQId, dto: { acSubject: _owner, ...changes } }, { store }) =>
        store.update('THeSetSubjContact', { anQid: anQId }, changes),

      deleteTHeSetSubjContact: (_, { anQId }, { store }) => {
        const contact = store.row('THeSetSubjContact', { anQid: anQId, anNo: { neq: 0 }, acUserId: { eq: null } });
        if (!contact) return false;
        store.remove('THeSetSubjContactAddress', { acSubject: contact.acSubject, anNo: contact.anNo });
        return store.remove('THeSetSubjContact', { anQid: anQId }) > 0;
      },

      addTHeSetSubjContactAddress: (_, { dto }, { store }) => {
        if (!store.row('THeSetSubjContact', { acSubject: dto.acSubject ?? '', anNo: dto.anNo })) refuse('Kontakt ne postoji.');
        return store.insert('THeSetSubjContactAddress', dto);
      },

      updateTHeSetSubjContactAddress: (_, { anQId, dto }, { store }) => store.update('THeSetSubjContactAddress', { anQid: anQId }, dto),

      deleteTHeSetSubjContactAddress: (_, { anQId }, { store }) => store.remove('THeSetSubjContactAddress', { anQid: anQId }) > 0,
    },
  },

  examples: {
    AddSubject: () => ({ add: { acSubject: '', acName2: 'Nova gradnja d.o.o.', acBuyer: 'T' } }),
    AddTHeSetSubjContact: () => ({ dto: { acSubject: 'K00001', acName: 'Ana', acSurname: 'Marić', acFunction: 'Nabava' } }),
    AddTHeSetSubjContactAddress: () => ({ dto: { acSubject: 'K00001', anNo: 0, acType: '5', acPhone: '+385 91 555 1234', acNote: '' } }),
    DeleteTHeSetSubjContact: (store) => ({ anQId: store.row('THeSetSubjContact', { anNo: 1, acUserId: { eq: null } })?.anQid }),
    DeleteTHeSetSubjContactAddress: (store) => ({ anQId: store.row('THeSetSubjContactAddress', {})?.anQid }),
    getSubjektSKIS: () => ({ codes: ['GR', 'IN'] }),
    THeSetSubjContactForSubject: (store) => ({ acSubject: store.row('THeSetSubjContact', { anNo: 1, acUserId: { eq: null } })?.acSubject }),
    UpdateSubject: () => ({ update: { acSubject: 'K00001', acEmail: 'nabava@nova-gradnja.example', anDaysForPayment: 30 } }),
    UpdateTHeSetSubjContact: (store) => ({ anQId: store.row('THeSetSubjContact', { anNo: 1 })?.anQid, dto: { acFunction: 'Uprava' } }),
    UpdateTHeSetSubjContactAddress: (store) => ({
      anQId: store.row('THeSetSubjContactAddress', {})?.anQid,
      dto: { acType: '1', acPhone: '+385 1 555 1234', acNote: '' },
    }),
  },

  seed: seedCustomers,
};

/** Whether only the company's own warehouses stand in this role on documents of these types: they issue what goes out, and receive what comes in. */
function isOwnPlace(dto: THeSetSubjPagedParametrizedDtoInput | null | undefined): boolean {
  const kinds = (codes: string[] | null | undefined) =>
    documentTypes.flatMap(({ type, functionality }) => (codes?.includes(type) ? functionality : []));
  const isReceived = (kind: string) => kind === 'WAREHOUSE_RECEIPT' || kind === 'TRANSFER';
  return kinds(dto?.acIssuerInDocTypes).some((kind) => kind !== 'WAREHOUSE_RECEIPT') || kinds(dto?.acReceiverInDocTypes).some(isReceived);
}

/** A prefix and five digits; other codes that people have typed don't count. */
function nextCode(store: Store, prefix: string): string {
  const [last] = store.query<{ code: string | null }>(
    'SELECT max(acSubject) code FROM THeSetSubj WHERE acSubject GLOB ?',
    `${prefix}[0-9][0-9][0-9][0-9][0-9]`,
  );
  return prefix + String(Number(last?.code?.slice(prefix.length) ?? 0) + 1).padStart(5, '0');
}

const nextUserId = (store: Store) => (store.row('THeSetSubjContact', {}, { anUserId: 'DESC' })?.anUserId ?? 0) + 1;

/** The company itself is the first among its contacts. */
const addCompany = (store: Store, acSubject: string) =>
  store.insert('THeSetSubjContact', { acSubject, anNo: 0, anUserId: nextUserId(store), acActive: 'T' });

/** A customer's own e-mail address belongs to the company among their contacts. */
function keepEmail(store: Store, acSubject: string, acPhone: string) {
  const email = { acSubject, anNo: 0, acType: 'E' };
  const known = store.row('THeSetSubjContactAddress', email);
  if (known) return store.update('THeSetSubjContactAddress', { anQid: known.anQid }, { acPhone });
  if (!acPhone) return;
  if (!store.row('THeSetSubjContact', { acSubject, anNo: 0 })) addCompany(store, acSubject);
  store.insert('THeSetSubjContactAddress', { ...email, acPhone, acNote: '' });
}
