import { codebook } from './table.ts';

const articles = codebook(['acIdent'], {
  /** "T" while it is sold. */
  acActive: 'text',
  /** Its category: acClassif of the categories. */
  acClassif: 'text',
  acClassif2: 'text',
  /** The article's own barcode; the codes of packages and suppliers have a table of their own. */
  acCode: 'text',
  /** How its serial numbers are made: acColumn of the serial number types. */
  acColumn: 'text',
  acCurrency: 'text',
  acCustTariff: 'text',
  /** The ERP spells the first of the ten free texts differently. */
  acFieldsA: 'text',
  acFieldSb: 'text',
  acFieldSc: 'text',
  acFieldSd: 'text',
  acFieldSe: 'text',
  acFieldSf: 'text',
  acFieldSg: 'text',
  acFieldSh: 'text',
  acFieldSi: 'text',
  acFieldSj: 'text',
  acIdent: 'text',
  acName: 'text',
  acNote: 'text',
  acQtyInCode: 'text',
  acSerialNo: 'text',
  acSetOfItem: 'text',
  acUm: 'text',
  /** The unit of the packaging. */
  acUm2: 'text',
  acVatcode: 'text',
  anDiscount: 'real',
  anExcise: 'real',
  anExciseP: 'real',
  anFieldNa: 'real',
  anFieldNb: 'real',
  anFieldNc: 'real',
  anFieldNd: 'real',
  anFieldNe: 'real',
  anFieldNf: 'real',
  anFieldNg: 'real',
  anFieldNh: 'real',
  anFieldNi: 'real',
  anFieldNj: 'real',
  /** List price 1; anWsprice and anWsprice2 are 2 and 3. */
  anRtPrice: 'real',
  anSalePrice: 'real',
  /** How many acUm make one acUm2. */
  anUmtoUm2: 'real',
  anVat: 'real',
  anWsprice: 'real',
  anWsprice2: 'real',
  anQtyInCodeDecPlace: 'integer',
  adTimeChg: 'seconds',
  adDiscountEnd: 'seconds',
  /** Net weight. */
  anDimWeight: 'real',
  acIdentSanitized: { withoutDiacritics: 'acIdent' },
  acNameSanitized: { withoutDiacritics: 'acName' },
});

/**
 * Articles and services. A search that says `indexed by article_search` looks for a part of a name or code, in the order of
 * the names, and touches only the articles that it finds: what else most searches want of them is in the index too.
 */
export const pantheonTHeSetItem = {
  ...articles,
  indexes: {
    articleSearch: [{ sql: 'ac_name_sanitized collate nocase' }, 'acIdentSanitized', 'acIdent', 'acActive', 'acSetOfItem', 'acClassif'],
    articleCode: [{ sql: 'upper(ac_code)' }],
  },
};

/** Categories of articles. */
export const pantheonTHeSetItemCateg = codebook(['acClassif'], {
  acClassif: 'text',
  acName: 'text',
  /** No download brings it. */
  acActive: 'text',
  adTimeChg: 'seconds',
});

const packageCodes = codebook(['acIdent', 'acSubject', 'acCode'], {
  acIdent: 'text',
  acCode: 'text',
  /** The supplier; empty when the code is everybody's. */
  acSubject: 'text',
  /** How much of the article one package with this code holds. */
  packageQuantity: 'real',
  adTimeChg: 'seconds',
});

/** The codes of an article's packages, and those that its suppliers print on it. */
export const pantheonTHeSetItemExtItemSubj = { ...packageCodes, indexes: { packageCode: [{ sql: 'upper(ac_code)' }] } };

/** Prices that hold in one warehouse only. */
export const pantheonTHeSetItemPriceForWrh = codebook(['acIdent', 'acWarehouse'], {
  acIdent: 'text',
  acWarehouse: 'text',
  anRtprice: 'real',
  anBuyPrice: 'real',
  anSalePrice: 'real',
  adTimeChg: 'seconds',
});
