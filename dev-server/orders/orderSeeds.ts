/*
 * Makes up sample orders for each document type that is an order, spread over past workdays.
 * Headers and lines are gathered in memory first, so that a large order can be added and one
 * header altered before anything is stored. Reservations are settled only as the lines are
 * inserted, against the stock rows present then, so the stock has to be seeded earlier.
 */
import { dayAt, enteredAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { THeOrder, THeOrderItem } from '../core/rows.generated.ts';
import { documentAmounts } from '../documents/documentAmounts.ts';
import { keyGiver, sampleMaterial } from '../documents/documentSeeds.ts';
import { documentTypes } from '../session/documentTypes.ts';
import { orderLine } from './orderLine.ts';
import { orderStatuses, reserveStock } from './orderProgress.ts';

export function seedOrders(seeding: Seeding) {
  const { store, random, today } = seeding;
  const material = sampleMaterial(seeding);
  const nextKey = keyGiver();
  const headers: Partial<THeOrder>[] = [];
  const items: Partial<THeOrderItem>[] = [];

  for (const { type, functionality, pantheonDirection } of documentTypes) {
    if (functionality !== 'ORDERS') continue;
    // The stages are stored per document type, because an order finds its status by acDocType and
    // acStatus together.
    store.insertAll(
      'TPaSetDocTypeStat',
      orderStatuses.map((status) => ({ acDocType: type, ...status })),
    );
    const partners = pantheonDirection === 'IN' ? material.suppliers : material.buyers;
    for (const age of material.workdays(240)) {
      const partner = random.pick(partners);
      const adDate = dayAt(today, -age);
      const acKey = nextKey(type, adDate);
      // Drawn once per order, so that the header and the progress of all its lines tell the same
      // story.
      const acStatus = statusAfter(age);
      const lines = material.lines(1, 7, partner).map(({ article, terms }, index) => ({
        acKey,
        anNo: index + 1,
        ...orderLine(article, terms),
        ...progress(acStatus, terms.anQty, index),
      }));
      items.push(...lines);
      // Drawn ahead of the header because two dates there need it. An order of age 10 with 3
      // delivery days was due 7 days ago; with status 5 it was delivered 8 days ago.
      const anDeliveryDays = random.pick([1, 2, 3, 5, 7]);
      // Four orders in ten go to clerk 1, and so do those of partners without a clerk.
      const clerk = random.percent(40) ? 1 : (partner.anClerk ?? 1);
      headers.push({
        acKey,
        acDocType: type,
        acStatus,
        acNote: material.note(),
        acConsignee: partner.acPayer || partner.acSubject,
        acReceiver: partner.acSubject,
        acWarehouse: 'SKL-ZG',
        acDept: 'VP',
        acDelivery: random.pick(['DOST', 'DOST', 'OSOB', 'KURIR', 'LIN-ZG', 'LIN-DA']),
        acPayMethod: partner.acPayMethod,
        acCurrency: 'EUR',
        acDoc1: random.percent(50) ? `NAR-${random.between(100, 999)}/${new Date(adDate).getFullYear()}` : '',
        adDateDoc1: dayAt(today, -age - 1),
        adDate,
        adTimeIns: enteredAt(today, -age, random.between(7, 15), random.between(0, 59)),
        anDaysForValid: 30,
        adDateValid: dayAt(today, 30 - age),
        anDeliveryDays,
        adDeliveryDeadline: dayAt(today, anDeliveryDays - age),
        adDeliveryDate: acStatus === '5' ? dayAt(today, -Math.max(0, age - 2)) : dayAt(today, anDeliveryDays - age),
        anClerk: clerk,
        anNoteClerk: random.pick([clerk, 3]),
        ...documentAmounts(lines),
      });
    }
  }
  // Has to follow the loop, since it copies an order made there, and precede the inserts below.
  addLargeOrder();
  // One order says nothing of how the goods get there.
  const withoutDelivery = headers.findLast(({ acDocType, acStatus }) => acDocType === '0110' && acStatus === '1');
  if (withoutDelivery) withoutDelivery.acDelivery = '';
  store.insertAll('THeOrder', headers);
  // Lines are served in the order of the array, so earlier orders get scarce stock first.
  store.insertAll('THeOrderItem', items.map(withReservation));

  /** For a building site: hundreds of lines. */
  function addLargeOrder() {
    const like = headers.findLast(({ acDocType }) => acDocType === '0100');
    if (!like?.adDate || material.goods.length < 250) return;
    const acKey = nextKey('0100', like.adDate);
    const partner = material.buyers.find(({ acSubject }) => acSubject === like.acReceiver);
    // The index runs on across both lists, so no anNo is given twice even though an article may
    // come up in each.
    const lines = [...material.lines(250, 250, partner), ...material.lines(250, 250, partner)].map(({ article, terms }, index) => ({
      acKey,
      anNo: index + 1,
      ...orderLine(article, terms),
      anQtyDispDoc: 0,
      anReserved: 0,
    }));
    items.push(...lines);
    // The copied header keeps its partner and dates, but key, status, note and amounts must be
    // replaced, or they would belong to the smaller order.
    headers.push({ ...like, acKey, acStatus: '1', acNote: 'Oprema za cijelo gradilište.', ...documentAmounts(lines) });
  }

  /** No more can be kept for an order than lies there and isn't kept for others. */
  function withReservation(line: Partial<THeOrderItem>): Partial<THeOrderItem> {
    const { acIdent = '', anReserved = 0 } = line;
    const stock = anReserved > 0 && store.row('THeStock', { acIdent, acWarehouse: 'SKL-ZG' });
    if (!stock) return { ...line, anReserved: 0 };
    // With 10 in stock, 7 of them kept, a line that wants 5 gets 3. The update that follows lets
    // the next line see that nothing is left.
    const kept = Math.min(anReserved, stock.anStock - stock.anReserved);
    reserveStock(store, stock, kept);
    return { ...line, anReserved: kept };
  }

  // The older an order, the more likely it is finished: none under 2 days, half of those under 14
  // days, and nine in ten after that.
  function statusAfter(age: number) {
    if (age < 2) return random.pick(['1', '1', '1', '2']);
    if (age < 14) return random.pick(['1', '2', '3', '5', '5', '5']);
    return random.percent(90) ? '5' : random.pick(['3', '9']);
  }

  /** The quantities of a line that are delivered or reserved. */
  function progress(acStatus: string, anQty: number, index: number) {
    // A partly delivered order has its first line delivered in full and the others not at all.
    const isDelivered = acStatus === '5' || (acStatus === '3' && index === 0);
    const isReserved = acStatus === '2' || (acStatus === '1' && random.percent(40));
    return { anQtyDispDoc: isDelivered ? anQty : 0, anReserved: isReserved ? anQty : 0 };
  }
}
