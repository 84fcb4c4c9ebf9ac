import { roundToCents, sum } from '../../src/text/round.ts';
import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { THeSetItem, THeSetItemExtItemSubj, THeStock, THeStockSerialNo } from '../core/rows.generated.ts';
import { assortment, type Good, isKept } from './assortment.ts';

/** Articles with everything that hangs on them. */
export function seedArticles({ store, random, today, articles }: Seeding) {
  const goods = [...assortment(articles)];
  const rows = goods.map(itemOf);

  seedCategories();
  seedSerialSchemes();
  store.insertAll('THeSetItem', rows);
  store.insertAll('THeSetItemExtItemSubj', goods.flatMap(codesOf));
  store.insertAll(
    'THeSetItemExcise',
    goods.flatMap(({ acIdent, line }) => (line.deposit ? { acIdent, acSetOfTax: 'PN' } : [])),
  );
  seedStock();
  seedPrices();
  seedPallets();
  seedFixedAssets();

  function seedCategories() {
    store.insertAll('THeSetItemType', [
      { acSetOfItem: '100', acName: 'Trgovačka roba', acType: 'R' },
      { acSetOfItem: '300', acName: 'Vlastiti proizvodi', acType: 'P' },
      { acSetOfItem: '703', acName: 'Usluge', acType: 'S' },
      { acSetOfItem: '704', acName: 'Vrste radova', acType: 'S' },
      { acSetOfItem: '710', acName: 'Uređaji kupaca', acType: 'S' },
      { acSetOfItem: '800', acName: 'Povratna ambalaža', acType: 'A' },
    ]);
    const primary = new Map(goods.map(({ acClassif, category }) => [acClassif, category.name]));
    const secondary = { PROFI: 'Program za majstore', HOBI: 'Program za kućanstva', SERVIS: 'Prijem u servis' };
    store.insertAll(
      'THeSetItemCateg',
      [...primary, ...Object.entries(secondary)].map(([acClassif, acName]) => ({ acClassif, acName, acActive: 'T' })),
    );
  }

  function itemOf({ acIdent, acName, acClassif, category, line, share, number }: Good): Partial<THeSetItem> {
    const price = roundToCents(line.price[0] + (line.price[1] - line.price[0]) * share ** 1.5);
    const anVat = line.untaxed ? 0 : Number(category.vat);
    const acFieldsA = random.percent(70) ? 'VP MP' : 'VP';
    const [acSerialNo, acColumn] = line.serials ?? ['N'];
    const acCode = isKept(category.set) || category.set === '800' ? mainCode(line, number) : undefined;
    return {
      acIdent,
      acName,
      acClassif,
      acSerialNo,
      acColumn,
      acCode,
      barcodes: codesOf({ acIdent, acName, acClassif, category, line, share, number })
        .map(({ acCode: code }) => code)
        .join(' '),
      acActive: random.percent(98) || category.set !== '100' ? 'T' : 'F',
      acClassif2: category.set === '710' ? 'SERVIS' : price > 60 || line.package ? 'PROFI' : 'HOBI',
      acSetOfItem: category.set,
      acSupplier: category.supplier,
      acDept: category.set === '300' ? 'PRO' : isKept(category.set) ? 'VP' : 'SER',
      acCurrency: 'EUR',
      acCustTariff: category.tariff,
      acVatcode: line.untaxed ?? category.vat,
      acUm: line.unit,
      acUm2: line.package ? 'PAK' : undefined,
      anUmtoUm2: line.package ?? 1,
      acQtyInCode: line.weighed ? 'T' : 'F',
      anQtyInCodeDecPlace: line.weighed ? 3 : 0,
      acDescr: line.package ? `Pakiranje: ${line.package} ${line.unit.toLowerCase()}` : undefined,
      acFieldsA,
      acFieldSa: acFieldsA,
      acFieldSb: isKept(category.set)
        ? `${random.pick(['A', 'B', 'C', 'D'])}-${pad(random.between(1, 24), 2)}-${random.between(1, 5)}`
        : undefined,
      anVat,
      anExcise: line.deposit ?? 0,
      anRtPrice: price,
      anWsprice: roundToCents(price * 0.95),
      anWsprice2: roundToCents(price * 0.9),
      anSalePrice: roundToCents(price * (1 + anVat / 100) + (line.deposit ?? 0)),
      anDimWeight: Number((line.weight[0] + (line.weight[1] - line.weight[0]) * share).toFixed(3)),
    };
  }

  function codesOf({ acIdent, acName, category, line, number }: Good): Partial<THeSetItemExtItemSubj>[] {
    if (!isKept(category.set) && category.set !== '800') return [];
    const single = (acCode: string) => ({ acIdent, acSubject: '', acCode, packageQuantity: 1 });
    const codes: Partial<THeSetItemExtItemSubj>[] = [single(mainCode(line, number))];
    if (line.package) {
      const acCode = withCheckDigit(`38592${pad(number, 7)}`);
      codes.push({ acIdent, acSubject: category.supplier, acCode, packageQuantity: line.package, acName: `${acName}, pak.` });
    }
    if (line.commonCode) codes.push(single(line.commonCode));
    // One buyer uses codes and names of their own.
    if (number <= 40) codes.push({ ...single(`GR-${pad(number, 3)}`), acSubject: 'K00001', acName: `${acName} (gradilište)` });
    return codes;
  }

  function seedStock() {
    const stock: Partial<THeStock>[] = [];
    const serials: Partial<THeStockSerialNo>[] = [];
    for (const [index, { acIdent, acClassif, category, line, number }] of goods.entries()) {
      if (!isKept(category.set) && category.set !== '800') continue;
      // However much the company sells, its workshop and its van hold only what they need.
      const isForService = acClassif === category.code;
      const price = rows[index]?.anRtPrice ?? 0;
      for (const [acWarehouse, chance] of Object.entries({
        'SKL-ZG': 95,
        'SKL-ST': 60,
        'SKL-RI': 50,
        'MP-ZG': 65,
        ...(isForService && { SERVIS: 12, 'VOZ-1': 8 }),
      })) {
        if (!random.percent(chance)) continue;
        const own = line.serials ? serialsOf(acIdent, acWarehouse, line.serials, number) : undefined;
        serials.push(...(own ?? []));
        const most = price > 20 ? 25 : price > 1 ? 250 : 5000;
        const anStock = own ? sum(own.map(({ anStock: pieces = 0 }) => pieces)) : random.percent(10) ? 0 : random.between(1, most);
        const anReserved = !own && random.percent(15) ? random.between(0, anStock) : 0;
        stock.push({ acIdent, acWarehouse, anStock, anReserved, anLastPrice: roundToCents(price * 0.72) });
      }
    }
    store.insertAll('THeStock', stock);
    store.insertAll('THeStockSerialNo', serials);
  }

  /** The stock in a warehouse of an article whose pieces or batches are told apart. */
  function serialsOf(acIdent: string, acWarehouse: string, [kind, scheme]: [string, string], number: number) {
    const due = dayAt(today, random.between(60, 700));
    const batchNumber = () => `L${random.between(240101, 261231)}`;
    const piece = (place: number) => `SN${pad(number, 6)}${pad(place, 3)}${acWarehouse.slice(-1)}`;
    const texts: Record<string, () => string[]> = {
      S: () => Array.from({ length: random.between(1, 6) }, (_, place) => piece(place + 1)),
      E: () => Array.from({ length: random.between(1, 3) }, (_, place) => piece(place + 1).padEnd(20) + dayText(dayAt(today, 730))),
      K: () => [batchNumber(), batchNumber()],
      O: () => [batchNumber().padEnd(10) + dayText(due)],
      P: () => random.some(variants[scheme] ?? [], 4),
    };
    return [...new Set(texts[kind]?.())].map(
      (acSerialNo): Partial<THeStockSerialNo> => ({
        acIdent,
        acWarehouse,
        acSerialNo,
        adDateDue: kind === 'O' ? due : never,
        anStock: kind === 'S' || kind === 'E' ? 1 : random.between(2, 40),
        acFree: 'T',
      }),
    );
  }

  function seedSerialSchemes() {
    const text = { gS1FieldType: 'varchar', acHandling: 'L', acRequireEnter: 'T' };
    const date = {
      gS1FieldType: 'date',
      gS1FieldFormat: 'dd/MM/yyyy',
      gS1FieldMask: '##/##/####',
      acHandling: 'L',
      acRequireEnter: 'T',
      anLen: 10,
    };
    store.insertAll('THeSetItemSnt', [
      { acColumn: 'SERIJSKI', acName: 'Serijski broj', acType: 'S' },
      { acColumn: 'LOT', acName: 'Šarža', acType: 'K' },
      { acColumn: 'LOTROK', acName: 'Šarža i rok', acType: 'O' },
      { acColumn: 'JAMSTVO', acName: 'Serijski broj i jamstvo', acType: 'E' },
      { acColumn: 'VELICINA', acName: 'Veličina', acType: 'P' },
      { acColumn: 'BROJ', acName: 'Broj obuće', acType: 'P' },
    ]);
    store.insertAll('THeSetItemSntserialNo', [
      { ...text, acColumn: 'SERIJSKI', anNo: 1, acName: 'Serijski broj', anLen: 20, gS1Mapping: '21' },
      { ...text, acColumn: 'LOT', anNo: 1, acName: 'Šarža', anLen: 20, gS1Mapping: '10' },
      { ...text, acColumn: 'LOTROK', anNo: 1, acName: 'Šarža', anLen: 10, gS1Mapping: '10' },
      { ...date, acColumn: 'LOTROK', anNo: 2, acName: 'Rok trajanja', gS1Mapping: '15,17' },
      { ...text, acColumn: 'JAMSTVO', anNo: 1, acName: 'Serijski broj', anLen: 20, gS1Mapping: '21' },
      { ...date, acColumn: 'JAMSTVO', anNo: 2, acName: 'Jamstvo do' },
    ]);
    store.insertAll(
      'THeSetItemSntitem',
      Object.entries(variants).flatMap(([acColumn, texts]) =>
        texts.map((acSerialNo, index) => ({ acColumn, acSerialNo, anSeqNo: index + 1 })),
      ),
    );
  }

  /** The shop has prices of its own; good customers have contracts for single articles and for whole categories. */
  function seedPrices() {
    const sold = rows.filter(({ acSetOfItem }) => acSetOfItem === '100');
    const withVat = (price: number, { anVat = 0 }: Partial<THeSetItem>) => roundToCents(price * (1 + anVat / 100));
    store.insertAll(
      'THeSetItemPriceForWrh',
      sold
        .filter(() => random.percent(20))
        .map((item) => {
          const anRtprice = roundToCents((item.anRtPrice ?? 0) * 1.08);
          const anBuyPrice = roundToCents((item.anRtPrice ?? 0) * 0.72);
          return { acIdent: item.acIdent, acWarehouse: 'MP-ZG', anRtprice, anSalePrice: withVat(anRtprice, item), anBuyPrice };
        }),
    );
    const regulars = store.rows('THeSetSubj', { where: regular, order: { acSubject: 'ASC' }, first: 30 });
    const contract = () => {
      const start = random.between(-500, -30);
      return { adDateStart: dayAt(today, start), adDateEnd: random.percent(60) ? dayAt(today, start + 365) : undefined };
    };
    store.insertAll(
      'THeSetSubjPriceItem',
      regulars.flatMap(({ acSubject }) =>
        random.some(sold, 25).map((item) => {
          const anPrice = roundToCents((item.anRtPrice ?? 0) * (1 - random.between(8, 25) / 100));
          return { acIdent: item.acIdent, acSubject, anPrice, anSalePrice: withVat(anPrice, item), ...contract() };
        }),
      ),
    );
    // Red helmets are on sale in the shop.
    store.insert('THeSetSubjPriceItem', { acIdent: 'ZAS-0010', acSubject: 'GOTOVINA', anRebate: 20, adDateStart: dayAt(today, -30) });
    const soldCategories = [...new Set(sold.flatMap(({ acClassif }) => acClassif ?? []))];
    store.insertAll(
      'THeSetSubjPriceCateg',
      regulars.flatMap(({ acSubject }) =>
        random.some([...soldCategories, 'PROFI'], 3).map((acClassif) => ({
          acClassif,
          acSubject,
          acInvoInOut: 'P',
          acCurrency: 'EUR',
          anRebate: random.pick([5, 8, 10, 12, 15]),
          ...contract(),
        })),
      ),
    );
  }

  function seedPallets() {
    const receivers = store.rows('THeSetSubj', { where: regular, first: 40 });
    store.insertAll(
      'VaPalletsView',
      receivers.map(({ acSubject, acName2, acPost }, index) => {
        const acSscc = withCheckDigit(`0385910${pad(index + 1, 10)}`);
        const day = Math.floor(index / 4) - 10;
        const acRegion = store.row('THeSetPostCode', { acPost: { eq: acPost } })?.acRegion;
        return {
          anUserId: 3,
          acUserName: 'Marko Babić',
          acCode: `3${(300 + index * 17).toString(36).toUpperCase().padStart(2, '0')}`,
          acSscc: random.percent(70) ? acSscc : undefined,
          acSsccNormalized: acSscc,
          adDate: dayAt(today, day, 8 + (index % 8), 12),
          adDateOnly: dayAt(today, day),
          acReceiver: acSubject,
          acReceiverName: acName2,
          acReceiverRegion: acRegion,
          acPrsn3: acSubject,
          acPrsn3Name: acName2,
          acPrsn3Region: acRegion,
          acActive: index < 10 ? 'F' : 'T',
        };
      }),
    );
  }

  function seedFixedAssets() {
    const assets = {
      OS: [
        'Viličar električni 1,6 t',
        'Regal paletni, 12 polja',
        'Kombi Master L3H2',
        'Vaga platformska 1500 kg',
        'Poslužitelj',
        'Klima-uređaj 5 kW',
      ],
      SI: ['Ručni terminal', 'Pisač naljepnica', 'Prijenosno računalo', 'Uredski stolac', 'Radni stol', 'Ručni paletar'],
    };
    store.insertAll(
      'THeFa',
      Object.entries(assets).flatMap(([acType, names]) =>
        names.flatMap((acName, index) =>
          Array.from({ length: acType === 'OS' ? 1 : 3 }, (_, copy) => ({
            acType,
            acName,
            acActive: 'T',
            acInventNum: `${acType === 'OS' ? 1 : 2}${pad(index * 10 + copy + 1, 5)}`,
            adDateOfAcq: dayAt(today, -random.between(100, 2500)),
            anQty: 1,
          })),
        ),
      ),
    );
  }
}

const variants: Record<string, string[]> = {
  VELICINA: ['S', 'M', 'L', 'XL', 'XXL'],
  BROJ: ['39', '40', '41', '42', '43', '44', '45', '46', '47'],
};

/** Customers who are nothing else and have a name. */
const regular = { acBuyer: 'T', acSupplier: 'F', acActive: 'T', acSubject: { startsWith: 'K' } };

/** The ERP's way to say that something has no end. */
const never = '2099-12-31T00:00:00.000Z';

const pad = (number: number, length: number) => String(number).padStart(length, '0');

const dayText = (moment: string) => moment.slice(0, 10).split('-').reverse().join('/');

/** A weighed article's label begins with seven digits of its own; the weight follows. */
const mainCode = ({ weighed }: Good['line'], number: number) =>
  weighed ? `28${pad(number % 100000, 5)}` : withCheckDigit(`38591${pad(number, 7)}`);

/** The last digit of EAN-13 and SSCC codes. */
export function withCheckDigit(digits: string): string {
  const weighted = [...digits].reverse().reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 1 : 3), 0);
  return `${digits}${(10 - (weighted % 10)) % 10}`;
}
