import { codebook } from './table.ts';

const customers = codebook(['acSubject'], {
  acSubject: 'text',
  acWarehouse: 'text',
  /** "T" while we do business with it. */
  acActive: 'text',
  acBuyer: 'text',
  acSupplier: 'text',
  acPin: 'text',
  acName2: 'text',
  acPost: 'text',
  acAddress: 'text',
  /** The customer who pays for this one. */
  acPayer: 'text',
  acPriceRate: 'text',
  anRebate: 'real',
  anDaysForPayment: 'integer',
  adTimeChg: 'seconds',
  /** The number of the clerk who looks after this customer. */
  anClerk: 'integer',
  acWayOfSale: 'text',
  acFieldSa: 'text',
  acFieldSb: 'text',
  acFieldSc: 'text',
  acFieldSd: 'text',
  acFieldSe: 'text',
  acFieldSf: 'text',
  acFieldSg: 'text',
  acFieldSh: 'text',
  acFieldSi: 'text',
  acFieldSj: 'text',
  adFieldDa: 'seconds',
  adFieldDb: 'seconds',
  adFieldDc: 'seconds',
  adFieldDd: 'seconds',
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
  acSubjectSanitized: { withoutDiacritics: 'acSubject' },
  acName2Sanitized: { withoutDiacritics: 'acName2' },
  acAddressSanitized: { withoutDiacritics: 'acAddress' },
});

/** Everybody and everything that a document can name: customers and suppliers, and our own warehouses and departments. */
export const pantheonTHeSetSubj = {
  ...customers,
  indexes: { customerSearch: [{ sql: 'ac_name2_sanitized collate nocase' }, 'acSubjectSanitized', 'acAddressSanitized', 'acPin'] },
};

/** The people at a customer, and the users of the ERP. */
export const pantheonTHeSetSubjContact = codebook(['anUserId'], {
  anUserId: 'integer required',
  anNo: 'integer required',
  acName: 'text',
  acSurname: 'text',
  /** Only those who work with the ERP have one. */
  acUserId: 'text',
  acSubject: 'text',
  acActive: 'text',
  adTimeChg: 'seconds',
});

export const pantheonTHeSetPostCode = codebook(['acPost'], {
  acPost: 'text',
  acName: 'text',
  acRegion: 'text',
  adTimeChg: 'seconds',
});

/** Customers' own prices for whole categories of articles. */
export const pantheonTHeSetSubjPriceCateg = codebook(['acSubject', 'acClassif', 'acInvoInOut', 'adDateStart'], {
  acSubject: 'text',
  acNote: 'text',
  acClassif: 'text',
  acInvoInOut: 'text',
  acSetOf: 'text',
  acCurrency: 'text',
  acType: 'text',
  anSalePrice: 'real',
  anRebate: 'real',
  anRebate2: 'real',
  anRebate3: 'real',
  anPrice: 'real',
  adDateStart: 'seconds',
  /** Empty: until further notice. */
  adDateEnd: 'seconds',
  adTimeChg: 'seconds',
});

/** Customers' own prices for single articles. */
export const pantheonTHeSetSubjPriceItem = codebook(['acSubject', 'acIdent', 'adDateStart'], {
  acIdent: 'text',
  acSubject: 'text',
  anPrice: 'real',
  anRebate: 'real',
  adDateStart: 'seconds',
  /** Empty: until further notice. */
  adDateEnd: 'seconds',
  adTimeChg: 'seconds',
  anSalePrice: 'real',
});
