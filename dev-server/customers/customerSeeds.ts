import { slug } from '../../src/ui/slug.ts';
import type { Seeding } from '../core/domain.ts';
import type { Random } from '../core/random.ts';
import type { THeSetSubj, THeSetSubjContact, THeSetSubjContactAddress } from '../core/rows.generated.ts';
import { type Town, towns } from './towns.ts';

/** The company's own people: contacts with a code in the ERP. */
export const erpUsers = [
  { anUserId: 1, acUserId: 'AKO', acName: 'Ana', acSurname: 'Kovačević', acFunction: 'Voditeljica prodaje' },
  { anUserId: 2, acUserId: 'IHO', acName: 'Ivan', acSurname: 'Horvat', acFunction: 'Komercijalist' },
  { anUserId: 3, acUserId: 'MBA', acName: 'Marko', acSurname: 'Babić', acFunction: 'Skladištar' },
  { anUserId: 4, acUserId: 'PNO', acName: 'Petra', acSurname: 'Novak', acFunction: 'Računovotkinja' },
  { anUserId: 5, acUserId: 'LJU', acName: 'Luka', acSurname: 'Jurić', acFunction: 'Serviser' },
  { anUserId: 6, acUserId: 'MVU', acName: 'Maja', acSurname: 'Vuković', acFunction: 'Komercijalistica' },
  { anUserId: 7, acUserId: 'TPE', acName: 'Tomislav', acSurname: 'Perić', acFunction: 'Vozač' },
  { anUserId: 8, acUserId: 'JKN', acName: 'Josip', acSurname: 'Knežević', acFunction: 'Skladištar', acActive: 'F' },
];

/** Works in another town than the Ana who leads the sales. */
const namesake = { anUserId: 9, acUserId: 'AK2', acName: 'Ana', acSurname: 'Kovačević', acFunction: 'Skladištarka' };

const warehouses = [
  { acSubject: 'SKL-ZG', acName2: 'Centralno skladište Zagreb', acAddress: 'Slavonska avenija 52', acPost: '10000' },
  { acSubject: 'SKL-ST', acName2: 'Skladište Split', acAddress: 'Put Mostina 8', acPost: '21000' },
  { acSubject: 'SKL-RI', acName2: 'Skladište Rijeka', acAddress: 'Industrijska ulica 17', acPost: '51000' },
  { acSubject: 'MP-ZG', acName2: 'Prodavaonica Zagreb', acAddress: 'Savska cesta 118', acPost: '10000' },
  { acSubject: 'SERVIS', acName2: 'Skladište servisa', acAddress: 'Slavonska avenija 52', acPost: '10000' },
  { acSubject: 'VOZ-1', acName2: 'Servisno vozilo', acAddress: 'Slavonska avenija 52', acPost: '10000' },
];

const departments = { VP: 'Veleprodaja', MP: 'Maloprodaja', SER: 'Servis', PRO: 'Proizvodnja', UPR: 'Uprava' };

const suppliers = [
  'Spoj vijčana roba d.o.o.',
  'Alatni centar d.o.o.',
  'Elektroalat Adria d.o.o.',
  'Kolor kemija d.o.o.',
  'Volt distribucija d.o.o.',
  'Akva sustavi d.o.o.',
  'Štit zaštitna oprema d.o.o.',
  'Agro i ogrjev d.o.o.',
];

const abroad: [Town, Partial<THeSetSubj>][] = [
  [
    { acPost: 'IT-34121', acName: 'Trst', acRegion: 'Italija', anLatitude: 45.6495, anLongitude: 13.7768 },
    {
      acName2: 'Ferramenta Bianchi s.r.l.',
      acPin: '01234567897',
      acAddress: 'Via Giuseppe Mazzini 12',
      acPhone: '+39 040 555 1200',
      acWayOfSale: 'E',
    },
  ],
  [
    { acPost: 'SI-6000', acName: 'Koper', acRegion: 'Slovenija', anLatitude: 45.5481, anLongitude: 13.7302 },
    {
      acName2: 'Gradnje Kranjc d.o.o.',
      acPin: '12345679',
      acAddress: 'Ljubljanska cesta 24',
      acPhone: '+386 5 555 12 00',
      acWayOfSale: 'E',
    },
  ],
  [
    { acPost: 'BA-71000', acName: 'Sarajevo', acRegion: 'Bosna i Hercegovina', anLatitude: 43.8563, anLongitude: 18.4131 },
    {
      acName2: 'Hadžić alati d.o.o.',
      acPin: '4200000000009',
      acAddress: 'Zmaja od Bosne 44',
      acPhone: '+387 33 555 120',
      acWayOfSale: 'I',
    },
  ],
];

/** Each kind of customer with its code, its segment and how such businesses call themselves. */
const kinds = [
  {
    skis: 'GR',
    naziv: 'Graditelji',
    segment: 'GRADNJA',
    names: ['{} gradnja d.o.o.', 'Građevinski obrt {}', '{} krovovi d.o.o.', 'Fasade {} j.d.o.o.'],
  },
  {
    skis: 'IN',
    naziv: 'Instalateri',
    segment: 'INSTALACIJE',
    names: ['Elektro {} d.o.o.', 'Vodoinstalacije {}, obrt', 'Termo {} j.d.o.o.', 'Elektroinstalacije {}'],
  },
  {
    skis: 'TR',
    naziv: 'Trgovine',
    segment: 'TRGOVINA',
    names: ['Željezarija {}', 'Trgovina {} d.o.o.', 'Boje i alati {}', '{} commerce d.o.o.'],
  },
  {
    skis: 'HO',
    naziv: 'Hoteli i ugostitelji',
    segment: 'TURIZAM',
    names: ['Apartmani {}', 'Hotel {} d.o.o.', 'Konoba {}, obrt', 'Kamp {} d.o.o.'],
  },
  {
    skis: 'JS',
    naziv: 'Javni sektor',
    segment: 'JAVNI',
    names: ['Osnovna škola Ivana Gundulića', 'Dom zdravlja', 'Dječji vrtić Sunčica', 'Komunalno poduzeće', 'Srednja strukovna škola'],
  },
  { skis: 'FO', naziv: 'Fizičke osobe', segment: 'OSTALO', names: ['{}'] },
];

const surnames =
  'Horvat Kovačević Babić Marić Jurić Novak Kovačić Knežević Vuković Marković Petrović Matić Tomić Pavlović Kovač Božić Blažević Grgić Pavić Radić Perić Filipović Šarić Lovrić Vidović Perković Popović Bošnjak Jukić Barišić Žanić Đurić Čović Šimić Brkić Vlahović Škoro Benić Crnković Dujmović'.split(
    ' ',
  );
const women = 'Ana Marija Ivana Petra Maja Lucija Katarina Martina Željka Nikolina Đurđica Tea'.split(' ');
const men = 'Ivan Marko Josip Tomislav Luka Ante Stjepan Željko Hrvoje Krešimir Dražen Šime Zvonimir'.split(' ');
const streets =
  'Vukovarska ulica|Ulica kralja Tomislava|Zagrebačka ulica|Ulica Matije Gupca|Splitska ulica|Školska ulica|Vinogradska ulica|Ulica Ivana Mažuranića|Osječka ulica|Industrijska ulica|Ulica hrvatskih branitelja|Lipova ulica|Obala kralja Petra Krešimira IV.|Radnička cesta|Ulica Ljudevita Gaja'.split(
    '|',
  );
const functions = ['Uprava', 'Nabava', 'Vođenje gradilišta', 'Skladište', 'Tajništvo', 'Računovodstvo'];

/** Everybody whom the company knows, and the company itself with its warehouses. */
export function seedCustomers({ store, random, customers: count }: Seeding) {
  store.insertAll('THeSetPostCode', [...towns, ...abroad.map(([town]) => town)]);
  store.insertAll(
    'Subjektski',
    kinds.map(({ skis, naziv }) => ({ skis, naziv })),
  );
  const own = { ...unmarked, acPost: '10000', acAddress: 'Slavonska avenija 52' };
  store.insertAll('THeSetSubj', [
    { ...own, acSubject: 'DEMO', acName2: 'Demo d.o.o.', acPin: store.row('CompanySettings', { id: 1 })?.pantheonCompanyPIN },
    { ...own, acSubject: 'GOTOVINA', acName2: 'Krajnji kupac', acBuyer: 'T', acPayer: 'GOTOVINA', acPayMethod: '1', acWayOfSale: 'K' },
    ...warehouses.map((warehouse) => ({ ...own, ...warehouse, acWarehouse: 'T' })),
    ...Object.entries(departments).map(([acSubject, acName2]) => ({ ...own, acSubject, acName2, acDept: 'T' })),
  ]);
  store.insertAll(
    'THeSetSubjContact',
    [...erpUsers, namesake].map((user) => ({ acSubject: 'DEMO', anNo: user.anUserId, acActive: 'T', ...user })),
  );

  const partners = [
    ...suppliers.map((name, index) => supplier(random, `D${String(index + 1).padStart(4, '0')}`, name)),
    ...Array.from({ length: count }, (_, index) => customer(random, index + 1)),
    ...abroad.map(([town, details], index) => ({ ...customer(random, count + index + 1, town), ...details })),
  ];
  store.insertAll('THeSetSubj', partners.map(withWeb));
  const contacts = partners.flatMap((partner, index) => contactsOf(random, partner, index));
  store.insertAll(
    'THeSetSubjContact',
    contacts.map(({ addresses: _, ...contact }, index) => ({ ...contact, anUserId: 1001 + index })),
  );
  store.insertAll(
    'THeSetSubjContactAddress',
    contacts.flatMap(({ acSubject, anNo, addresses }) => addresses.map((address) => ({ acSubject, anNo, ...address }))),
  );
}

/** A partner in no role yet. */
export const unmarked = { acActive: 'T', acBuyer: 'F', acSupplier: 'F', acWarehouse: 'F', acDept: 'F', acBuyerLimitCtrl: 'N' };

function partner(random: Random, { acPost, anLatitude, anLongitude }: Town): Partial<THeSetSubj> {
  const near = () => (random.fraction() - 0.5) / 50;
  return {
    ...unmarked,
    acPin: random.taxNumber(),
    acPost,
    acAddress: `${random.pick(streets)} ${random.between(1, 120)}`,
    anLatitude: anLatitude + near(),
    anLongitude: anLongitude + near(),
    acPhone: landline(random, acPost),
    acPayMethod: '3',
    anDaysForPayment: random.pick([0, 15, 30, 30, 45, 60]),
    acWayOfSale: 'Z',
  };
}

const supplier = (random: Random, acSubject: string, acName2: string): Partial<THeSetSubj> => ({
  ...partner(random, random.pick(towns)),
  acSubject,
  acName2,
  acPayer: acSubject,
  acSupplier: 'T',
  acBuyer: random.percent(25) ? 'T' : 'F',
});

function customer(random: Random, number: number, town = random.pick(towns)): Partial<THeSetSubj> {
  const acSubject = `K${String(number).padStart(5, '0')}`;
  const kind = random.pick(kinds);
  const isPerson = kind.skis === 'FO';
  const surname = random.pick(surnames);
  const limit = random.percent(30) ? random.between(2, 40) * 500 : undefined;
  return {
    ...partner(random, town),
    acSubject,
    acName2: random.pick(kind.names).replace('{}', isPerson ? `${random.pick([...women, ...men])} ${surname}` : surname),
    // Some are branches of an earlier customer, who pays for them.
    acPayer: number > 20 && random.percent(8) ? `K${String(random.between(1, 20)).padStart(5, '0')}` : acSubject,
    acBuyer: 'T',
    acActive: random.percent(96) ? 'T' : 'F',
    acSkis: kind.skis,
    acFieldSa: kind.segment,
    // Nobody has saved yet where these are.
    ...(number % 5 === 3 && { anLatitude: undefined, anLongitude: undefined }),
    // They want a logistic label on each pallet.
    acFieldSb: number % 4 === 0 ? 'SSCC' : undefined,
    acWayOfSale: isPerson ? 'K' : 'Z',
    acPayMethod: isPerson ? '1' : '3',
    acPriceRate: random.pick(['1', '1', '2', '3']),
    anRebate: random.pick([0, 0, 0, 3, 5, 8, 10, 12]),
    anClerk: random.pick([1, 2, 2, 6, 6]),
    ...(limit && { anLimit: limit, acBuyerLimitCtrl: 'T' }),
  };
}

type ContactSeed = Partial<THeSetSubjContact> & { addresses: Partial<THeSetSubjContactAddress>[] };

const domainOf = ({ acName2 }: Partial<THeSetSubj>) => `${slug(acName2 ?? '').replace(/-(doo|jdoo|obrt)$/, '')}.example`;

/** Some still have a fax, and some a website. */
const withWeb = (partner: Partial<THeSetSubj>, index: number): Partial<THeSetSubj> => ({
  ...partner,
  ...(index % 4 === 0 && { acFax: partner.acPhone?.replace(/.$/, '0') }),
  ...(index % 3 === 0 && { acHttpPath: `www.${domainOf(partner)}` }),
});

/** Other ways to reach people than telephone and e-mail, one after the other. */
const otherTypes = [
  (name: string) => ({ acType: 'S', acPhone: name }),
  () => ({ acType: '4', acPhone: '+385 1 555 0144', acNote: 'Poslije 17 sati' }),
  (name: string) => ({ acType: 'J', acPhone: `https://chat.example/${name}` }),
  () => ({ acType: 'I', acPhone: '+385 91 555 0112', acNote: 'Dežurni' }),
  (name: string) => ({ acType: 'H', acPhone: `${name}.example` }),
  (name: string) => ({ acType: 'x', acPhone: `${name}@posta.example` }),
];

/** The company itself, with number 0, and the people who work there. */
function contactsOf(random: Random, partner: Partial<THeSetSubj>, number: number): ContactSeed[] {
  const { acSubject, acPhone, acSkis } = partner;
  const domain = domainOf(partner);
  const company: ContactSeed = {
    acSubject,
    anNo: 0,
    acActive: 'T',
    addresses: [
      { acType: '1', acPhone, acNote: 'Centrala' },
      { acType: 'E', acPhone: `info@${domain}`, acNote: '' },
    ],
  };
  const people = Array.from({ length: acSkis === 'FO' ? 0 : random.between(0, 3) }, (_, index): ContactSeed => {
    const acName = random.pick(index % 2 ? men : women);
    const acSurname = random.pick(surnames);
    const mobile = { acType: '5', acPhone: `+385 9${random.pick([1, 5, 8, 9])} 555 ${random.between(1000, 9999)}`, acNote: '' };
    const email = { acType: 'E', acPhone: random.percent(85) ? `${slug(acName)}.${slug(acSurname)}@${domain}` : '', acNote: '' };
    const other = index ? [] : [otherTypes[number % otherTypes.length]?.(`${slug(acName)}.${slug(acSurname)}`) ?? {}];
    return {
      acSubject,
      anNo: index + 1,
      acActive: 'T',
      acName,
      acSurname,
      acFunction: random.pick(functions),
      addresses: [mobile, email, ...other],
    };
  });
  return [company, ...people];
}

function landline(random: Random, post: string): string {
  const area = post.slice(0, 2);
  return `+385 ${area === '10' ? '1' : area} 555 ${random.between(1000, 9999)}`;
}
