/*
 * Fills the store with sample THfWoex documents, one for each day that workdays(200) yields. A
 * document's age in days decides its status, and the status decides how much of the plan counts as
 * made. Headers and lines are gathered in two arrays that share acKey and are inserted together at
 * the end.
 */
import { dayAt, enteredAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { THfWoex, THfWoexItem } from '../core/rows.generated.ts';
import { keyGiver, sampleMaterial } from '../documents/documentSeeds.ts';

/** The company's own products, each made from goods of the warehouse. */
export function seedWoex(seeding: Seeding) {
  const { store, random, today } = seeding;
  const material = sampleMaterial(seeding);
  const products = material.goods.filter(({ acSetOfItem }) => acSetOfItem === '300');
  const nextKey = keyGiver();
  const headers: Partial<THfWoex>[] = [];
  const items: Partial<THfWoexItem>[] = [];

  for (const age of material.workdays(200)) {
    const product = random.pick(products);
    const buyer = random.pick(material.buyers);
    const acKey = nextKey('7000', dayAt(today, -age));
    // An age of 10 days gives Z, 4 gives U, and 1 or 0 gives P.
    const acStatus = age > 6 ? 'Z' : age > 1 ? 'U' : 'P';
    const anPlanQty = random.between(1, 12);
    // Of 7 planned, Z has made 7, U has made 3 and P none.
    const madeOf = (planned: number) => (acStatus === 'Z' ? planned : acStatus === 'U' ? Math.floor(planned / 2) : 0);
    const anScrapQty = acStatus === 'Z' && random.percent(15) ? 1 : 0;
    headers.push({
      acKey,
      acDocType: '7000',
      acStatus,
      acNote: material.note(),
      acIdent: product.acIdent,
      anPlanQty,
      anProducedQty: madeOf(anPlanQty) - anScrapQty,
      anScrapQty,
      anWasteQty: 0,
      acScrapIdent: anScrapQty ? product.acIdent : null,
      acConsignee: buyer.acSubject,
      acReceiver: buyer.acPayer || buyer.acSubject,
      acDept: 'PRO',
      anPriority: random.between(1, 9),
      anUserIns: random.pick([1, 3]),
      adDate: dayAt(today, -age),
      adTimeIns: enteredAt(today, -age, random.between(7, 15), random.between(0, 59)),
      adSchedStartTime: dayAt(today, 1 - age, 7),
      adSchedEndTime: dayAt(today, 4 - age, 15),
      adWofinishDate: acStatus === 'Z' ? dayAt(today, 5 - age, 14) : null,
    });
    // The filter comes after the draw, so fewer parts than were drawn may remain, even none.
    const parts = random.some(material.goods, random.between(2, 6)).filter(({ acSetOfItem }) => acSetOfItem === '100');
    for (const [index, part] of [product, ...parts].entries()) {
      const planned = anPlanQty * (index ? random.between(1, 8) : 1);
      const isWasted = index > 0 && random.percent(20);
      items.push({
        acKey,
        anNo: index + 1,
        acIdent: part.acIdent,
        acUm: part.acUm,
        acNote: '',
        anPrice: part.anRtPrice,
        anPlanQty: planned,
        anQty: madeOf(planned),
        anScrapQty: index ? 0 : anScrapQty,
        anWasteQty: isWasted ? 1 : 0,
      });
    }
  }
  store.insertAll('THfWoex', headers);
  store.insertAll('THfWoexItem', items);
}
