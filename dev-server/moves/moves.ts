/*
 * Describes the documents that move goods for the dev server: how their tables join, which queries
 * and mutations work on them, sample arguments for trying these out, and the seeding. List
 * requests pass through asked, which turns the request's filters into conditions that must hold
 * together. Creating a document goes through createOnce, with the entry function chosen by the
 * expected e-invoice route. Several parts read meaning out of the document key itself, whose first
 * two characters are followed by four for the document type and then by the number, so its layout
 * must not change on its own.
 */
import { dayAt } from '../core/days.ts';
import { createOnce, type Domain, refuse } from '../core/domain.ts';
import type { ApplicationUser, DocumentType, THeMove, THeMovePagedParametrizedDtoInput } from '../core/rows.generated.ts';
import { chosen, type Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { inDays, inKeys, onShelf, searched, sorting } from '../documents/documentFilters.ts';
import { documentTypeWith, erpNumberOf, numberIn, readableKey } from '../documents/documentKeys.ts';
import { dispatchStatus } from '../einvoices/einvoices.ts';
import { seedCardPayments, seedFiscalData } from '../einvoices/fiscalSeeds.ts';
import { enterEInvoice, haltDispatches } from './eInvoiceEntry.ts';
import { enterMove, removeMoveLine } from './moveEntry.ts';
import { seedMoves } from './moveSeeds.ts';

/**
 * A line is known by its document's key together with its number. Joining on acKey alone would
 * give each line the serial numbers, excise rows and links of the whole document.
 */
const ofLine = { acKey: 'acKey', anNo: 'anNo' };

export const moves: Domain = {
  tables: {
    THeMove: {
      relations: {
        acIssuerNavigation: { acIssuer: 'acSubject' },
        acReceiverNavigation: { acReceiver: 'acSubject' },
        acPrsn3Navigation: { acPrsn3: 'acSubject' },
        acDeptNavigation: { acDept: 'acSubject' },
        acDeptOutNavigation: { acDeptOut: 'acSubject' },
        acPayMethodNavigation: { acPayMethod: 'acPayMethod' },
        acDeliveryNavigation: { acDelivery: 'acDelivery' },
        anClerkNavigation: { anClerk: 'anUserId' },
        anNoteClerkNavigation: { anNoteClerk: 'anUserId' },
        tHeMoveItem: { acKey: 'acKey' },
        tHeMovePaymentRecords: { acKey: 'tHeMoveAcKey' },
      },
      indexes: ['acDocType, acKey', 'adDate', 'acReceiver', 'acIssuer', 'acPhoneUID'],
    },
    THeMoveItem: {
      relations: {
        acKeyNavigation: { acKey: 'acKey' },
        acIdentNavigation: { acIdent: 'acIdent' },
        acVatcodeNavigation: { acVatcode: 'acVatcode' },
        tHeMoveItemSerialNo: ofLine,
        tHeMoveItemExciseOut: ofLine,
        tHeLinkMoveItemOrderItem: ofLine,
        tHeLinkMoveItemMoveItemAs: ofLine,
      },
      indexes: ['acIdent'],
    },
    THeMoveItemExciseOut: { relations: { acSetOfTaxNavigation: { acSetOfTax: 'acSetOfTax' } } },
    THeLinkMoveItemOrderItem: { relations: { aNavigation: { acSourceKey: 'acKey', anSourceNo: 'anNo' } }, indexes: ['acSourceKey'] },
    THeLinkMoveItemMoveItem: { relations: { aNavigation: { acSourceKey: 'acKey', anSourceNo: 'anNo' } }, indexes: ['acSourceKey'] },
    VHeMoveFiscalisation: { indexes: ['acKey'] },
  },

  resolvers: {
    BaseQuery: {
      // The caller's own where and the conditions from dto must both hold, so neither can widen
      // the other. An order given outright wins, and the sort fields of dto count only when it is
      // null or left out.
      tHeMovePagedParametrizedDto: (_, { where, order, after, first, dto }, { store, user }) =>
        store.page('THeMove', {
          after,
          first,
          where: { and: [where ?? {}, ...asked(store, user, dto ?? {})] },
          order: order ?? sorting(dto?.sortField, dto?.sortDescending),
        }),

      // Sorting by key and then by number keeps the lines of one document together and in their
      // own order when several documents are asked for at once.
      tHeMoveItem: (_, { where, scannedModifierChar }, { store }) =>
        store.rows('THeMoveItem', {
          where: { and: [where ?? {}, onShelf(scannedModifierChar)] },
          order: [{ acKey: 'ASC' }, { anNo: 'ASC' }],
        }),

      // Gives a slip only for a document with something to pay. An unknown key, an anForPay of 0
      // or null, and a type with the functionality APPROVALS all end in null.
      vOpMoveBank: (_, { acKey }, { store, user }) => {
        const move = store.row('THeMove', { acKey });
        const isCredited = !!store.row('DocumentType', { type: { eq: move?.acDocType }, functionality: 'APPROVALS' });
        return move?.anForPay && !isCredited ? paymentSlip(store, user, move) : null;
      },

      unlinkedDocumentCountFromDocumentTypePair: (_, { documentTypePairId }, { store }) => {
        // The next line reads pair without a check, so it relies on refuse not returning.
        const pair = store.row('DocumentTypePair', { id: documentTypePairId }) ?? refuse('Veza vrsta dokumenata ne postoji.');
        return countUnlinked(store, documentTypeWith(store, pair.fromId), documentTypeWith(store, pair.toId));
      },

      // Lists the articles that occur on documents of the same type from the last days, each once.
      // With existingInventoryCheckDays at 7 the period starts at dayAt of now and -7; without a
      // setting it starts today.
      existingInventoryIdents: (_, { documentId }, { store }) => {
        const { type, existingInventoryCheckDays } = documentTypeWith(store, documentId);
        const recent = { acDocType: type, adDate: { gte: dayAt(new Date(), -(existingInventoryCheckDays ?? 0)) } };
        return [...new Set(store.rows('THeMoveItem', { where: { acKeyNavigation: recent } }).map(({ acIdent }) => acIdent))];
      },

      // The app sends the text of a database query. It is never run: the invoice's key in it says what is wanted.
      executeSingleResultQuery: (_, { query }, { store }) => {
        // Takes the first run of two digits, four digits or capitals, and seven digits that stands
        // as a word of its own, such as 2533000000012. Text without such a key gives null, as does
        // a missing query.
        const [acKey] = /\b\d{2}[\dA-Z]{4}\d{7}\b/.exec(query ?? '') ?? [];
        if (!acKey) return null;
        // Several lines of an invoice can come from the same source document, so the set names
        // each source once: lines from A, A and B give two keys. An invoice without links gives an
        // empty text, not null.
        const notes = new Set(store.rows('THeLinkMoveItemMoveItem', { where: { acKey } }).map(({ acSourceKey }) => acSourceKey));
        return { column: { name: 'Dostavnice', type: 'nvarchar' }, value: [...notes].map(readableKey).join(', ') };
      },
    },

    BaseMutation: {
      // Only the route F2 goes to enterEInvoice; any other value, or none, goes to enterMove. The
      // entry is passed on as a callback, so createOnce can look at acPhoneUID before anything is
      // written.
      createMoveFromAnotherDocument(_, { dto }, { store, user }) {
        if (!dto) return refuse('Dokument je prazan.');
        const enter = dto.expectedEInvoiceRoute === 'F2' ? enterEInvoice : enterMove;
        return createOnce(store, 'THeMove', { acPhoneUID: dto.uID }, () => enter(store, user, dto));
      },

      removeTHeMoveItem: (_, { acKey, anNo }, { store }) => removeMoveLine(store, acKey, anNo),

      // A work order export is tried only when no move has the key, because ?? moves on only if
      // the first update gives back no row. The answer is true when either table had the document.
      verifyDocument: (_, { acKey }, { store }) =>
        !!(store.update('THeMove', { acKey }, { acVerifyStatus: 'T' }) ?? store.update('THfWoex', { acKey }, { acStatus: 'Z' })),
    },

    THeMove: {
      tHeMoveFiscalisation: ({ acKey }, _, { store }) => store.row('VHeMoveFiscalisation', { acKey }),
      eInvoiceStatus: ({ acKey }, _, { store }) => dispatchStatus(store, acKey),
    },

    THeMoveItem: {
      // The other way round: what was made from this line.
      tHeLinkMoveItemMoveItemANavigations: ({ acKey, anNo }, _, { store }) =>
        store
          .rows('THeLinkMoveItemMoveItem', { where: { acSourceKey: acKey, anSourceNo: anNo } })
          .map((link) => ({ acType: link.acType, acSourceKey: link.acKey, anSourceNo: link.anNo })),
    },
  },

  routes: { 'PUT /dispatches': haltDispatches },

  examples: {
    THeMoves: (store) => ({ acKeys: latest(store).map(({ acKey }) => acKey) }),
    THeMoveItems: (store) => ({ ackeys: latest(store).map(({ acKey }) => acKey), warehouse: 'SKL-ZG' }),
    // Picks a signed document that also has excise rows. If there is none, the key stays
    // undefined.
    THeMovePDF: (store) => ({
      ackey: store.rows('SignedDocument').find(({ acKey }) => store.row('THeMoveItemExciseOut', { acKey }))?.acKey,
    }),
    GetExistingInventoryIdents: (store) => ({ documentId: store.row('DocumentType', { type: '5000' })?.id }),
    // Starts from an order line of which nothing is delivered yet, and passes on its whole
    // quantity along with the key and number that link the new line to it.
    CreateMoveFromAnotherDocument(store) {
      const line = store.row('THeOrderItem', { anQtyDispDoc: 0, acKeyNavigation: { acDocType: '0100' } });
      return {
        dto: {
          documentType: store.row('DocumentType', { type: '3300' })?.id,
          originPantheonAcKey: line?.acKey,
          items: [{ originPantheonAnNo: line?.anNo, quantity: line?.anQty, price: 0, rebate1: 0, rebate2: 0, rebate3: 0, packQuantity: 0 }],
        },
      };
    },
    // The text only has to contain a key that the pattern in executeSingleResultQuery finds; its
    // table and column names play no part in the answer.
    peltoInvoiceAdditionalQueries: (store) => ({
      linksQuery: `select Dostavnice from Veze where acKey = '${store.row('THeLinkMoveItemMoveItem', {})?.acKey}'`,
    }),
  },

  seed(seeding) {
    seedMoves(seeding);
    seedFiscalData(seeding);
    seedCardPayments(seeding);
  },
};

const latest = (store: Store) => store.rows('THeMove', { order: { adDate: 'DESC' }, first: 3 });

/** The conditions of the list's filters; one that isn't set lets everything through. */
function asked(store: Store, user: ApplicationUser, dto: THeMovePagedParametrizedDtoInput): Where[] {
  const me = erpNumberOf(store, user.id);
  const texts = ['acKey', 'acNote', 'acDoc1', 'acDoc2', 'acIssuer', 'acReceiver', 'acPrsn3'];
  // The clerk may be responsible for either party, so one match is enough.
  const ownPartner = { or: [{ acReceiverNavigation: { anClerk: me } }, { acIssuerNavigation: { anClerk: me } }] };
  // Each entry is a separate condition, and the caller joins them with and. The key range and the
  // key list both speak of acKey, and the issuer and receiver are also asked about twice; within
  // one object the later property would replace the earlier one.
  return [
    {
      acDocType: chosen(dto.acDocTypes),
      acDelivery: chosen(dto.acDelivery),
      acDept: chosen(dto.acDept),
      acDeptOut: chosen(dto.acDeptOut),
      acVerifiedPrices: chosen(dto.acVerifiedPrices),
      acVerifyStatus: chosen(dto.acVerifyStatus),
      acIssuer: chosen(dto.acIssuer),
      acReceiver: chosen(dto.acReceiver),
      acPrsn3: chosen(dto.acPrsn3),
      anUserIns: dto.anUserIns,
      anClerk: dto.anClerk,
      adDate: inDays(dto.from, dto.to),
      acKey: inKeys(dto.fromAcKey, dto.toAcKey),
    },
    { acKey: chosen(dto.acKeys) },
    { acIssuer: chosen(dto.filterMovesByThisAcIssuer), acReceiver: chosen(dto.filterMovesByThisAcReceiver) },
    dto.showOnlyDocumentsWhereAnClerkIsOnReceiverOrIssuer ? ownPartner : {},
    dto.filterByCurrentUserIdIsAnSigner1 ? { anSigner1: { eq: me } } : {},
    searched(dto.search, texts, ['acIssuerNavigation', 'acReceiverNavigation', 'acPrsn3Navigation']),
    ...askedOfWorkOrders(store, user, dto),
  ];
}

function askedOfWorkOrders(store: Store, user: ApplicationUser, dto: THeMovePagedParametrizedDtoInput): Where[] {
  // Has three states: true asks for documents with a date in adFieldDA, false for those without
  // one, and a missing value sets no condition. A plain truth test would mix up the last two.
  const ended = dto.adFieldDAIsNotNull;
  // Reads the keys of the work orders that have entries of this worker, and offers them as the
  // list that acKey must be in. The list is built on each request, so new entries count at once.
  const workedBy = (acWorker: string | null | undefined) => ({
    acKey: store.rows('VeskWorkOrderSpecQuery', { where: { acWorker: { eq: acWorker ?? '' } } }).map(({ acKey }) => acKey),
  });
  const me = store.row('PantheonUser', { userId: user.id });
  const worker = dto.acWorker ? store.row('PantheonUser', { pantheonAcWorker: dto.acWorker }) : undefined;
  return [
    typeof ended === 'boolean' ? { adFieldDA: ended ? { neq: null } : { eq: null } } : {},
    // A work order is also found by the worker who has started it, before any work is entered.
    dto.acWorker ? { or: [workedBy(dto.acWorker), { anClerk: { eq: worker?.pantheonAnUserId ?? null } }] } : {},
    dto.showOnlyWOWhereCurrentUserSpecExists ? workedBy(me?.pantheonAcWorker) : {},
  ];
}

/** Documents of one type of which nothing has gone into a document of the other type yet; finished orders don't count. */
function countUnlinked(store: Store, from: DocumentType, to: DocumentType): number {
  const isOrder = from.functionality === 'ORDERS';
  // Orders and moves keep both their headers and their links in different tables, so the two names
  // must be chosen together. The links used are those in which a document of that kind is the
  // source.
  const [table, links] = isOrder ? ['THeOrder', 'THeLinkMoveItemOrderItem'] : ['THeMove', 'THeLinkMoveItemMoveItem'];
  // Table names can't be bound as parameters, so they come from the constants above, while both
  // types are bound. SQL counts characters from 1: substr(key, 3, 4) of 2533000000012 is 3300, the
  // same part that slice(2, 6) gives. One linked line is enough to count the whole document as
  // linked.
  const found = store.query<{ count: number }>(
    `SELECT count(*) count FROM ${table} source WHERE acDocType = ? ${isOrder ? "AND acStatus NOT IN ('5', '9')" : ''}
     AND NOT EXISTS (SELECT 1 FROM ${links} link WHERE link.acSourceKey = source.acKey AND substr(link.acKey, 3, 4) = ?)`,
    from.type,
    to.type,
  );
  return found[0]?.count ?? 0;
}

/**
 * Puts together the slip from the company as receiver and the document's receiver as payer. The
 * bank account is cut out of a free text after "IBAN: " and loses its spaces; when the text has
 * none, the field stays undefined.
 */
function paymentSlip(store: Store, user: ApplicationUser, { acKey, acReceiver, anForPay }: THeMove) {
  const company = store.row('CompanySettings', { id: user.companySettingsId });
  const payer = store.row('THeSetSubj', { acSubject: { eq: acReceiver } });
  const place = store.row('THeSetPostCode', { acPost: { eq: payer?.acPost ?? '' } });
  // Expects "street, postcode town". Without a comma and space the town is undefined, and anything
  // after a second one is dropped.
  const [street, town] = company?.pantheonCompanyAddress?.split(', ') ?? [];
  // The parts of the key are turned round, with the number first, then the type and the leading
  // two digits: 2533000000012 ends in -3300-25.
  const number = `${numberIn(acKey)}-${acKey?.slice(2, 6)}-${acKey?.slice(0, 2)}`;
  return {
    ackey: acKey,
    purposeText: `Plaćanje računa ${readableKey(acKey)}`,
    total: anForPay,
    payerNameAndSurname: payer?.acName2,
    payerAddress: payer?.acAddress,
    payerPostNumAndPlace: place ? `${place.acPost} ${place.acName}` : '',
    receiverName: company?.pantheonCompanyName,
    receiverAddress: street,
    receiverPostNumAndPlace: town,
    receiverBank: /IBAN: ([A-Z\d ]+)/.exec(company?.pantheonAcCompanyPrtTextB ?? '')?.[1]?.replaceAll(' ', ''),
    receiverCallOnNum: number,
  };
}
