/*
 * Describes orders for the dev server: their joins, the filtered list, entering a whole order,
 * adding or removing a single line, and sample arguments. Both ways of adding lines go through
 * enteredLine, which finds the article and settles the price, so a line comes out the same either
 * way. The header's amounts are derived from the stored lines by sumUp, which has to run after
 * each change to them; entering, adding and removing all end with it.
 */
import { roundToCents } from '../../src/text/round.ts';
import { agreedPrice, type Sale } from '../articles/agreedPrice.ts';
import { daysAfter } from '../core/days.ts';
import { createOnce, type Domain, refuse } from '../core/domain.ts';
import type {
  ApplicationUser,
  CreateGenericDocumentDtoInput,
  CreateGenericDocumentItemDtoInput,
  THeOrder,
} from '../core/rows.generated.ts';
import { chosen } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { documentAmounts } from '../documents/documentAmounts.ts';
import { inDays, inKeys, onShelf, sorting } from '../documents/documentFilters.ts';
import { erpNumberOf, nextKey } from '../documents/documentKeys.ts';
import { typeOfEntry } from '../documents/entry.ts';
import { orderLine } from './orderLine.ts';
import { seedOrders } from './orderSeeds.ts';

export const orders: Domain = {
  tables: {
    THeOrder: {
      relations: {
        acConsigneeNavigation: { acConsignee: 'acSubject' },
        acReceiverNavigation: { acReceiver: 'acSubject' },
        warehouse: { acWarehouse: 'acSubject' },
        anClerkNavigation: { anClerk: 'anUserId' },
        acPayMethodNavigation: { acPayMethod: 'acPayMethod' },
        acDeliveryNavigation: { acDelivery: 'acDelivery' },
        acStatusNavigation: { acDocType: 'acDocType', acStatus: 'acStatus' },
        tHeOrderItem: { acKey: 'acKey' },
      },
      indexes: ['acDocType, acKey', 'adDate', 'acPhoneUID'],
    },
    THeOrderItem: { relations: { acIdentNavigation: { acIdent: 'acIdent' }, acKeyNavigation: { acKey: 'acKey' } } },
  },

  resolvers: {
    BaseQuery: {
      tHeOrderPagedParametrizedDto: (_, { where, after, first, dto }, { store }) => {
        const period = inDays(dto?.from, dto?.to);
        const [clerk, noteClerk] = [dto?.showOnlyDocumentsWhereAnClerkIs, dto?.showOnlyDocumentsWhereAnNoteClerkIs];
        // Each filter that is set adds one condition and an unset one adds an empty list, which
        // flat removes. The result holds none, one or two conditions.
        const clerks = [clerk ? { anClerk: clerk } : [], noteClerk ? { anNoteClerk: noteClerk } : []].flat();
        // The period applies to one date only, the delivery deadline if useDeliveryDeadline is set
        // and the order's date otherwise. The computed key at the end decides whether an order
        // must match both clerk conditions or just one; anClerk above is a separate filter that
        // holds in either case.
        const asked = {
          acDept: chosen(dto?.acDept),
          acDelivery: chosen(dto?.acDelivery),
          acReceiver: chosen(dto?.acReceiver),
          acConsignee: chosen(dto?.acConsignee),
          acWarehouse: chosen(dto?.filterOrdersByThisAcWarehouse),
          anClerk: dto?.anClerk,
          acKey: inKeys(dto?.fromAcKey, dto?.toAcKey),
          acStatus: { eq: chosen(dto?.acStatus), in: chosen(dto?.acStatusIn), nin: chosen(dto?.acStatusNotIn) },
          ...(dto?.useDeliveryDeadline ? { adDeliveryDeadline: period } : { adDate: period }),
          ...(dto?.scannedModifierChar && { tHeOrderItem: { some: onShelf(dto.scannedModifierChar) } }),
          [dto?.showAnClerkAndAnNoteClerkIsOROperation ? 'or' : 'and']: clerks,
        };
        return store.page('THeOrder', {
          after,
          first,
          where: { and: [where ?? {}, asked] },
          order: sorting(dto?.sortField, dto?.sortDescending),
        });
      },

      // The order may arrive as one object, a list or nothing; wrapping and flattening makes a
      // list of all three.
      tHeOrderItem: (_, { where, order, scannedModifierChar }, { store }) =>
        store.rows('THeOrderItem', { where: { and: [where ?? {}, onShelf(scannedModifierChar)] }, order: [order ?? []].flat() }),
    },

    BaseMutation: {
      // The uID that createOnce is given for acPhoneUID is the one enterOrder stores in that
      // column. The two must stay the same for an order to be found again by it.
      createOrderFromGenericDocument: (_, { dto }, { store, user }) =>
        dto ? createOnce(store, 'THeOrder', { acPhoneUID: dto.uID }, () => enterOrder(store, user, dto)) : refuse('Narudžba je prazna.'),

      addSingleTHeOrderItem: (_, { acKey, item }, { store }) => {
        const order = store.row('THeOrder', { acKey }) ?? refuse('Narudžba ne postoji.');
        const last = store.row('THeOrderItem', { acKey }, { anNo: 'DESC' });
        const added = store.insert('THeOrderItem', {
          acKey,
          anNo: (last?.anNo ?? 0) + 1,
          ...enteredLine(store, item, saleOf(store, order)),
        });
        // The new line must be stored by now, because the amounts are read back from the table.
        sumUp(store, acKey);
        return added;
      },

      removeTHeOrderItem: (_, { acKey, anNo }, { store }) => {
        const line = store.row('THeOrderItem', { acKey, anNo });
        // Any delivered quantity other than 0 blocks the removal, even if only part of the line
        // has gone out. A line that doesn't exist isn't an error and gives false below.
        if (line?.anQtyDispDoc) refuse('Stavka je već isporučena i ne može se obrisati.');
        if (!line) return false;
        store.remove('THeOrderItem', { acKey, anNo });
        sumUp(store, acKey);
        return true;
      },
    },
  },

  examples: {
    THeOrders: (store) => ({ acKeys: latest(store).map(({ acKey }) => acKey) }),
    THeOrderItems: (store) => ({ ackeys: latest(store).map(({ acKey }) => acKey), warehouse: 'SKL-ZG' }),
    THeOrderPDF: (store) => ({ ackey: latest(store)[0]?.acKey }),
    // Needs a line with nothing delivered, since the mutation refuses others. The empty object
    // keeps the destructuring from failing when there is no such line.
    RemoveTHeOrderItem: (store) => {
      const { acKey, anNo } = store.row('THeOrderItem', { anQtyDispDoc: 0 }) ?? {};
      return { acKey, anNo };
    },
    // The price of 0 makes enteredLine look up the agreed price, and the empty payer makes
    // enterOrder fall back to the receiver.
    CreateOrderFromGenericDocument(store) {
      const today = new Date().toISOString();
      const pantheonAcIdent = store.row('THeSetItem', { acActive: 'T' })?.acIdent;
      return {
        dto: {
          documentType: store.row('DocumentType', { type: '0100' })?.id,
          pantheonReceiverAcSubject: store.row('THeSetSubj', { acBuyer: 'T' })?.acSubject,
          items: [{ pantheonAcIdent, quantity: 5, price: 0, rebate1: 0, rebate2: 0, rebate3: 0, packQuantity: 0, note: '' }],
          pantheonPayerAcSubject: '',
          deliveryDeadlineDays: 3,
          zKI: '',
          fiscalInternalNumber: '',
          fiscalBaseAmount: 0,
          fiscalTotal: 0,
          printTime: today,
          documentDate: today,
          adDate: today,
          adDateDue: today,
          fiscalYear: new Date().getFullYear(),
        },
      };
    },
  },

  seed: seedOrders,
};

const latest = (store: Store) => store.rows('THeOrder', { order: { adDate: 'DESC' }, first: 3 });

/**
 * Stores the lines first, then a header without amounts, and lets sumUp fill these in.
 */
function enterOrder(store: Store, user: ApplicationUser, entry: CreateGenericDocumentDtoInput): THeOrder {
  const type = typeOfEntry(store, entry, 'ORDERS');
  const acKey = nextKey(store, 'THeOrder', type.type, entry.fiscalYear, entry.fiscalSequenceNumber);
  // The same three facts that saleOf reads from a stored header, taken from the entry because
  // there is no header yet.
  const sale = { acSubject: entry.pantheonReceiverAcSubject, acWarehouse: entry.pantheonAcWarehouse, type };
  const lines = entry.items.flatMap((item) => (item ? enteredLine(store, item, sale) : []));
  store.insertAll(
    'THeOrderItem',
    lines.map((line, index) => ({ acKey, anNo: index + 1, ...line })),
  );
  const erpNumber = erpNumberOf(store, user.id);
  // A negative number of days counts as 0, so the deadline can't fall before the order's date.
  const anDeliveryDays = Math.max(0, entry.deliveryDeadlineDays);
  store.insert('THeOrder', {
    acKey,
    acDocType: type.type,
    acStatus: '1',
    acNote: entry.note,
    acConsignee: entry.pantheonPayerAcSubject || entry.pantheonReceiverAcSubject,
    acReceiver: entry.pantheonReceiverAcSubject,
    acWarehouse: entry.pantheonAcWarehouse,
    acDept: type.filterByAcDept ?? 'VP',
    acDelivery: entry.pantheonAcDelivery,
    acPayMethod: entry.pantheonAcPayMethod,
    acCurrency: 'EUR',
    acContactPrsn: entry.contact,
    acDoc1: entry.originalDocumentNumber,
    adDateDoc1: entry.originalDocumentDate,
    acDoc2: entry.originalDocument2Number,
    adDateDoc2: entry.originalDocument2Date,
    adDate: entry.adDate,
    anDaysForValid: 30,
    adDateValid: daysAfter(entry.adDate, 30),
    anDeliveryDays,
    adDeliveryDeadline: daysAfter(entry.adDate, anDeliveryDays),
    anClerk: erpNumber,
    anNoteClerk: erpNumber,
    acPhoneUID: entry.uID,
  });
  // The header must exist by now, as sumUp updates it and gives back the row with its amounts.
  return sumUp(store, acKey);
}

/**
 * Rebuilds the terms of sale from the stored header, so that a line added later is priced for the
 * same partner, warehouse and document type as the order.
 */
const saleOf = (store: Store, { acReceiver, acWarehouse, acDocType }: THeOrder): Sale => ({
  acSubject: acReceiver,
  acWarehouse,
  type: store.row('DocumentType', { type: { eq: acDocType } }),
});

function enteredLine(store: Store, { pantheonAcIdent, ...item }: CreateGenericDocumentItemDtoInput, sale: Sale) {
  // Spaces around the article's code are ignored. Without an article there is no name, unit or
  // price to go on, so the entry is refused.
  const article = store.row('THeSetItem', { acIdent: { eq: pantheonAcIdent?.trim() } }) ?? refuse(`Artikl ${pantheonAcIdent} ne postoji.`);
  // A price of 0 counts as not given and is replaced by the agreed one, which is why || stands
  // here and not ??. The rebates are taken as entered, and either price is rounded to cents before
  // the amounts are worked out.
  const terms = {
    anQty: item.quantity,
    anPrice: roundToCents(item.price || agreedPrice(store, article, sale)),
    anRebate1: item.rebate1,
    anRebate2: item.rebate2,
    anRebate3: item.rebate3,
  };
  return { ...orderLine(article, terms), acNote: item.note, anPackQty: item.packQuantity };
}

/**
 * Works from all stored lines instead of adding a difference, so repeating it does no harm. The
 * cast holds only if the order exists; enterOrder, which uses the result, has just inserted it.
 */
const sumUp = (store: Store, acKey: string) =>
  store.update('THeOrder', { acKey }, documentAmounts(store.rows('THeOrderItem', { where: { acKey } }))) as THeOrder;
