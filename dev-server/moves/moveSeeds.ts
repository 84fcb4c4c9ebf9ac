import { roundToCents } from '../../src/text/round.ts';
import { dayAt, enteredAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { Rows, THeMove, THeSetItem, THeSetSubj } from '../core/rows.generated.ts';
import { keyGiver, type SampleLine, sampleMaterial } from '../documents/documentSeeds.ts';
import { exciseOf, moveAmounts, moveLine } from './moveLines.ts';

/** A document that isn't numbered yet, because older ones come first. */
interface Draft {
  type: string;
  /** In days before today. */
  age: number;
  header: Partial<THeMove>;
  lines: DraftLine[];
}

interface DraftLine extends SampleLine {
  /** The line that it was made from; its document may get its key later. */
  source?: { document: Partial<THeMove>; anNo: number; isOrder?: true };
}

type Tables =
  'THeMove' | 'THeMoveItem' | 'THeMoveItemSerialNo' | 'THeMoveItemExciseOut' | 'THeLinkMoveItemOrderItem' | 'THeLinkMoveItemMoveItem';

export function seedMoves(seeding: Seeding) {
  const { store, random, today } = seeding;
  const material = sampleMaterial(seeding);
  const serials = new Map(store.rows('THeStockSerialNo').map((serial) => [serial.acIdent, serial]));
  const partnerWith = new Map(material.buyers.map((buyer) => [buyer.acSubject, buyer]));

  const deliveries = deliveriesOfOrders();
  const invoices = deliveries.filter(({ age }) => age > 1 && random.percent(85)).map(invoiceOf);
  const soldAtOnce = [...sales('3000', 80), ...sales('3200', 220), ...sales('3300', 40)];
  const returns = random
    .some(
      [...invoices, ...soldAtOnce].filter(({ type, age }) => type === '3000' && age > 5),
      100,
    )
    .map(returnOf);
  const others = [...retail(), ...receipts(), ...transfers(), ...counts(), ...controls(), ...sales('3010', 10), ...sales('3350', 10)];
  book([...deliveries, ...invoices, ...soldAtOnce, ...returns, ...others]);

  function sale(type: string, age: number, buyer: THeSetSubj, lines: DraftLine[]): Draft {
    const clerk = random.percent(50) ? 1 : (buyer.anClerk ?? 1);
    return {
      type,
      age,
      lines,
      header: {
        acIssuer: 'SKL-ZG',
        acReceiver: buyer.acPayer || buyer.acSubject,
        acPrsn3: buyer.acSubject,
        acPayMethod: buyer.acPayMethod,
        acDelivery: random.pick(['DOST', 'DOST', 'OSOB', 'KURIR', 'LIN-ZG']),
        acDept: 'VP',
        adDateDue: dayAt(today, buyer.anDaysForPayment - age),
        acNote: material.note(),
        ...enteredBy(clerk),
      },
    };
  }

  function sales(type: string, count: number): Draft[] {
    return material.workdays(count).map((age) => {
      const buyer = random.pick(material.buyers);
      return sale(type, age, buyer, material.lines(1, 6, buyer));
    });
  }

  function deliveriesOfOrders(): Draft[] {
    const articles = new Map(material.goods.map((article) => [article.acIdent, article]));
    const delivered = Map.groupBy(store.rows('THeOrderItem', { where: { anQtyDispDoc: { gt: 0 } } }), ({ acKey }) => acKey);
    return store.rows('THeOrder', { where: { acDocType: ['0100', '0110'] } }).flatMap((order) => {
      const buyer = partnerWith.get(order.acReceiver);
      const lines = (delivered.get(order.acKey) ?? []).flatMap((line): DraftLine[] => {
        const article = articles.get(line.acIdent);
        const source = { document: { acKey: order.acKey }, anNo: line.anNo, isOrder: true } as const;
        return article ? [{ article, source, terms: { ...line, anQty: line.anQtyDispDoc } }] : [];
      });
      if (!buyer || !lines.length) return [];
      const age = Math.max(0, Math.round((today.getTime() - Date.parse(order.adDate ?? '')) / 86_400_000) - random.between(0, 2));
      const draft = sale(random.percent(75) ? '3300' : '3310', age, buyer, lines);
      Object.assign(draft.header, {
        acDoc1: order.acDoc1,
        adDateDoc1: order.adDateDoc1,
        acDelivery: order.acDelivery,
        acNote: order.acNote,
      });
      return [draft];
    });
  }

  function invoiceOf(delivery: Draft): Draft {
    const lines = delivery.lines.map((line, index) => ({ ...line, source: { document: delivery.header, anNo: index + 1 } }));
    return { type: '3000', age: Math.max(0, delivery.age - random.between(0, 3)), lines, header: { ...delivery.header, acNote: '' } };
  }

  /** A credit note takes back a part of what was sold. */
  function returnOf(invoice: Draft): Draft {
    const [line] = invoice.lines;
    const anQty = Math.ceil((line?.terms.anQty ?? 1) / 3);
    const lines = line ? [{ ...line, terms: { ...line.terms, anQty }, source: { document: invoice.header, anNo: 1 } }] : [];
    const acNote = random.pick(['Oštećeno u prijevozu.', 'Kriva dimenzija.', 'Višak s gradilišta.', 'Reklamacija uvažena.']);
    return { type: '3400', age: invoice.age - random.between(1, 5), lines, header: { ...invoice.header, acNote } };
  }

  function retail(): Draft[] {
    return material.workdays(260).map((age) => ({
      type: '3100',
      age,
      lines: material.lines(1, 4).map(({ article, terms }) => ({ article, terms: { ...terms, anQty: Math.ceil(terms.anQty / 8) } })),
      header: {
        acIssuer: 'MP-ZG',
        acReceiver: 'GOTOVINA',
        acPrsn3: 'GOTOVINA',
        acPayMethod: random.pick(['1', '2']),
        acDept: 'MP',
        adDateDue: dayAt(today, -age),
        ...enteredBy(random.pick([1, 1, 6])),
      },
    }));
  }

  function receipts(): Draft[] {
    return material.workdays(200).map((age) => {
      const supplier = random.pick(material.suppliers);
      const lines = material.lines(2, 8).map(({ article, terms }) => ({
        article,
        terms: { anQty: terms.anQty * random.between(2, 10), anPrice: roundToCents(article.anRtPrice * 0.72) },
      }));
      const parties = { acIssuer: supplier.acSubject, acPrsn3: supplier.acSubject, acReceiver: 'SKL-ZG' };
      const paper = { acDoc1: `OTP-${random.between(1000, 9999)}`, adDateDoc1: dayAt(today, -age - 1) };
      return { type: '1000', age, lines, header: { ...parties, ...paper, acDept: 'VP', ...enteredBy(3) } };
    });
  }

  function transfers(): Draft[] {
    return material.workdays(200).map((age) => {
      const place = random.pick(['SKL-ST', 'SKL-RI', 'MP-ZG', 'SERVIS', 'VOZ-1']);
      // Some goods are handed to a person: Ana or Marko.
      const to = age % 8 ? place : age % 16 ? 'AKO' : 'MBA';
      const acVerifyStatus = age < 3 ? 'P' : 'T';
      const header = { acIssuer: 'SKL-ZG', acReceiver: to, acPrsn3: to, acDept: 'VP', ...enteredBy(3), acVerifyStatus };
      return { type: '2000', age, lines: material.lines(1, 8), header };
    });
  }

  /** Inventories and changes of prices concern one warehouse only. */
  function counts(): Draft[] {
    const of = (type: string, count: number, places: string[]) =>
      material.workdays(count).map((age) => ({
        type,
        age,
        lines: material.lines(3, 12),
        header: { acIssuer: random.pick(places), acDept: 'VP', ...enteredBy(random.pick([3, 3, 1])) },
      }));
    return [...of('5000', 100, ['SKL-ZG', 'SKL-ST', 'SKL-RI', 'MP-ZG']), ...of('6000', 100, ['MP-ZG'])];
  }

  function controls(): Draft[] {
    return random.some(deliveries, 120).map((delivery) => ({
      ...delivery,
      type: '3320',
      lines: delivery.lines.map((line, index) => ({ ...line, source: { document: delivery.header, anNo: index + 1 } })),
      header: { ...delivery.header, acVerifyStatus: delivery.age < 4 ? 'P' : 'T', ...enteredBy(3) },
    }));
  }

  function enteredBy(clerk: number): Partial<THeMove> {
    return { anClerk: clerk, anNoteClerk: clerk, anUserIns: clerk, anSigner1: random.percent(30) ? 1 : clerk };
  }

  function book(drafts: Draft[]) {
    const rows: { [T in Tables]: Partial<Rows[T]>[] } = {
      THeMove: [],
      THeMoveItem: [],
      THeMoveItemSerialNo: [],
      THeMoveItemExciseOut: [],
      THeLinkMoveItemOrderItem: [],
      THeLinkMoveItemMoveItem: [],
    };
    const nextKey = keyGiver();
    const oldestFirst = drafts.sort((a, b) => b.age - a.age);
    // All get their keys first, so that each finds those of the documents that it was made from.
    for (const { type, age, header } of oldestFirst) header.acKey = nextKey(type, dayAt(today, -age));
    for (const { type, age, header, lines } of oldestFirst) {
      const { acKey } = header;
      const items = lines.map(({ article, terms }, index) => ({ acKey, anNo: index + 1, ...moveLine(article, terms) }));
      for (const [index, { article, terms, source }] of lines.entries()) {
        const line = { acKey, anNo: index + 1 };
        rows.THeMoveItemSerialNo.push(...serialsOf(article, terms.anQty).map((serial) => ({ ...line, ...serial })));
        if (!source) continue;
        const link = { ...line, acSourceKey: source.document.acKey, anSourceNo: source.anNo, acType: 'N' };
        if (source.isOrder) rows.THeLinkMoveItemOrderItem.push({ ...link, anQty: terms.anQty });
        else rows.THeLinkMoveItemMoveItem.push(link);
      }
      rows.THeMoveItem.push(...items);
      rows.THeMoveItemExciseOut.push(...items.flatMap(exciseOf));
      const entered = enteredAt(today, -age, random.between(7, 17), random.between(0, 59));
      rows.THeMove.push({
        acDocType: type,
        acCurrency: 'EUR',
        acVerifyStatus: 'T',
        acVerifiedPrices: 'T',
        adDate: dayAt(today, -age),
        adTimeIns: entered,
        adDateTimePrint: entered,
        acPhoneUID: random.uuid(),
        ...header,
        ...moveAmounts(items),
      });
    }
    for (const table of Object.keys(rows) as Tables[]) store.insertAll(table, rows[table]);
  }

  /** Single pieces that are sold have numbers of their own; a batch or a size stands on many lines. */
  function serialsOf({ acIdent, acSerialNo: kind }: THeSetItem, anQty: number) {
    const known = serials.get(acIdent)?.acSerialNo;
    if (!known) return [];
    if (kind !== 'S' && kind !== 'E') return [{ acSerialNo: known, anQty }];
    const sold = () => known.replace(/\d{9}/, () => String(random.between(100_000_000, 999_999_999)));
    return Array.from({ length: Math.abs(anQty) }, () => ({ acSerialNo: sold(), anQty: Math.sign(anQty) }));
  }
}
