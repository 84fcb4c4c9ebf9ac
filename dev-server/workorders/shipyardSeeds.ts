/*
 * Builds 36 sample work orders for the shipyard, from old invoiced ones to some of today.
 * Subjects, vessels, task names and materials are inserted first, since seedWork reads the
 * materials back from the store. Then seedWorkOrder calls seedItem, and that calls seedWork, each
 * handing down the id of the row it has inserted. The age in days sets the order's status, which
 * in turn limits what its items, tasks and works may look like.
 */
import { parcelPicture } from '../articles/parcelPicture.ts';
import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { SelvardUserMobileWorkOrderItemDto } from '../core/rows.generated.ts';
import { keepSavedFile } from '../files/savedFiles.ts';

/**
 * The place in this list plus one is written as subjectId on the items, so the order of entries
 * matters.
 */
const subjects = [
  { shortName: 'Jadran charter', longName: 'Jadran charter d.o.o., Biograd na Moru' },
  { shortName: 'Ribarstvo Kali', longName: 'Ribarska zadruga Kali' },
  { shortName: 'Kornati izleti', longName: 'Kornati izleti, obrt za prijevoz putnika' },
  { shortName: '', longName: 'Lučka uprava Zadarske županije' },
  { shortName: 'Nautika Šibenik', longName: 'Nautika Šibenik d.o.o.' },
];

const vessels = ['Sveti Nikola', 'Bura', 'Kapetan Luka', 'Zlatna ribica', 'Galeb II', 'Lučka straža 4', 'Vela Luka', 'Maestral'].map(
  (name) => ({
    name,
  }),
);

/** Kinds of work with their tasks and the materials that may be used for them. */
const groups = [
  {
    name: 'Strojarski radovi',
    tasks: ['Zamjena ulja i filtera', 'Pregled rashladnog sustava', 'Podešavanje ventila', 'Zamjena impelera'],
    materials: { 'Motorno ulje 15W-40': 'l', 'Filter ulja': 'kom', Impeler: 'kom', 'Rashladna tekućina': 'l' },
    works: [
      ['Istrošen impeler.', 'Zamijenjen impeler i brtva.'],
      ['Redovni servis.', 'Zamijenjeno ulje i filteri.'],
    ],
  },
  {
    name: 'Brodska elektrika',
    tasks: ['Provjera akumulatora', 'Zamjena navigacijskih svjetala', 'Mjerenje izolacije', 'Spajanje punjača'],
    materials: { 'Kabel 2x2,5 mm²': 'm', 'Navigacijsko svjetlo LED': 'kom', 'Osigurač 32 A': 'kom' },
    works: [
      ['Korodirani kontakti.', 'Očišćeni kontakti, zamijenjene stezaljke.'],
      ['Svjetlo ne radi.', 'Zamijenjeno navigacijsko svjetlo.'],
    ],
  },
  {
    name: 'Bojenje i zaštita trupa',
    tasks: ['Pranje trupa', 'Brušenje', 'Temeljni premaz', 'Antivegetativni premaz', 'Zamjena anoda'],
    materials: { 'Antivegetativni premaz': 'l', 'Temeljni premaz': 'l', 'Cink-anoda 1 kg': 'kom', 'Brusni papir P120': 'kom' },
    works: [
      ['Obrastao trup.', 'Trup opran, obrušen i premazan.'],
      ['Potrošene anode.', 'Postavljene nove anode.'],
    ],
  },
];

/**
 * Derived from the list above, so a group with a new property needs no separate type.
 */
type Group = (typeof groups)[number];
/**
 * Partial, because seedWorkOrder hands over only the fields that an item copies from its order.
 */
type Item = Partial<SelvardUserMobileWorkOrderItemDto>;

export function seedShipyard({ store, random, today }: Seeding) {
  // These users must be in the store already, as the items are shared out among them.
  const users = store.rows('ApplicationUser', { where: { userName: ['demo', 'servis'] } }).map(({ id }) => id);
  const picture = parcelPicture('SELVARD');
  store.insertAll('SelvardLocalWorkOrderReturnSubjectDto', subjects);
  store.insertAll('SelvardLocalWorkOrderReturnProjectDto', vessels);
  // Each task name also becomes an Item, because a task refers to its item by name.
  store.insertAll(
    'Item',
    groups.flatMap(({ tasks }) => tasks.map((name) => ({ name }))),
  );
  // A group has no id of its own; its place plus one serves instead, so materials for electrics
  // get 2. seedItem and seedWork count the same way.
  const materials = groups.flatMap((group, index) =>
    Object.entries(group.materials).map(([name, unitOfMeasure]) => ({ name, unitOfMeasure, itemGroupId: index + 1 })),
  );
  store.insertAll('SelvardMaterialReturnDto', materials);
  // Orders lie five days apart: number 1 is 175 days old and number 36 is from today.
  for (let number = 1; number <= 36; number++) seedWorkOrder(number, (36 - number) * 5);

  function seedWorkOrder(documentNumber: number, age: number) {
    // Numbers 1 to 17 are thus INVOICED and 18 to 27 DONE. Of the rest, 30, 33 and 36 are NOT_DONE
    // and the others IN_PROGRESS.
    const status = age > 90 ? 'INVOICED' : age > 40 ? 'DONE' : documentNumber % 3 ? 'IN_PROGRESS' : 'NOT_DONE';
    const subject = random.pick(subjects);
    const projectName = random.pick(vessels).name;
    const order = store.insert('SelvardLocalWorkOrderReturnDto', {
      id: `RN-${today.getFullYear()}-${String(documentNumber).padStart(4, '0')}`,
      date: dayAt(today, -age, 8),
      dateEnd: dayAt(today, random.between(8, 25) - age, 16),
      location: random.pick(['Suhi vez', 'Gat 2', 'Hala A', 'Marina Borik']),
      note: random.percent(40) ? 'Brod mora biti u moru do kraja tjedna.' : '',
      hasFiles: random.percent(50),
      subjectLongName: subject.longName,
      documentNumber,
      status,
      projectName,
    });
    const file = { workOrderId: order.id, name: `${projectName}.png`, description: 'Stanje pri dolasku', contentType: 'image/png' };
    if (order.hasFiles) keepSavedFile(store, picture, file);
    // The spread keeps the order's id, and the properties after it replace the picture's name,
    // description and type.
    const list = { ...file, name: 'Popis opreme.txt', description: 'Što je na brodu', contentType: 'text/plain' };
    if (documentNumber % 5 === 0) keepSavedFile(store, new TextEncoder().encode('Sidro, 2 jarbola, pomoćni motor\n'), list);
    // Each group drawn gives one item. The order's fields are repeated on it, as the app's list of
    // items reads them from there.
    for (const group of random.some(groups, random.between(1, 3)))
      seedItem(group, age, {
        workOrderId: order.id,
        workOrderStatus: status,
        workOrderLocation: order.location,
        workOrderDateEnd: order.dateEnd,
        projectName,
        subjectId: subjects.indexOf(subject) + 1,
        subjectShortName: subject.shortName,
        subjectLongName: subject.longName,
      });
  }

  function seedItem(group: Group, age: number, order: Item) {
    const isOpen = order.workOrderStatus === 'NOT_DONE' || order.workOrderStatus === 'IN_PROGRESS';
    // Items of closed orders have all been begun, those of a NOT_DONE order never, and those in
    // progress in about 60 of 100 cases.
    const isBegun = !isOpen || (order.workOrderStatus === 'IN_PROGRESS' && random.percent(60));
    // In a closed order all tasks are finished; in an open one only a begun item can have finished
    // tasks, which keeps them in accord with its status.
    const tasks = random.some(group.tasks, 3).map((itemName, index) => ({
      itemName,
      note: index ? '' : 'Javiti voditelju kad je gotovo.',
      finished: !isOpen || (isBegun && random.percent(40)),
    }));
    // The group is left out where the age divides by 7, which with steps of five days means orders
    // 1, 8, 15, 22, 29 and 36.
    const item = store.insert('SelvardUserMobileWorkOrderItemDto', {
      ...order,
      userId: random.pick(users),
      status: isBegun ? (isOpen ? 'IN_PROGRESS' : 'DONE') : 'NOT_DONE',
      deadlineDate: dayAt(today, random.between(4, 8) - age, 16),
      note: random.percent(30) ? 'Prije radova nazvati skipera.' : '',
      // The office hasn't said yet of what kind some jobs are.
      ...(age % 7 ? { itemGroupId: groups.indexOf(group) + 1, itemGroupName: group.name } : {}),
      unfinishedItems: tasks.filter(({ finished }) => !finished).length,
    });
    store.insertAll(
      'SelvardWorkOrderItemItem',
      tasks.map((task) => ({ ...task, workOrderItemId: item.id })),
    );
    // Works fall on the days after the order's date but never in the future: an order 10 days old
    // with three works gets them 7, 8 and 9 days ago, while for one of today all are dated today.
    for (let days = isBegun ? random.between(1, 3) : 0; days > 0; days--)
      seedWork(group, item.id, dayAt(today, Math.min(0, days - age), 9));
  }

  function seedWork(group: Group, workOrderItemId: number, date: string) {
    const [cause, remedy] = random.pick(group.works);
    // Some works last longer than a day, and the hours aren't carried over into days: 26 hours and
    // 15 minutes are written as P0W0DT26H15M0S.
    const hours = random.percent(10) ? 26 : random.between(1, 7);
    const time = `P0W0DT${hours}H${random.pick([0, 15, 30, 45])}M0S`;
    const materials = random.percent(15) ? 'Krpe, razrjeđivač' : undefined;
    const note = random.percent(25) ? 'Nastavak sutra.' : undefined;
    const work = { workOrderItemId, date, time, cause, remedy, note, materials };
    const { id: workId } = store.insert('SelvardWorkOrderItemWorkWithoutFilesReturnDto', work);
    // Materials are either described in free text or listed as rows, not both.
    if (materials) return;
    const usable = store.rows('SelvardMaterialReturnDto', { where: { itemGroupId: groups.indexOf(group) + 1 } });
    for (const { id: materialId, name: materialName, unitOfMeasure } of random.some(usable, random.between(0, 2))) {
      // Halves are possible: the quantity runs from 0.5 to 6.
      const quantity = random.between(1, 12) / 2;
      store.insert('SelvardWorkOrderItemWorkMaterialReturnDto', { workId, materialId, materialName, unitOfMeasure, quantity });
    }
  }
}
