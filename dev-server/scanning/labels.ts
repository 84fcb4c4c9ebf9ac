import type { Symbology } from '../../src/scanning/codes/symbologies.ts';
import { withCheckDigit } from '../articles/articleSeeds.ts';
import type { Domain } from '../core/domain.ts';
import type { Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';

interface Label {
  name: string;
  /**
   * The text that a scanner reads on the label; several codes are scanned one after the other. The label isn't offered while the company has no
   * such article: then there is none.
   */
  code: (store: Store) => string | string[] | null | undefined;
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
  { name: 'Silicone, 3 labels', code: (store) => batchLabels(inStock(store, 'O')), symbology: 'EAN128' },
  { name: 'Drill with its number', code: (store) => pieceLabel(inStock(store, 'S')), symbology: 'EAN128' },
  { name: '5 new serial numbers', code: () => ['A', 'B', 'C', 'D', 'E'].map((piece) => `NEW-2026-${piece}`), symbology: 'CODE128' },
  { name: 'Known to nobody', code: () => '3850009999994' },
  { name: 'Receipt', code: (store) => store.row('THeSetSubj', { acPin: { neq: '' } })?.acPin, symbology: 'QRCODE' },
  { name: 'Pallet', code: () => `00${withCheckDigit('03859100000000999')}`, symbology: 'EAN128' },
  { name: 'Order to pick', code: orderToPick, symbology: 'CODE128' },
  { name: 'Fixed asset', code: (store) => store.row('THeFa', { acType: 'OS' })?.acInventNum, symbology: 'CODE128' },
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

/** Something in the central warehouse whose pieces or batches are told apart. */
function inStock(store: Store, acSerialNo: string) {
  const there = { acWarehouse: 'SKL-ZG', anStock: { gt: 0 } };
  const article = store.row('THeSetItem', { acSerialNo, acActive: 'T', tHeStockSerialNos: { some: there } });
  const stock = article && store.row('THeStockSerialNo', { ...there, acIdent: article.acIdent });
  return stock && { ...stock, acCode: codeOf(store, { acIdent: stock.acIdent }) };
}

type Stocked = ReturnType<typeof inStock>;

/** Its batch, the article with a quantity, and its best before date: each on a label of its own. */
function batchLabels(stock: Stocked) {
  if (!stock?.acCode || !stock.acSerialNo) return;
  const [batch, due = ''] = stock.acSerialNo.split(/ +/);
  return [`10${batch}`, `010${stock.acCode}3002`, `17${due.split('/').reverse().join('').slice(2)}`];
}

const pieceLabel = (stock: Stocked) => stock && gs1(stock.acCode, `21${stock.acSerialNo}`);

/** The code on a printed order, with the type of the document that comes out of it. It works on the home page. */
function orderToPick(store: Store) {
  const order = store.row('THeOrder', { acDocType: '0100', acStatus: '1' });
  return order && `${order.acKey}-3300`;
}

/** The labels of an article that stands on the screen. */
const labelsOf = (store: Store, acIdent: string) =>
  store.rows('THeSetItemExtItemSubj', { where: { acIdentNavigation: { acIdent } } }).flatMap(({ acCode, packageQuantity }) => {
    const text = store.row('THeSetItem', { acIdent })?.acQtyInCode === 'T' ? weighed(acCode, '01250') : acCode;
    return text
      ? { name: Number(packageQuantity) > 1 ? `${acIdent} × ${packageQuantity}` : acIdent, codes: [text], symbology: 'EAN13' }
      : [];
  });

export const scanning: Domain = {
  routes: {
    'GET /api/labels': {
      open: true,
      answer: ({ store, url }) =>
        Response.json([
          ...url.searchParams.getAll('article').flatMap((acIdent) => labelsOf(store, acIdent)),
          ...labels.flatMap(({ name, code, symbology = 'EAN13' }) => {
            const text = code(store);
            return text ? { name, codes: [text].flat(), symbology } : [];
          }),
        ]),
    },
  },
};
