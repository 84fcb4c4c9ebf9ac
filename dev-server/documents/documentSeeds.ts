import type { Seeding } from '../core/domain.ts';
import type { THeSetItem, THeSetSubj } from '../core/rows.generated.ts';
import type { LineTerms } from './documentAmounts.ts';
import { keyOf } from './documentKeys.ts';

export interface SampleLine {
  article: THeSetItem;
  terms: LineTerms;
}

/** The material of the sample company's documents: its goods, partners and working days. */
export function sampleMaterial({ store, random, today, customers }: Seeding) {
  const goods = store.rows('THeSetItem', { where: { acActive: 'T', acSetOfItem: ['100', '300'], anRtPrice: { gt: 0 } }, first: 2000 });
  const partners = (role: object) => store.rows('THeSetSubj', { where: { acPin: { neq: null }, ...role }, first: 500 });
  const size = Math.min(1, customers / 100);

  /** Screws go out by the box, generators one by one. */
  const usualQuantity = ({ anRtPrice, anUmtoUm2, acSerialNo }: THeSetItem) => {
    if (anRtPrice > 60 || acSerialNo === 'S' || acSerialNo === 'E') return random.between(1, 3);
    if (anRtPrice > 5) return random.between(1, 15);
    return anUmtoUm2 > 1 ? anUmtoUm2 * random.between(1, 6) : random.between(5, 80);
  };

  return {
    goods,
    buyers: partners({ acBuyer: 'T', acSupplier: 'F' }),
    suppliers: partners({ acSupplier: 'T' }),

    lines(least: number, most: number, partner?: THeSetSubj): SampleLine[] {
      return random.some(goods, random.between(least, most)).map((article) => ({
        article,
        terms: {
          anQty: usualQuantity(article),
          anPrice: article.anRtPrice,
          anRebate1: partner?.anRebate,
          anRebate2: random.percent(8) ? 3 : 0,
        },
      }));
    },

    /** So many days of the last half year, each as days before today, the oldest first; weekends are free. A small company has fewer. */
    workdays(count: number): number[] {
      const ages = Array.from({ length: Math.max(12, Math.round(count * size)) }, (_, index) => {
        const age = index < 5 ? 0 : Math.floor(random.fraction() ** 1.4 * 180);
        const weekday = new Date(today.getTime() - age * 86_400_000).getDay();
        return age && (weekday === 0 || weekday === 6) ? age + (weekday || 2) : age;
      });
      return ages.sort((a, b) => b - a);
    },

    note: () =>
      random.percent(35)
        ? random.pick([
            'Dostava na gradilište do 10 sati.',
            'Nazvati prije isporuke.',
            'Kupac preuzima osobno.',
            'Istovar viličarom, ulaz iz dvorišta.',
            'Hitno!',
            'Otpremnicu ostaviti kod portira.',
            'Isporučiti u dva dijela.',
            'Račun poslati e-poštom.',
          ])
        : '',
  };
}

/** Gives keys in the order in which it is asked, from 1 in each year. */
export function keyGiver() {
  const last = new Map<string, number>();
  return (type: string, adDate: string) => {
    const year = new Date(adDate).getFullYear();
    const number = (last.get(`${year}${type}`) ?? 0) + 1;
    last.set(`${year}${type}`, number);
    return keyOf(year, type, number);
  };
}
