/*
 * Lets devices fetch the codebook rows changed since a given moment, and seeds the codebooks whose
 * rows are the same for the whole company. The list `downloaded` drives both the `plain…`
 * resolvers and the spreading of change times, so a type added there gets both. Seeded rows refer
 * to each other by code: taxes to document texts, tariffs to duties. Change times are overwritten
 * in a second seed, which has to run after the rows exist.
 */
import { setImmediate as othersTurn } from 'node:timers/promises';
import type { Context, Domain } from '../core/domain.ts';
import type { Where } from '../core/selection.ts';
import type { TypeName } from '../core/store.ts';
import { zip } from '../core/zip.ts';
import { categories } from './assortment.ts';

/** The codebooks that devices keep a copy of. */
const downloaded = [
  'THeSetCustTariff',
  'THeSetDelMet',
  'THeSetDocText',
  'THeSetDuty',
  'THeSetItem',
  'THeSetItemCateg',
  'THeSetItemExtItemSubj',
  'THeSetItemPriceForWrh',
  'THeSetItemSnt',
  'THeSetItemSntitem',
  'THeSetItemSntserialNo',
  'THeSetPayMet',
  'THeSetPostCode',
  'THeSetSubj',
  'THeSetSubjContact',
  'THeSetSubjPriceCateg',
  'THeSetSubjPriceItem',
  'THeSetTax',
  'THeStock',
  'THeStockSerialNo',
] as const satisfies TypeName[];

/**
 * The bound is inclusive, so a row stamped exactly at `adTimeChg` is sent again rather than
 * missed. A caller's own filter narrows the result further; without one an empty condition takes
 * its place.
 */
const changedSince = (adTimeChg: string, where?: Where | null) => ({ where: { and: [{ adTimeChg: { gte: adTimeChg } }, where ?? {}] } });

/**
 * Builds the resolver for one type as an async generator: rows leave part by part, so a long
 * codebook needn't be gathered into one array first.
 */
const download = (type: TypeName) =>
  async function* (_: undefined, { adTimeChg, where }: { adTimeChg: string; where?: Where | null }, { store }: Context) {
    for (const rows of store.parts(type, changedSince(adTimeChg, where))) {
      yield* rows;
      // Yielding alone may go on in microtasks without letting the event loop turn. Waiting for
      // `setImmediate` after each part gives other requests their chance during a long download.
      await othersTurn();
    }
  };

export const codebooks: Domain = {
  tables: {
    ...Object.fromEntries(downloaded.map((type) => [type, { indexes: ['adTimeChg'] }])),
    THeSetTax: { relations: { acStatementNavigation: { acStatement: 'acStatement' } } },
    THeSetCustTariff: { relations: { acSetOfTaxNavigation: { acSetOfTax: 'acSetOfTax' } } },
  },

  resolvers: {
    BaseQuery: {
      ...Object.fromEntries(downloaded.map((type) => [`plain${type}`, download(type)])),
      // Unlike the streamed downloads, this one holds all the rows, their JSON and the archive in
      // memory at once, and takes no filter besides the time.
      zippedPlainTHeSetItem: (_, { adTimeChg }, { store }) => ({
        data: zip({ 'THeSetItem.json': JSON.stringify(store.rows('THeSetItem', changedSince(adTimeChg))) }),
      }),
    },
  },

  examples: {
    PlainTHeSetItemPriceForWrhs: () => ({ warehouses: ['MP-ZG'] }),
    PlainTHeStocks: () => ({ warehouses: ['SKL-ZG'] }),
  },

  seed({ store }) {
    store.insertAll('THeSetDocText', [
      { acStatement: 'PPO', acName: 'Prijenos porezne obveze prema čl. 75. st. 3. t. b Zakona o PDV-u.' },
      { acStatement: 'EU', acName: 'Isporuka dobara unutar EU oslobođena PDV-a prema čl. 41. st. 1. t. a Zakona o PDV-u.' },
      { acStatement: 'IZV', acName: 'Izvoz dobara oslobođen PDV-a prema čl. 45. st. 1. t. 1. Zakona o PDV-u.' },
    ]);
    store.insertAll('THeSetTax', [
      { acVatcode: '25', anVat: 25, acName: 'PDV 25 %' },
      { acVatcode: '13', anVat: 13, acName: 'PDV 13 %' },
      { acVatcode: '5', anVat: 5, acName: 'PDV 5 %' },
      { acVatcode: '0', anVat: 0, acName: 'PDV 0 %' },
      { acVatcode: 'PPO', anVat: 0, acName: 'Prijenos porezne obveze', acStatement: 'PPO' },
      { acVatcode: 'EU', anVat: 0, acName: 'Isporuka unutar EU', acStatement: 'EU' },
      { acVatcode: 'IZV', anVat: 0, acName: 'Izvoz', acStatement: 'IZV' },
    ]);
    store.insertAll('THeSetDuty', [
      { acSetOfTax: 'PN', acName: 'Povratna naknada', acDutyType: 'N' },
      { acSetOfTax: 'EE', acName: 'Naknada za električni otpad', acDutyType: 'N' },
    ]);
    // One entry per tariff, since a tariff is a row's key in the codebook while several categories
    // may share it; the last such category decides the deposit. Within a category the first line
    // with a deposit counts. Tariffs with no deposit get neither a value nor the duty `PN`.
    const tariffs = new Map(categories.map((category) => [category.tariff, category.lines.find(({ deposit }) => deposit)?.deposit]));
    tariffs.delete('');
    store.insertAll(
      'THeSetCustTariff',
      [...tariffs].map(([acCustTariff, deposit]) => ({ acCustTariff, ...(deposit && { anExciseValue: deposit, acSetOfTax: 'PN' }) })),
    );
    // Berth invoices are seeded with the codes 1, 2 and 3, and the income summaries look up names
    // by code, so renumbering here must be followed there.
    store.insertAll('THeSetPayMet', [
      { acPayMethod: '1', acName: 'Gotovina', acFiscalGroup: 'G', acPaymentType: 'G', acIsPosTerminal: 'T' },
      { acPayMethod: '2', acName: 'Kartica', acFiscalGroup: 'K', acPaymentType: 'K', acIsPosTerminal: 'T' },
      { acPayMethod: '3', acName: 'Transakcijski račun', acFiscalGroup: 'T', acPaymentType: 'O', acIsPosTerminal: 'T' },
      { acPayMethod: '4', acName: 'Ček', acFiscalGroup: 'C', acPaymentType: 'O', acIsPosTerminal: 'F' },
      { acPayMethod: '5', acName: 'Kompenzacija', acFiscalGroup: 'O', acPaymentType: 'O', acIsPosTerminal: 'F' },
      { acPayMethod: '6', acName: 'Predujam', acPaymentType: 'O', acIsPosTerminal: 'T' },
    ]);
    store.insertAll('THeSetDelMet', [
      { acDelivery: 'DOST', acName: 'Dostava vlastitim vozilom', acActive: 'T', acAtactive: 'T', acTransport: 'C' },
      { acDelivery: 'OSOB', acName: 'Osobno preuzimanje', acActive: 'T', acAtactive: 'F', acTransport: 'O' },
      { acDelivery: 'KURIR', acName: 'Kurirska služba', acActive: 'T', acAtactive: 'T', acTransport: 'C' },
      { acDelivery: 'LIN-ZG', acName: 'Linija Zagreb i okolica', acActive: 'T', acAtactive: 'T', acTransport: 'C' },
      { acDelivery: 'LIN-DA', acName: 'Linija Dalmacija', acActive: 'T', acAtactive: 'T', acTransport: 'C' },
      { acDelivery: 'BROD', acName: 'Trajektna dostava na otoke', acActive: 'F', acAtactive: 'F', acTransport: 'B' },
    ]);
  },
};

/** Comes after all that fills a codebook: the ERP's people changed their records one by one, over two years. */
export const codebookChanges: Domain = {
  seed({ store, today }) {
    // Seconds, as `unixepoch` expects, bound to the two placeholders in this order. Each step of
    // `rowid` goes 7919 minutes (475,140 s, about 5.5 days) further back, and the remainder keeps
    // it within the span of 63,072,000 s. Row 1 lies 5.5 days back; row 133 would pass the span
    // and wraps round to 121,620 s, about 34 hours. The times are thus scattered, yet the same for
    // the same `today`.
    const [start, span] = [today.getTime() / 1000, 2 * 365 * 86_400];
    for (const type of downloaded)
      store.run(`UPDATE "${type}" SET adTimeChg = strftime('%Y-%m-%dT%H:%M:%fZ', ? - rowid * 7919 * 60 % ?, 'unixepoch')`, start, span);
  },
};
