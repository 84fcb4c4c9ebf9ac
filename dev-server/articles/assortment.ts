// The goods of the sample company, in lines with several sizes each.

export interface Line {
  /**
   * The size is appended after a blank to make the article's name, so this text has to read well
   * in front of each size: "Uređaj kupca:" becomes "Uređaj kupca: bušilica".
   */
  name: string;
  /**
   * Ordered from the smallest to the largest, because the position alone decides where an article
   * stands within the ranges of price and weight. The sizes may just as well be colours or
   * variants; a line whose colours cost the same gives equal ends, such as 9.8 and 9.8. Each entry
   * becomes one article, so a size put in the middle shifts the idents of all that follow in the
   * category.
   */
  sizes: string[];
  /**
   * Price and weight refer to one of these. KOM is what a line gets when it says nothing; others
   * are sold by M, KG, PAR or SAT.
   */
  unit: string;
  /** Net price of the smallest and of the largest size. */
  price: [smallest: number, largest: number];
  /** Weight of one unit in kilograms. */
  weight: [smallest: number, largest: number];
  /** How many make a package. */
  package?: number;
  /** How it is followed by serial numbers, and the scheme of these. */
  serials?: [kind: string, scheme: string];
  /** Weighed in the shop: its label carries the quantity. */
  weighed?: true;
  /** Return fee for the bottle. */
  deposit?: number;
  /** A code that stands on every size: it doesn't tell which one it is. */
  commonCode?: string;
  /** The VAT code for which the buyer owes the tax, or nobody does. */
  untaxed?: 'PPO';
}

/**
 * What is given here holds for all lines of the category and can't be changed by a single one,
 * except that a line may be marked as untaxed. Lines that need another tariff or supplier
 * therefore need a category of their own.
 */
interface Category {
  /**
   * Forms the beginning of each ident, so it has to be unique. Further series append their number,
   * VIJ becoming VIJ2, so a new code shouldn't look like an existing one with a number behind it,
   * or idents could coincide.
   */
  code: string;
  /**
   * Describes the category itself and goes into no article's name. It stays the same in each
   * series, so VIJ and VIJ2 lead to the same text here.
   */
  name: string;
  /** The ERP's code for the set of an article: goods, own products, services. */
  set: string;
  /**
   * Kept as text, and the type admits just these three. Seeds and fertilizers have 13, firewood
   * has 5, and the other categories have 25, services included. A line marked with "untaxed" keeps
   * this value beside its own code, so whoever works out the tax must look at the line first.
   */
  vat: '25' | '13' | '5';
  /**
   * One tariff number stands for the whole category. It is empty for services, kinds of work and
   * customers' devices, so a reader has to expect an empty text and not only a number.
   */
  tariff: string;
  /**
   * The code of the one supplier of the category. It is empty where nothing is bought in this way:
   * own products, services, kinds of work, customers' devices and returnable packaging.
   */
  supplier: string;
  /**
   * Their order decides the idents, since articles are counted through the category from line to
   * line. The first line of VIJ has 11 sizes, VIJ-0001 to VIJ-0011, so the second begins with
   * VIJ-0012. New lines are best added at the end: one put in front would give VIJ-0001, which the
   * examples of the article queries name, to another article.
   */
  lines: Line[];
}

/**
 * The fields that a line may add by name. Name, sizes, price and weight are missing on purpose of
 * the type: they come as plain arguments, and the spread in line() could otherwise replace them. A
 * new optional field of Line has to be listed here too before the table below can set it.
 */
type Extras = Partial<Pick<Line, 'unit' | 'package' | 'serials' | 'weighed' | 'deposit' | 'commonCode' | 'untaxed'>>;

/**
 * Builds a line from short arguments to keep the table below readable. "3 m|5 m|8 m|10 m" with 3.1
 * and 11.2 gives four sizes and the price range [3.1, 11.2]. Sizes are split at "|" because many
 * contain commas, such as "3,5x35". With no weights both ends are 0; with one, it holds for all
 * sizes. Extras come last in the object so that their unit replaces KOM, and last among the
 * arguments, which is why services with extras spell out 0, 0 for the weight.
 */
const line = (name: string, sizes: string, from: number, to: number, lightest = 0, heaviest = lightest, extras: Extras = {}): Line => ({
  name,
  sizes: sizes.split('|'),
  unit: 'KOM',
  price: [from, to],
  weight: [lightest, heaviest],
  ...extras,
});

/**
 * For goods cut to length: price and weight then belong to one metre, not to a whole coil or pipe.
 * "Kabel PP-Y" thus runs from 0.72 to 5.3 per metre.
 */
const metres: Extras = { unit: 'M' };
/**
 * Shared by many lines, mostly power tools. line() copies the fields but not the pair inside, so
 * all these lines hold the same array, and changing it through one line would change it for the
 * others. The same goes for the two constants below.
 */
const single: Extras = { serials: ['S', 'SERIJSKI'] };
/**
 * Used for goods such as chemical anchors, silicone, foam and grass seed. A line that also needs a
 * package spreads this constant into a new object, as the silicone does, and so leaves the
 * constant as it is.
 */
const perishable: Extras = { serials: ['O', 'LOTROK'] };
/**
 * Differs from the one above in both the kind and the scheme, so the two can't stand in for each
 * other. The paints and varnishes use it, while the thinner, brushes and rollers in the same
 * category carry no serials at all.
 */
const batch: Extras = { serials: ['K', 'LOT'] };

/**
 * The order matters as well as the content: articles are counted through all categories in turn.
 * VIJ has 65 sizes in its nine lines, so TIP-0001 gets the number 66, and a size added to VIJ
 * raises the number of each article in the categories after it. A category appended at the end
 * leaves the numbers of the first series alone. The set decides whether a category is repeated in
 * further series.
 */
export const categories: Category[] = [
  {
    code: 'VIJ',
    name: 'Vijci i matice',
    set: '100',
    vat: '25',
    tariff: '73181290',
    supplier: 'D0001',
    lines: [
      line('Vijak za drvo TORX, pocinčani', '3x20|3x30|3,5x35|4x40|4x50|4,5x60|5x70|5x80|6x100|6x120|8x160', 0.02, 0.45, 0.001, 0.04, {
        package: 200,
      }),
      line('Vijak za lim samorezni, pocinčani', '3,9x13|3,9x19|4,2x16|4,2x25|4,8x19|4,8x32|5,5x38', 0.02, 0.07, 0.001, 0.008, {
        package: 500,
      }),
      line('Vijak za gips-karton, fosfatirani', '3,5x25|3,5x35|3,5x45|3,5x55|4,2x70', 0.01, 0.04, 0.001, 0.004, { package: 1000 }),
      line('Vijak šesterokutni DIN 933 8.8', 'M5x20|M6x20|M6x30|M8x25|M8x40|M10x30|M10x50|M12x40|M12x60|M16x60', 0.04, 0.82, 0.004, 0.13, {
        package: 100,
      }),
      line('Matica šesterokutna DIN 934', 'M4|M5|M6|M8|M10|M12|M16|M20', 0.01, 0.34, 0.001, 0.06, { package: 100 }),
      line('Matica samokočna DIN 985', 'M4|M5|M6|M8|M10|M12|M16', 0.02, 0.41, 0.001, 0.05, { package: 100 }),
      line('Podloška ravna DIN 125', 'M4|M5|M6|M8|M10|M12|M16|M20', 0.01, 0.12, 0.001, 0.02, { package: 200 }),
      line('Navojna šipka DIN 975, 1 m', 'M6|M8|M10|M12|M16', 0.95, 6.4, 0.17, 1.3),
      line('Čavli građevni', '2,5x50|3,1x70|3,4x90|4,2x110', 1.9, 2.2, 1, 1, { unit: 'KG', weighed: true }),
    ],
  },
  {
    code: 'TIP',
    name: 'Tiple i sidra',
    set: '100',
    vat: '25',
    tariff: '39259010',
    supplier: 'D0001',
    lines: [
      line('Tipla najlonska', '5x25|6x30|8x40|10x50|12x60|14x70', 0.02, 0.22, 0.001, 0.01, { package: 100 }),
      line('Tipla udarna s vijkom', '5x35|6x40|6x60|8x80|8x100', 0.06, 0.24, 0.003, 0.02, { package: 100 }),
      line('Sidro čelično', 'M6x65|M8x75|M10x90|M12x110|M16x140', 0.38, 2.6, 0.02, 0.2, { package: 25 }),
      line('Tipla za gips-karton metalna', '4x38|5x52|6x65', 0.18, 0.35, 0.01, 0.02, { package: 50 }),
      line('Kemijsko sidro 300 ml', 'poliestersko|vinilestersko|epoksidno', 6.9, 17.5, 0.6, 0.7, perishable),
    ],
  },
  {
    code: 'ALR',
    name: 'Ručni alat',
    set: '100',
    vat: '25',
    tariff: '82055980',
    supplier: 'D0002',
    lines: [
      line('Čekić bravarski', '300 g|500 g|800 g|1000 g', 6.2, 12.9, 0.4, 1.2),
      line('Odvijač križni', 'PH0x75|PH1x100|PH2x125|PH3x150', 2.9, 5.6, 0.05, 0.15),
      line('Odvijač ravni', '3x75|4x100|5,5x125|8x150', 2.4, 5.1, 0.05, 0.15),
      line('Ključ viličasto-okasti', '8|10|13|17|19|22|24|27|30|32', 2.6, 14.8, 0.04, 0.5),
      line('Kliješta kombinirana', '160 mm|180 mm|200 mm', 8.9, 13.5, 0.2, 0.35),
      line('Libela aluminijska', '40 cm|60 cm|80 cm|100 cm|120 cm|200 cm', 7.8, 38, 0.3, 1.6),
      line('Mjerna vrpca', '3 m|5 m|8 m|10 m', 3.1, 11.2, 0.1, 0.4),
      line('Pila za drvo', '400 mm|450 mm|500 mm', 8.4, 12.6, 0.4, 0.5),
      line('Gletarica inox nazubljena', '4 mm|6 mm|8 mm|10 mm|12 mm', 5.9, 7.4, 0.3, 0.3),
      line('Garnitura nasadnih ključeva', '1/4", 46 dijelova|1/2", 24 dijela|1/4" i 1/2", 94 dijela', 24, 89, 1.2, 6.1),
    ],
  },
  {
    code: 'ALE',
    name: 'Električni alat',
    set: '100',
    vat: '25',
    tariff: '84672959',
    supplier: 'D0003',
    lines: [
      line('Bušilica-odvijač akumulatorska', '12 V|18 V|18 V, dvije baterije', 79, 189, 1.1, 2.4, single),
      line('Brusilica kutna', '115 mm, 720 W|125 mm, 1100 W|230 mm, 2200 W', 48, 129, 1.8, 5.4, single),
      line('Čekić bušaći SDS-Plus', '800 W|950 W|1200 W', 109, 245, 2.9, 4.2, single),
      line('Pila kružna', '160 mm|190 mm', 98, 149, 3.4, 4.3, single),
      line('Pila ubodna', '550 W|750 W', 62, 118, 1.9, 2.5, single),
      line('Miješalica za ljepilo i žbuku', '1200 W|1600 W', 89, 165, 4.2, 5.8, single),
      line('Usisavač za suho i mokro', '20 l|30 l', 92, 214, 6.5, 9.8, single),
      line('Visokotlačni perač', '120 bar|150 bar|180 bar', 119, 389, 7.2, 21, single),
      line('Agregat benzinski', '2,2 kW|3 kW|5,5 kW', 289, 890, 38, 86, { serials: ['E', 'JAMSTVO'] }),
      line('Kompresor zračni', '24 l|50 l|100 l', 129, 398, 22, 64, { serials: ['E', 'JAMSTVO'] }),
    ],
  },
  {
    code: 'BRU',
    name: 'Rezanje, brušenje, bušenje',
    set: '100',
    vat: '25',
    tariff: '68042218',
    supplier: 'D0002',
    lines: [
      line('Rezna ploča za metal', '115x1,0|125x1,0|125x1,6|180x2,0|230x2,0', 0.75, 2.4, 0.03, 0.2, { package: 25 }),
      line('Dijamantna ploča segmentna', '115|125|180|230', 6.8, 28, 0.1, 0.6),
      line('Brusni papir, list 230x280', 'P40|P60|P80|P120|P180|P240|P400', 0.35, 0.42, 0.02, 0.02, { package: 50 }),
      line('Lamelni disk 125 mm', 'P40|P60|P80|P120', 2.1, 2.1, 0.09, 0.09, { package: 10 }),
      line('Svrdlo za beton SDS-Plus', '5x110|6x110|6x160|8x160|10x160|12x210|14x210|16x310', 1.2, 11.4, 0.03, 0.3),
      line('Svrdlo za metal HSS', '2|2,5|3|3,5|4|5|6|8|10|13', 0.5, 7.9, 0.002, 0.12),
    ],
  },
  {
    code: 'BOJ',
    name: 'Boje i lakovi',
    set: '100',
    vat: '25',
    tariff: '32091000',
    supplier: 'D0004',
    lines: [
      line('Boja za unutarnje zidove, bijela', '2 l|5 l|10 l|15 l', 7.9, 42, 3.1, 23, batch),
      line('Boja fasadna akrilna, bijela', '5 l|15 l', 27.5, 74, 7.9, 23.5, batch),
      line('Lazura za drvo 0,75 l', 'bezbojna|bor|hrast|kesten|mahagonij|orah|palisander|tik', 9.8, 9.8, 0.8, 0.8, batch),
      line('Lak-boja za metal i drvo 0,75 l', 'bijela|siva|crna|crvena|plava|zelena|smeđa|žuta', 8.6, 8.6, 0.9, 0.9, batch),
      line('Temeljna boja za metal', '0,75 l siva|0,75 l crvena|2,5 l siva|2,5 l crvena', 7.4, 21.5, 1, 3.3, batch),
      line('Razrjeđivač nitro', '1 l|5 l', 3.9, 16.8, 0.9, 4.4),
      line('Kist plosnati', '25 mm|38 mm|50 mm|63 mm|80 mm|100 mm', 1.1, 5.4, 0.03, 0.12),
      line('Valjak za zidove', '10 cm|18 cm|25 cm', 2.2, 6.9, 0.08, 0.3),
      line('Krep traka 50 m', '19 mm|25 mm|38 mm|50 mm', 1.2, 3, 0.05, 0.15, { package: 36 }),
    ],
  },
  {
    code: 'KEM',
    name: 'Građevinska kemija',
    set: '100',
    vat: '25',
    tariff: '38245090',
    supplier: 'D0004',
    lines: [
      line('Ljepilo za pločice C2TE 25 kg', 'sivo|bijelo', 11.9, 14.6, 25, 25, { package: 42 }),
      line('Masa za fugiranje 2 kg', 'bijela|svijetlosiva|siva|antracit|bež|smeđa', 4.2, 4.2, 2, 2),
      line('Silikon sanitarni 280 ml', 'bezbojni|bijeli|sivi|bež|crni', 4.1, 4.6, 0.33, 0.33, { ...perishable, package: 12 }),
      line('Akrilni kit 280 ml', 'bijeli|sivi|smeđi', 1.9, 2, 0.45, 0.45, { package: 12 }),
      line('Montažna pjena 750 ml', 'ručna|pištoljska|zimska', 4.4, 6.2, 0.9, 0.9, { ...perishable, package: 12 }),
      line('Hidroizolacija polimercementna', '10 kg|20 kg', 24, 43, 10, 20),
      line('Cement CEM II 42,5 N', '25 kg', 4.3, 4.3, 25, 25, { package: 56 }),
      line('Gips modelarski', '2 kg|5 kg|25 kg', 1.9, 12.4, 2, 25),
    ],
  },
  {
    code: 'ELE',
    name: 'Elektromaterijal',
    set: '100',
    vat: '25',
    tariff: '85444995',
    supplier: 'D0005',
    lines: [
      line('Kabel PP-Y', '3x1,5|3x2,5|5x1,5|5x2,5|5x4|5x6', 0.72, 5.3, 0.13, 0.6, metres),
      line('Vodič P/F 1,5 mm²', 'plavi|smeđi|crni|žuto-zeleni', 0.22, 0.22, 0.02, 0.02, metres),
      line('Vodič P/F 2,5 mm²', 'plavi|smeđi|crni|žuto-zeleni', 0.36, 0.36, 0.03, 0.03, metres),
      line('Cijev savitljiva rebrasta', '16 mm|20 mm|25 mm|32 mm', 0.24, 0.62, 0.04, 0.12, metres),
      line('Utičnica šuko podžbukna', 'bijela|bež|antracit', 3.2, 4.9, 0.08, 0.08, { package: 10 }),
      line('Sklopka podžbukna', 'obična bijela|izmjenična bijela|križna bijela|serijska bijela', 3, 5.8, 0.07, 0.08, { package: 10 }),
      line('Automatski osigurač 1P', 'B6|B10|B16|C10|C16|C20|C25|C32', 2.6, 3.9, 0.12, 0.12, { package: 12 }),
      line('Zaštitna strujna sklopka 4P 30 mA', '25 A|40 A|63 A', 27, 46, 0.35, 0.4),
      line('Razdjelnik nadžbukni', '4 mjesta|8 mjesta|12 mjesta|18 mjesta|24 mjesta', 4.9, 31, 0.3, 2.1),
      line('Produžni kabel na bubnju', '25 m|40 m|50 m', 34, 78, 4.1, 9.3),
    ],
  },
  {
    code: 'RAS',
    name: 'Rasvjeta',
    set: '100',
    vat: '25',
    tariff: '94051140',
    supplier: 'D0005',
    lines: [
      line('LED žarulja E27', '6 W, 3000 K|9 W, 3000 K|9 W, 4000 K|12 W, 3000 K|12 W, 4000 K|15 W, 4000 K', 1.3, 3.4, 0.04, 0.08, {
        package: 10,
      }),
      line('LED žarulja GU10', '5 W, 3000 K|5 W, 4000 K|7 W, 4000 K', 1.6, 2.3, 0.04, 0.05, { package: 10 }),
      line('LED reflektor IP65', '10 W|20 W|30 W|50 W|100 W', 6.8, 41, 0.2, 1.9),
      line('LED panel 60x60', '36 W, 3000 K|36 W, 4000 K|40 W, 4000 K', 19.5, 26, 2.4, 2.6),
      line('Svjetiljka radna akumulatorska', '5 W|10 W|20 W', 18, 49, 0.4, 1.2, single),
    ],
  },
  {
    code: 'VOD',
    name: 'Vodovod i kanalizacija',
    set: '100',
    vat: '25',
    tariff: '39174000',
    supplier: 'D0006',
    lines: [
      line('Cijev PPR PN20, 4 m', '20 mm|25 mm|32 mm|40 mm|50 mm', 1.1, 6.9, 0.17, 1.05, metres),
      line('Koljeno PPR 90°', '20 mm|25 mm|32 mm|40 mm|50 mm', 0.2, 2.4, 0.01, 0.12, { package: 50 }),
      line('T-komad PPR', '20 mm|25 mm|32 mm|40 mm|50 mm', 0.26, 2.9, 0.02, 0.16, { package: 50 }),
      line('Cijev PVC kanalizacijska', '50x500|50x1000|75x1000|110x500|110x1000|110x2000|125x2000|160x3000', 1.4, 19.8, 0.2, 6.4),
      line('Koljeno PVC 45°', '50|75|110|125|160', 0.7, 6.2, 0.05, 0.5),
      line('Ventil kuglasti', '1/2"|3/4"|1"|5/4"|6/4"|2"', 4.2, 36, 0.15, 1.4),
      line('Crijevo fleksibilno 1/2"', '30 cm|40 cm|50 cm|60 cm|80 cm|100 cm', 1.9, 4.3, 0.08, 0.2),
      line('Teflonska traka', '12 m|50 m', 0.4, 1.7, 0.01, 0.05, { package: 10 }),
      line('Pumpa potopna', '400 W|750 W|1100 W', 42, 136, 4.1, 9.8, single),
    ],
  },
  {
    code: 'SAN',
    name: 'Sanitarije i grijanje',
    set: '100',
    vat: '25',
    tariff: '69109000',
    supplier: 'D0006',
    lines: [
      line('Umivaonik keramički', '45 cm|50 cm|55 cm|60 cm', 31, 64, 8.5, 14),
      line('WC školjka monoblok', 'donji odvod|stražnji odvod', 92, 98, 32, 33),
      line('Miješalica jednoručna', 'za umivaonik|za sudoper|za tuš|za kadu', 39, 72, 1.1, 1.9),
      line('Tuš kadica akrilna', '80x80|90x90|100x80|120x80', 74, 129, 9, 17),
      line('Bojler električni', '10 l|30 l|50 l|80 l|100 l', 74, 215, 6, 27, single),
      line('Radijator aluminijski, članak', '350 mm|500 mm|600 mm|800 mm', 9.2, 17.8, 0.9, 1.9),
      line('Sifon za umivaonik', 'bijeli 5/4"|kromirani 5/4"', 3.4, 14.5, 0.2, 0.5),
    ],
  },
  {
    code: 'OKO',
    name: 'Okovi i brave',
    set: '100',
    vat: '25',
    tariff: '83014090',
    supplier: 'D0002',
    lines: [
      line('Cilindar za bravu', '30/30|30/35|30/40|35/35|35/45|40/50', 7.6, 14.2, 0.2, 0.3),
      line('Brava usadna', 'sobna|kupaonska|cilindrična', 5.8, 9.4, 0.4, 0.5),
      line('Garnitura kvaka aluminijska', 'sobna|kupaonska|cilindrična', 12.4, 14.8, 0.5, 0.5),
      line('Lokot mjedeni', '20 mm|30 mm|40 mm|50 mm|60 mm', 2.1, 9.9, 0.04, 0.4),
      line('Kutnik metalni', '40x40|60x60|80x80|100x100', 0.35, 1.7, 0.03, 0.2, { package: 50 }),
      line('Lanac pocinčani', '3 mm|4 mm|5 mm|6 mm|8 mm', 1.1, 5.9, 0.16, 1.25, metres),
    ],
  },
  {
    code: 'ZAS',
    name: 'Zaštitna oprema',
    set: '100',
    vat: '25',
    tariff: '62101092',
    supplier: 'D0007',
    lines: [
      line('Rukavice radne', 'nitrilne|kožne|zimske|otporne na rez', 1.4, 8.2, 0.05, 0.15, {
        unit: 'PAR',
        package: 12,
        serials: ['P', 'VELICINA'],
      }),
      line('Cipele zaštitne S3', 'niske|visoke', 42, 49, 1.2, 1.5, { unit: 'PAR', serials: ['P', 'BROJ'] }),
      line('Kaciga zaštitna', 'bijela|žuta|plava|crvena', 5.8, 5.8, 0.38, 0.38),
      line('Naočale zaštitne', 'prozirne|tamne', 3.1, 3.4, 0.04, 0.04),
      line('Maska filtarska', 'FFP2|FFP3', 0.6, 1.8, 0.01, 0.02, { package: 20 }),
      line('Prsluk reflektirajući', 'žuti|narančasti', 2.6, 2.6, 0.13, 0.13, { serials: ['P', 'VELICINA'] }),
    ],
  },
  {
    code: 'VRT',
    name: 'Sjeme, gnojiva i supstrati',
    set: '100',
    vat: '13',
    tariff: '31052010',
    supplier: 'D0008',
    lines: [
      line('Supstrat za cvijeće', '10 l|20 l|50 l', 2.2, 7.4, 3, 15),
      line('Gnojivo NPK 15-15-15', '1 kg|5 kg|25 kg', 1.9, 19.5, 1, 25),
      line('Travna smjesa', '0,5 kg|1 kg|5 kg|10 kg', 3.9, 48, 0.5, 10, perishable),
    ],
  },
  {
    code: 'OGR',
    name: 'Ogrjev',
    set: '100',
    vat: '5',
    tariff: '44013100',
    supplier: 'D0008',
    lines: [
      line('Drveni peleti A1, vreća 15 kg', 'smreka|bukva', 4.4, 4.7, 15, 15, { package: 70 }),
      line('Briket drveni, paket 10 kg', 'okrugli|RUF', 3.1, 3.3, 10, 10, { package: 96 }),
    ],
  },
  {
    code: 'NAP',
    name: 'Napitci za gradilište',
    set: '100',
    vat: '25',
    tariff: '22011019',
    supplier: 'D0008',
    lines: [
      line('Voda izvorska, PET', '0,5 l|1,5 l', 0.26, 0.42, 0.5, 1.5, { package: 12, deposit: 0.1 }),
      line('Izotonični napitak, PET', 'limun 0,5 l|naranča 0,5 l', 0.68, 0.68, 0.5, 0.5, {
        package: 12,
        deposit: 0.1,
        commonCode: '3859300000015',
      }),
    ],
  },
  {
    code: 'PRO',
    name: 'Vlastiti proizvodi',
    set: '300',
    vat: '25',
    tariff: '85371098',
    supplier: '',
    lines: [
      line('Razdjelni ormarić ožičeni', 'stan do 60 m²|stan do 100 m²|kuća|radionica', 148, 420, 1.9, 6.2, single),
      line('Komplet vijaka za montažu kuhinje', 'mali|veliki', 8.9, 16.5, 0.8, 1.9),
    ],
  },
  {
    code: 'USL',
    name: 'Usluge',
    set: '703',
    vat: '25',
    tariff: '',
    supplier: '',
    lines: [
      line('Radni sat servisera', 'u radno vrijeme|izvan radnog vremena', 32, 48, 0, 0, { unit: 'SAT' }),
      line('Dolazak servisera', 'do 20 km|do 50 km|preko 50 km', 18, 60),
      line('Ugradnja', 'bojlera|miješalice|razdjelnika|rasvjete', 35, 95, 0, 0, { untaxed: 'PPO' }),
      line('Dostava na gradilište', 'kombijem|kamionom s dizalicom', 25, 90),
    ],
  },
  {
    code: 'RAD',
    name: 'Vrste radova',
    set: '704',
    vat: '25',
    tariff: '',
    supplier: '',
    lines: [
      line('Pregled', 'uređaja|instalacije', 0, 0, 0, 0, { unit: 'SAT' }),
      line('Popravak', 'električnog dijela|mehaničkog dijela', 0, 0, 0, 0, { unit: 'SAT' }),
      line('Zamjena', 'ležaja|četkica|grijača|brtve', 0, 0, 0, 0, { unit: 'SAT' }),
      line('Završno ispitivanje', 'pod opterećenjem', 0, 0, 0, 0, { unit: 'SAT' }),
    ],
  },
  {
    code: 'UZP',
    name: 'Uređaji u servisu',
    set: '710',
    vat: '25',
    tariff: '',
    supplier: '',
    lines: [line('Uređaj kupca:', 'bušilica|brusilica|pila|perač|agregat|kompresor|pumpa|bojler', 0, 0)],
  },
  {
    code: 'AMB',
    name: 'Povratna ambalaža',
    set: '800',
    vat: '25',
    tariff: '44152020',
    supplier: '',
    lines: [
      line('Paleta', 'EUR 1200x800|industrijska 1200x1000', 9.5, 12, 22, 26),
      line('Kutija plastična', '400x300|600x400', 4.8, 8.9, 1.1, 2),
    ],
  },
];

/** One size of a line: an article. */
export interface Good {
  /**
   * The category with its series, a dash and the place within it, filled up to four digits:
   * VIJ-0012, or VIJ2-0012 in the second series. A place above 9999 would simply be longer, so
   * idents stay distinct but would no longer sort by place.
   */
  acIdent: string;
  /**
   * The name of the line, the size and, from the second series on, the series: "Tuš kadica akrilna
   * 80x80, serija 2". Without that ending the articles of different series would share their
   * names.
   */
  acName: string;
  /**
   * Includes the series, as in VIJ2, and so differs from category.code after the first one. Rows
   * of categories have to be made for these values too, or the articles of later series would
   * point to none.
   */
  acClassif: string;
  /**
   * The very object from the table, shared by all articles of the category in each series. It is
   * meant for reading set, VAT, tariff and supplier; a change to it would reach all of them.
   */
  category: Category;
  /**
   * Also shared, by all sizes of the line. Its price and weight are ranges and not the values of
   * this article: those depend on the share below, where 0 stands for the first end and 1 for the
   * second.
   */
  line: Line;
  /** The size's place between the smallest, 0, and the largest, 1. */
  share: number;
  /** Counts through the whole assortment. */
  number: number;
}

/** Only goods and own products lie in warehouses. */
export const isKept = (set: string) => set === '100' || set === '300';

/** The whole assortment; a company that wants more articles sells its goods in further series, each with its own categories. */
export function* assortment(atLeast: number): Generator<Good> {
  // The first series is complete even when atLeast is 0, so each category exists at least once.
  // The count is compared only between series, so a series that has begun is finished and the
  // total may exceed atLeast. The loop ends because each further series adds goods; a table
  // without any kept set would keep it running for a greater number. Being a generator, it makes
  // articles only as they are taken.
  for (let series = 1, number = 0; series === 1 || number < atLeast; series++)
    for (const category of categories) {
      // From the second series on, only the sets 100 and 300 are repeated. Services, kinds of
      // work, customers' devices and packaging exist once, however many articles are wanted.
      if (series > 1 && !isKept(category.set)) continue;
      // The first series keeps the bare code, so idents such as VIJ-0001 are the same for a small
      // and a large company.
      const acClassif = series === 1 ? category.code : `${category.code}${series}`;
      // Starts anew for each category and series but runs on from line to line. Set back inside
      // the loop over the lines, it would give the first size of each line the same ident.
      let place = 0;
      // The index starts at 0 in each line, unlike place and number, because the share belongs to
      // the line: three sizes get 0, 0.5 and 1, and six get steps of 0.2. A line with a single
      // size, like the cement, would divide 0 by 0; the lower bound of 1 makes its share 0, so it
      // stands at the first end of its ranges.
      for (const line of category.lines)
        for (const [index, size] of line.sizes.entries())
          yield {
            acIdent: `${acClassif}-${String(++place).padStart(4, '0')}`,
            acName: `${line.name} ${size}${series === 1 ? '' : `, serija ${series}`}`,
            acClassif,
            category,
            line,
            share: index / Math.max(1, line.sizes.length - 1),
            number: ++number,
          };
    }
}
