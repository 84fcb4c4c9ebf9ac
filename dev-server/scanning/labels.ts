import type { Symbology } from '../../src/scanning/codes/symbologies.ts';
import { withCheckDigit } from '../articles/articleSeeds.ts';
import type { Domain } from '../core/domain.ts';
import type { Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';

interface Label {
  name: string;
  /** What a scanner reads on it. Nothing while the company has no such article: then the label isn't offered. */
  code: (store: Store) => string | null | undefined;
  /** EAN-13 without it. */
  symbology?: Symbology;
}

/** Worth scanning while one works on the app, which offers them in development. */
export const labels: Label[] = [
  { name: 'Article', code: (store) => codeOf(store, { ...sold, acUm2: { eq: null } }) },
  { name: 'Carton', code: (store) => codeOf(store, sold, { gt: 1 }) },
  { name: 'Nails, 1.25 kg', code: (store) => weighed(codeOf(store, { ...sold, acQtyInCode: 'T' }), '01250') },
  { name: 'Bottle with deposit', code: (store) => codeOf(store, { ...sold, anExcise: { gt: 0 } }) },
  { name: '20% off in the shop', code: (store) => codeOf(store, { acIdent: 'ZAS-0010' }) },
  { name: 'On two articles', code: () => '3859300000015' },
  { name: 'Nothing in stock', code: (store) => codeOf(store, { ...plain, tHeStock: { none: { anStock: { gt: 0 } } } }) },
  { name: 'No longer sold', code: (store) => codeOf(store, { ...plain, acActive: 'F' }) },
  { name: 'GS1, 12 pieces', code: (store) => gs1(codeOf(store, sold), '3012'), symbology: 'EAN128' },
];

const plain = { acSetOfItem: '100', acSerialNo: 'N', acActive: 'T' };

/** In the warehouse and in the shop. */
const sold = {
  ...plain,
  and: ['SKL-ZG', 'MP-ZG'].map((acWarehouse) => ({ tHeStock: { some: { acWarehouse, anStock: { gt: 0 } } } })),
};

const codeOf = (store: Store, article: Where, packageQuantity: unknown = 1) =>
  store.row('THeSetItemExtItemSubj', { packageQuantity, acIdentNavigation: article })?.acCode;

/** A scale's label: the article, the weight in grams, a check digit. */
const weighed = (code: string | null | undefined, grams: string) => code && withCheckDigit(code + grams);

const gs1 = (code: string | null | undefined, more: string) => code && `010${code}${more}`;

export const scanning: Domain = {
  routes: {
    'GET /api/labels': {
      open: true,
      answer: ({ store }) =>
        Response.json(
          labels.flatMap(({ name, code, symbology = 'EAN13' }) => {
            const text = code(store);
            return text ? { name, code: text, symbology } : [];
          }),
        ),
    },
  },
};
