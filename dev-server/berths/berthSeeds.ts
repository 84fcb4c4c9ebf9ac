/*
 * Fills the port's part of the sample company: its locations, price list, boats and 76 days of
 * invoices. The steps build on each other: offers and articles are stored and read back, boats are
 * dealt out to buyers already in the store, and invoices draw on all of these. Lines are priced by
 * the same functions that price a submitted invoice, so seeded and entered invoices agree. Buyers
 * therefore have to be seeded before this runs.
 */
import { roundToCents } from '../../src/text/round.ts';
import { dayAt, enteredAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { THeMove, THeMoveItem, THeMoveItemExciseOut, THeSetItem, VHeMoveFiscalisation, VOPSetItem } from '../core/rows.generated.ts';
import { numberIn } from '../documents/documentKeys.ts';
import { keyGiver } from '../documents/documentSeeds.ts';
import { berthLine, feeOf, invoiceAmounts } from './berthPrices.ts';

/** The port's locations; each has its own price list, dearer by so much. */
const locations = { Riva: 1.2, 'Lučica Sveti Petar': 1, 'Suha marina': 0.9 };

/** Net prices; a berth is paid by metres and days. */
const priceList = [
  { category: 'Dnevni vez', name: 'Dnevni vez u moru', price: 1.9, vat: 13, byDays: true, fee: 5 },
  { category: 'Dnevni vez', name: 'Dnevni vez za katamaran', price: 3.1, vat: 13, byDays: true, fee: 5 },
  { category: 'Mjesečni vez', name: 'Mjesečni vez u moru', price: 1.1, vat: 25, byDays: true },
  { category: 'Mjesečni vez', name: 'Mjesečni vez na kopnu', price: 0.8, vat: 25, byDays: true },
  { category: 'Sidrište', name: 'Sidrenje na bovi', price: 1.3, vat: 0, byDays: true },
  { category: 'Usluge', name: 'Dizanje i spuštanje plovila', price: 96, vat: 25 },
  { category: 'Usluge', name: 'Pranje trupa', price: 62, vat: 25 },
  { category: 'Struja i voda', name: 'Priključak struje i vode, po danu', price: 4.8, vat: 25 },
  { category: 'Struja i voda', name: 'Zbrinjavanje otpadnih voda', price: 12, vat: 25, fixedFee: 1.5 },
];

const boatNames =
  'Galeb|Burin|Maestral|Zlatna ribica|Lanterna|Sirena|Mali princ|Vela|Škura|Neverin|Bonaca|Tramuntana|Delfin|Marjan|Luna|Dalmatinka|Nevera|Kalipso|Arba|Lavanda'.split(
    '|',
  );

export function seedBerths({ store, random, today }: Seeding) {
  // The customer of every invoice without a registered boat. Its name is repeated as a literal in
  // `seedInvoices`, and the two must stay equal.
  store.insert('THeSetSubj', {
    acSubject: 'Krajnji kupac',
    acName2: 'Krajnji kupac',
    acPayer: 'Krajnji kupac',
    acPayMethod: '1',
    acWayOfSale: 'K',
    acActive: 'T',
    acBuyer: 'T',
    acSupplier: 'F',
    acWarehouse: 'F',
    acDept: 'F',
    acBuyerLimitCtrl: 'N',
  });
  store.insertAll(
    'THeSetSubj',
    Object.keys(locations).map((acSubject) => ({
      acSubject,
      acName2: acSubject,
      acActive: 'T',
      acDept: 'T',
      acBuyer: 'F',
      acSupplier: 'F',
      acWarehouse: 'F',
    })),
  );
  store.insertAll(
    'VOPSetDept',
    Object.keys(locations).map((acSubject) => ({ acSubject })),
  );
  // Price list rows with a fee point to this duty by the code `LN`, and `feeOf` copies that code
  // to the fee of an invoice line.
  store.insert('THeSetDuty', { acSetOfTax: 'LN', acName: 'Lučka naknada', acDutyType: 'N' });
  store.insert('THeSetItemType', { acSetOfItem: '720', acName: 'Usluge luke', acType: 'S' });
  // Has to come before the articles are read, as it is what stores them under the set `720`.
  const offers = seedPriceList();
  const articles = new Map(store.rows('THeSetItem', { where: { acSetOfItem: '720' } }).map((article) => [article.acIdent, article]));

  // At most 45 active buyers with an `acPin` become boat owners.
  const owners = store.rows('THeSetSubj', { where: { acBuyer: 'T', acActive: 'T', acPin: { neq: null } }, first: 45 });
  // Three of the five equal chances give an owner a single boat, the others two or three. About
  // one boat in twelve has no length on record, so `seedInvoices` needs a fallback. Lengths are
  // drawn as half metres: 10 to 36 halves make 5 to 18 m.
  const boats = owners.flatMap((owner) =>
    Array.from({ length: random.pick([1, 1, 1, 2, 3]) }, () => ({
      owner,
      acsubject: owner.acSubject,
      acBoatName: `${random.pick(boatNames)}${random.percent(35) ? ` ${random.pick(['II', 'III', 'M', 'ZD', 'ŠB'])}` : ''}`,
      anLenght: random.percent(92) ? random.between(10, 36) / 2 : undefined,
    })),
  );
  // The owner is an object for use in here, not a column. It stays on `boats`, because invoices
  // take the payer, the rebate and the days for payment from it.
  store.insertAll(
    'VOpSetBoatName',
    boats.map(({ owner: _, ...boat }) => boat),
  );
  seedInvoices();

  function seedPriceList(): VOPSetItem[] {
    const articles: Partial<THeSetItem>[] = [];
    const offered: Partial<VOPSetItem>[] = [];
    // Every location gets its own copy of the price list: 3 locations by 9 offers make 27
    // articles.
    for (const [acdept, dearer] of Object.entries(locations))
      for (const { category, name, price, vat, byDays, fee, fixedFee } of priceList) {
        // The count before the push gives the number, so it follows the order of both lists:
        // `VEZ-0001` is Riva's first offer and `VEZ-0010` the first of Lučica Sveti Petar.
        // Reordering them changes what `VEZ-0001` means in the example of a submitted invoice.
        const acIdent = `VEZ-${String(offered.length + 1).padStart(4, '0')}`;
        const anRtPrice = roundToCents(price * dearer);
        // Worked out from the net price already rounded, so that the two stored prices agree. At
        // Riva 1.9 × 1.2 = 2.28, and with 13 % tax 2.5764 becomes 2.58.
        const anSalePrice = roundToCents(anRtPrice * (1 + vat / 100));
        const acUm = byDays ? 'M' : 'KOM';
        articles.push({
          acIdent,
          acName: name,
          acClassif: category,
          acSetOfItem: '720',
          acUm,
          acActive: 'T',
          acSerialNo: 'N',
          anUmtoUm2: 1,
          acVatcode: String(vat),
          anVat: vat,
          anRtPrice,
          anSalePrice,
          acCurrency: 'EUR',
          acDept: acdept,
        });
        // A fee of 5 % on an amount with 13 % tax is 5 × 113 / 100 = 5.65 % of the net one. The
        // percentage is 0 where there is none, which makes `berthLine` turn to the fixed sum; with
        // neither, the line has no fee.
        offered.push({
          acIdent,
          acName: name,
          acClassif: category,
          acdept,
          anVAT: vat,
          anRtprice: anRtPrice,
          anSaleprice: anSalePrice,
          acShowDays: byDays ? 'T' : 'F',
          // The fee is said of the amount with tax; printed invoices take it from the net price.
          anExcisePercent: fee ?? 0,
          anExciseP: ((fee ?? 0) * (100 + vat)) / 100,
          anExcise: fixedFee,
          anExciseValue: fixedFee,
          ...((fee || fixedFee) && { dutyAcSetOfTax: 'LN', dutyName: 'Lučka naknada' }),
        });
      }
    store.insertAll('THeSetItem', articles);
    store.insertAll('VOPSetItem', offered);
    // The set drops repeated categories: 5 for each of 3 locations, 15 rows.
    store.insertAll(
      'VOPSetItemCateg',
      Object.keys(locations).flatMap((acdept) =>
        [...new Set(priceList.map(({ category }) => category))].map((acClassif) => ({ acClassif, acdept })),
      ),
    );
    // Read back from the store because pricing takes whole rows, while those built above hold just
    // some of the columns.
    return store.rows('VOPSetItem');
  }

  /** Mostly guests who stay some days and pay at once; owners of the port's own boats get an invoice for the month. */
  function seedInvoices() {
    const moves: Partial<THeMove>[] = [];
    const items: Partial<THeMoveItem>[] = [];
    const fees: Partial<THeMoveItemExciseOut>[] = [];
    const fiscal: Partial<VHeMoveFiscalisation>[] = [];
    const nextKey = keyGiver();
    // From the oldest day to today, so keys are given out in the order of dates. Past days get 2
    // to 6 invoices and today 14; today's are the ones that stay open when the income seed
    // concludes the earlier days.
    for (let age = 75; age >= 0; age--)
      for (let count = age ? random.between(2, 6) : 14; count > 0; count--) {
        const acKey = nextKey('3500', dayAt(today, -age));
        const department = random.pick(Object.keys(locations));
        const boat = random.percent(45) ? random.pick(boats) : undefined;
        // Also covers a registered boat without a length: 6 to 15 m.
        const length = boat?.anLenght ?? random.between(12, 30) / 2;
        const days = random.between(1, 9);
        const offered = offers.filter(({ acdept }) => acdept === department);
        // Each location has two offers in either category, so there is a berth to pick. Extras are
        // what isn't charged by days; the buoy is, and so falls in neither list.
        const berth = offered.filter(({ acClassif }) => acClassif === (boat ? 'Mjesečni vez' : 'Dnevni vez'));
        const extras = offered.filter(({ acShowDays }) => acShowDays === 'F');
        const lines = [random.pick(berth), ...random.some(extras, random.between(0, 2))].flatMap((offer, index) => {
          const article = articles.get(offer.acIdent);
          // Metres times days: a registered boat of 7.5 m pays 7.5 × 30 = 225 for its month.
          // Extras are counted in pieces. The price 0 passed below makes `berthLine` take the one
          // from the price list.
          const quantity = offer.acShowDays === 'T' ? length * (boat ? 30 : days) : random.between(1, 3);
          const stay = offer.acShowDays === 'T' ? { numberOfDays: boat ? 30 : days, boatLength: length } : {};
          const priced = article && berthLine(article, offer, { quantity, anPrice: 0, rebate1: boat?.owner.anRebate, ...stay });
          return priced ? { offer, item: { acKey, anNo: index + 1, ...priced } } : [];
        });
        items.push(...lines.map(({ item }) => item));
        // Taken from the finished items, since a fee row carries the key and number of its line.
        // Lines without a fee add nothing.
        fees.push(...lines.flatMap(({ item, offer }) => feeOf(item, offer)));
        fiscal.push({
          acKey,
          acHrfiskalNumber: `${numberIn(acKey)}/LUKA1/1`,
          acZik: random.uuid().replaceAll('-', ''),
          acJir: random.uuid(),
        });

        // Guests have no owner record, so they fall back to the common customer, no rebate and
        // payment on the day itself.
        const customer = boat?.acsubject ?? 'Krajnji kupac';
        const clerk = random.pick([1, 1, 4]);
        const entered = enteredAt(today, -age, random.between(8, 19), random.between(0, 59));
        // The due date is counted from today: with 15 days for payment, an invoice 10 days old is
        // due in 15 - 10 = 5 days.
        moves.push({
          acKey,
          acDocType: '3500',
          acCurrency: 'EUR',
          acVerifyStatus: 'T',
          acVerifiedPrices: 'T',
          acDept: department,
          anClerk: clerk,
          anNoteClerk: clerk,
          anUserIns: clerk,
          adDate: dayAt(today, -age),
          adTimeIns: entered,
          adDateTimePrint: entered,
          ...invoiceAmounts(lines.map(({ item }) => item)),
          acReceiver: boat?.owner.acPayer || customer,
          acPrsn3: customer,
          acPayMethod: boat ? '3' : random.pick(['1', '1', '2']),
          acDoc1: boat?.acBoatName ?? random.pick(boatNames),
          acDoc2: `${department[0]}-${random.between(1, 60)}`,
          acNote: boat ? '' : random.pick(['', '', 'Gost odlazi rano ujutro.', 'Kasni dolazak, platio za noć.']),
          anFieldNB: 1,
          adDateDue: dayAt(today, (boat?.owner.anDaysForPayment ?? 0) - age),
          acPhoneUID: random.uuid(),
        });
      }
    store.insertAll('THeMove', moves);
    store.insertAll('THeMoveItem', items);
    store.insertAll('THeMoveItemExciseOut', fees);
    store.insertAll('VHeMoveFiscalisation', fiscal);
  }
}
