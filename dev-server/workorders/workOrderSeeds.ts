import { parcelPicture } from '../articles/parcelPicture.ts';
import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { Random } from '../core/random.ts';
import type {
  SignedDocument,
  THeCostDrv,
  THeMove,
  THeMoveItem,
  THeMoveItemFieldValue,
  THeMoveItemSerialNo,
  THeSetItem,
  THeSetSubj,
  VeskWorkOrderImageQuery,
  VeskWorkOrderSpecQuery,
  WorkOrderList,
} from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { erpUsers } from '../customers/customerSeeds.ts';
import { documentAmounts } from '../documents/documentAmounts.ts';
import { keyGiver } from '../documents/documentSeeds.ts';
import { onePagePdf } from '../files/onePagePdf.ts';
import { moveLine } from '../moves/moveLines.ts';
import { type DeviceKind, deviceKinds, servicePrices } from './serviceJobs.ts';
import { stages } from './workOrderStages.ts';

/** Somebody's boiler, air conditioner or boat: it comes back every year. */
interface Device {
  kind: DeviceKind;
  owner: THeSetSubj;
  acSerialNo: string;
  inventoryNumber?: string;
}

interface Job {
  acKey: string;
  type: string;
  device: Device;
  clerk: number;
  started: string;
  ended?: string;
}

const workers = [
  ...erpUsers.map(({ acName, acSurname, acActive = 'T' }) => ({ acWorker: `${acName} ${acSurname}`, acActive })),
  ...['Stjepan Blažević', 'Šime Lovrić', 'Krešimir Đurić'].map((acWorker) => ({ acWorker, acActive: 'T' })),
];
const technicians = ['Luka Jurić', 'Stjepan Blažević', 'Šime Lovrić', 'Krešimir Đurić'];

const isTechnicians = (type: string) => type.startsWith('81');

export function seedWorkOrders(seeding: Seeding) {
  const { store, random, today } = seeding;
  seedCatalogue(store);
  store.insertAll(
    'THrPrsn',
    workers.map((worker) => ({ ...worker, acName: worker.acWorker })),
  );
  const owners = store.rows('THeSetSubj', { where: { acBuyer: 'T', acActive: 'T', acPin: { neq: null } }, first: 40 });
  const bearers = seedCostBearers(store, random, owners);
  const articles = new Map(store.rows('THeSetItem', { where: { acSetOfItem: ['200', '703', '704'] } }).map((each) => [each.acName, each]));
  const material = store.rows('THeSetItem', {
    where: { acSetOfItem: '100', acSerialNo: 'N', tHeStock: { some: { acWarehouse: 'SERVIS' } } },
  });
  const devices = Array.from({ length: 60 }, (): Device => {
    const kind = random.pick(deviceKinds);
    const inventoryNumber = random.percent(40) ? `INV-${random.between(1000, 9999)}` : undefined;
    return { kind, owner: random.pick(owners), acSerialNo: `${kind.serial}-${random.between(100_000, 999_999)}`, inventoryNumber };
  });

  const pictures = new Map(deviceKinds.map(({ acIdent }) => [acIdent, parcelPicture(acIdent)]));
  const rows = {
    THeMove: [] as Partial<THeMove>[],
    THeMoveItem: [] as Partial<THeMoveItem>[],
    THeMoveItemSerialNo: [] as Partial<THeMoveItemSerialNo>[],
    THeMoveItemFieldValue: [] as Partial<THeMoveItemFieldValue>[],
    VeskWorkOrderSpecQuery: [] as Partial<VeskWorkOrderSpecQuery>[],
    VeskWorkOrderImageQuery: [] as Partial<VeskWorkOrderImageQuery>[],
    SignedDocument: [] as Partial<SignedDocument>[],
  };
  const nextKey = keyGiver();
  const ages = Array.from({ length: 180 }, (_, index) => (index < 6 ? 0 : random.between(1, 200))).sort((a, b) => b - a);
  for (const [index, age] of ages.entries()) {
    const type = random.pick(['8000', '8100', '8100', '8200']);
    seedWorkOrder(age, type === '8100' && index % 3 === 0 ? '8110' : type);
  }
  for (const age of [190, 160, 150, 120, 90, 60, 30, 10]) seedFrameOrder(age);
  for (const table of Object.keys(rows) as (keyof typeof rows)[]) store.insertAll(table, rows[table]);

  function seedWorkOrder(age: number, type: string) {
    const hasEnded = random.percent(age > 7 ? 93 : age ? 30 : 0);
    const job: Job = {
      acKey: nextKey(type, dayAt(today, -age)),
      type,
      device: random.pick(devices),
      clerk: random.pick([1, 1, 5, 5, 5]),
      started: dayAt(today, -age, random.between(7, 12), random.pick([0, 15, 30, 45])),
      ended: hasEnded ? dayAt(today, random.between(0, Math.min(2, age - 1)) - age, random.between(15, 18)) : undefined,
    };
    const items = itemsOf(job);
    rows.THeMoveItem.push(...items);
    seedWorks(job);
    seedPapers(job);
    const { acKey, clerk, started, ended } = job;
    const { kind, owner, acSerialNo } = job.device;
    const mileage = random.between(20_000, 140_000);
    rows.THeMove.push({
      acKey,
      acDocType: type,
      acCurrency: 'EUR',
      acDept: 'SER',
      anClerk: clerk,
      anNoteClerk: clerk,
      anUserIns: clerk,
      ...documentAmounts(items),
      acIssuer: owner.acPayer || owner.acSubject,
      acPrsn3: owner.acSubject,
      acFieldSA: type === '8200' ? bearers.find(({ acConsignee }) => acConsignee === owner.acSubject)?.acCostDrv : undefined,
      acContactPrsn: contactOf(store, owner),
      acContactPrsn3: ended && contactOf(store, owner),
      acNote: isTechnicians(type) ? `${kind.acName}, serijski broj ${acSerialNo}` : '',
      acVerifyStatus: ended ? stages.closed : stages.open,
      adDate: dayAt(today, -age),
      adTimeIns: started,
      adFieldDA: ended,
      anFieldNA: mileage,
      anFieldNB: ended ? mileage + random.between(3, 90) : mileage,
      ...(random.percent(25) && { acDoc1: `NAR-${random.between(100, 999)}`, adDateDoc1: dayAt(today, -age - 3) }),
    });
  }

  /** The technicians' own orders take no devices in; they name the device in their note. */
  function itemsOf({ acKey, type, device: { kind, acSerialNo, inventoryNumber }, ended }: Job) {
    const lines: { list: WorkOrderList; article?: THeSetItem; anQty?: number; more?: Partial<THeMoveItem> }[] = [];
    if (!isTechnicians(type)) {
      const more = { acNote: random.pick(kind.faults), _VaInventoryNumber: inventoryNumber };
      lines.push({ list: 'RECEPTION', article: articles.get(kind.acName), anQty: kind.pieces, more });
      rows.THeMoveItemSerialNo.push({ acKey, anNo: 1, acSerialNo, anQty: 1 });
      if (ended && kind.acIdent.startsWith('U')) rows.THeMoveItemFieldValue.push({ acKey, anNo: 1, ...gasReport(kind, random) });
      const again = { acNote: 'Kvar se ponovio unutar jamstva.' };
      if (random.percent(15)) lines.push({ list: 'RECLAMATION', article: articles.get(kind.services[0] ?? ''), more: again });
    }
    for (const service of random.some(kind.services, random.between(1, 2))) lines.push({ list: 'SERVICE', article: articles.get(service) });
    for (const article of random.some(material, random.between(0, 3)))
      lines.push({ list: 'MATERIAL', article, anQty: random.between(1, 4) });
    return lines.flatMap(({ list, article, anQty = 1, more }, index) => {
      const anPrice = list === 'SERVICE' || list === 'MATERIAL' ? article?.anRtPrice : 0;
      return article
        ? { ...moveLine(article, { anQty, anPrice: anPrice ?? 0 }), ...more, acKey, anNo: index + 1, workOrderList: list }
        : [];
    });
  }

  function seedWorks({ acKey, device: { kind }, clerk, started, ended }: Job) {
    const own = workers[clerk - 1]?.acWorker ?? '';
    const helpers = random.percent(45) ? [random.pick(technicians.filter((each) => each !== own))] : [];
    for (const [index, acWorker] of [own, ...helpers].entries()) {
      const anWork = random.between(2, 10) / 4;
      const acName = random.pick(kind.works);
      rows.VeskWorkOrderSpecQuery.push({
        acKey,
        anNo: index + 1,
        acWorker,
        acName,
        anWork,
        acIdent: articles.get(acName)?.acIdent,
        adWorkStart: started,
        adWorkEnd: new Date(Date.parse(started) + anWork * 3_600_000).toISOString(),
        anMileage: index ? 0 : random.between(3, 70),
        _AcNote2: ended ? random.pick(kind.results) : '',
      });
    }
  }

  /** A picture of what was found, and what the customer signed. */
  function seedPapers({ acKey, device: { kind, owner, acSerialNo }, ended }: Job) {
    const picture = { acName: `${kind.acName}, zatečeno stanje`, _AcPicture: pictures.get(kind.acIdent) };
    if (random.percent(30)) rows.VeskWorkOrderImageQuery.push({ acLnkKey: acKey, anKey: 1, ...picture });
    const content = () => onePagePdf([`Radni nalog ${acKey}`, owner.acName2 ?? '', `${kind.acName}, ${acSerialNo}`]);
    if (ended) rows.SignedDocument.push({ acKey, content: content(), fileCategory: '', fileName: `Radni_nalog_${acKey}.pdf` });
  }

  /** A yearly contract; the orders of the year are based on it. */
  function seedFrameOrder(age: number) {
    const bearer = random.pick(bearers);
    const clerk = random.pick([1, 1, 5]);
    rows.THeMove.push({
      acKey: nextKey('1320', dayAt(today, -age)),
      acDocType: '1320',
      acCurrency: 'EUR',
      acVerifyStatus: stages.open,
      anClerk: clerk,
      acDept: 'SER',
      adDate: dayAt(today, -age),
      adTimeIns: dayAt(today, -age, 9),
      acFieldSA: bearer.acCostDrv,
      acIssuer: bearer.acConsignee,
      acPrsn3: bearer.acConsignee,
      acContactPrsn: contactOf(store, { acSubject: bearer.acConsignee }),
      acNote: `Ugovor o održavanju: ${bearer.acName}`,
    });
  }
}

/** The company's form for gas devices, filled in. */
const gasReport = ({ acName }: DeviceKind, random: Random) => ({
  fieldName: '_workOrderItemGasConsumerReportData',
  fieldValue: JSON.stringify({ device: acName, pressure: random.between(18, 24), tight: true }),
});

/** Devices, services and kinds of work that only the service department knows. */
function seedCatalogue(store: Store) {
  store.insertAll('THeSetItemType', [
    { acSetOfItem: '200', acName: 'Uređaji u jamstvu', acType: 'S' },
    { acSetOfItem: '290', acName: 'Materijal izvan skladišta', acType: 'S' },
  ]);
  const common = { acActive: 'T', acVatcode: '25', anVat: 25, acDept: 'SER', acCurrency: 'EUR', acSerialNo: 'N', anUmtoUm2: 1 };
  const works = [...new Set(deviceKinds.flatMap((kind) => kind.works))];
  const code = (prefix: string, index: number) => `${prefix}-${String(index + 101).padStart(4, '0')}`;
  store.insertAll('THeSetItem', [
    ...deviceKinds.map(({ acIdent, acName }) => {
      const device = { acSetOfItem: '200', acClassif: 'UZP', acClassif2: 'SERVIS', acUm: 'KOM' };
      return { ...common, ...device, acIdent, acName, acDescr: `${acName}, s dokumentacijom proizvođača` };
    }),
    ...Object.entries(servicePrices).map(([acName, anRtPrice], index) => ({
      ...common,
      acIdent: code('USL', index),
      acName,
      acSetOfItem: '703',
      acClassif: 'USL',
      acUm: 'KOM',
      anRtPrice,
      anSalePrice: anRtPrice * 1.25,
    })),
    ...works.map((acName, index) => ({
      ...common,
      acIdent: code('RAD', index),
      acName,
      acSetOfItem: '704',
      acClassif: 'RAD',
      acUm: 'SAT',
    })),
    { ...common, acIdent: 'PUT-0001', acName: 'Dolazak i povratak', acSetOfItem: '704', acClassif: 'RAD', acUm: 'KM' },
    // One code for everything that technicians buy on the way.
    { ...common, acIdent: 'MAT-0001', acName: 'Ostali materijal', acSetOfItem: '290', acClassif: 'UZP', acUm: 'KOM' },
  ]);
}

/** Buildings and boats that bear the costs of their owners' orders. */
function seedCostBearers(store: Store, random: Random, owners: THeSetSubj[]): Partial<THeCostDrv>[] {
  const kinds = ['kotlovnica', 'klimatizacija', 'poslovna zgrada', 'skladište', 'plovilo'];
  const bearers = owners.map(({ acSubject, acName2 }, index) => ({
    acCostDrv: `OBJ-${String(index + 1).padStart(3, '0')}`,
    acName: `${acName2}, ${random.pick(kinds)}`,
    acConsignee: acSubject,
    acStatus: random.percent(90) ? 'I' : 'Z',
  }));
  store.insertAll('THeCostDrv', bearers);
  return bearers;
}

function contactOf(store: Store, { acSubject }: Partial<THeSetSubj>) {
  const person = store.row('THeSetSubjContact', { acSubject, anNo: 1 });
  return person ? `${person.acName} ${person.acSurname}` : '';
}
