// How fast the local database is, in a browser that keeps its files, and how fast a PDF is made: npm run bench

import type { DocumentType } from '../src/session/user.ts';
import { type TableName, tables } from '../src/storage/schema.ts';
import { databaseOnDevice } from '../test/database/browser.ts';
import { measurePdf } from './benchPdf.ts';

/**
 * Also the divisor for the articles a second. The functions that run on the page can't see it and
 * write the number out.
 */
const count = 100_000;
const things = ['Vijak', 'Čavao', 'Matica', 'Podložna pločica', 'Šarka', 'Ključ', 'Žica', 'Cijev', 'Ventil', 'Brtva'];
const sizes = ['M4', 'M6', 'M8', 'M10', 'M12', '20 mm', '35 mm', '50 mm', 'pocinčano', 'inox'];

/** As the server sends it, with a value in every field. */
function record(table: TableName, number: number): Record<string, unknown> {
  const record: Record<string, unknown> = {};
  // The kind of a column decides its value: for number 10 a text is "T", a figure 2.5, and a time
  // the same moment in each row.
  for (const [column, kind] of Object.entries(tables[table].columns)) {
    if (kind === 'text') record[column] = 'T';
    if (kind === 'integer' || kind === 'real') record[column] = number / 4;
    if (kind === 'seconds') record[column] = '2026-01-15T10:15:30.000+01:00';
  }
  return record;
}

function article(number: number) {
  // The last three digits choose the words: 1234 becomes "Šarka M10 M8 1234". So 19 of 100 names
  // contain M8, and none contains M9, which the searches below rely on.
  const name = [things[number % 10], sizes[Math.floor(number / 10) % 10], sizes[Math.floor(number / 100) % 10], number].join(' ');
  const texts = { acName: name, acNote: `${name}, iz kataloga`, acClassif: `K${number % 50}`, acCode: `3850000${number}` };
  // The order matters: the texts come last and replace the "T" that record has put into the same
  // columns.
  return { ...record('pantheonTHeSetItem', number), acIdent: `A${number}`, ...texts };
}

function customer(number: number) {
  // One customer in ten is a "Čavao", so the search for that word meets 2,000 of the 20,000.
  const texts = { acName2: `${things[number % 10]} ${number} d.o.o.`, acAddress: `Šetalište ${number}`, acPayer: `K${number % 100}` };
  return { ...record('pantheonTHeSetSubj', number), acSubject: `K${number}`, ...texts };
}

/**
 * Numbers run from 0, and the rows are wrapped as in an answer of the server, since the page hands
 * the bytes over to be loaded as they are.
 */
const answer = (make: (number: number) => object, length: number) =>
  JSON.stringify({ data: { rows: Array.from({ length }, (_, number) => make(number)) } });
const device = await databaseOnDevice({ 'articles.json': answer(article, count), 'customers.json': answer(customer, 20_000) });
const { page, close } = await device.start();
try {
  const drafts = await page.evaluate(measureDrafts);
  console.log(`${milliseconds(drafts.small)} to save a small draft, ${milliseconds(drafts.large)} for one of 0.8 MB`);
  console.log(`${milliseconds(drafts.besideOthers)} beside 100 of them that the home page counts and a list shows`);
  const times = await page.evaluate(measureArticles);
  // If loading takes 2,500 ms, this gives 40,000 articles a second.
  console.log(`${Math.round(count / (times.load / 1000)).toLocaleString('en')} articles a second, from the network into the file`);
  console.log(`${milliseconds(times.page)} for a page of a search among them (${milliseconds(times.nothing)} when nothing is found)`);
  console.log(`${milliseconds(times.customers)} among 20,000 customers (${milliseconds(times.nobody)} when nobody is found)`);
  console.log(`${milliseconds(times.code)} for a barcode`);
  console.log(
    `${milliseconds(times.wait)} to save a draft while articles are written, at most ${milliseconds(times.longestWait)}: their index is made in one go`,
  );
  // Has to come after measureArticles, which has filled the database that is opened here.
  const opening = await page.evaluate(measureOpening);
  console.log(
    `${milliseconds(opening.usual)} to open all this (${milliseconds(opening.withNewColumn)} once, when articles get a new column)`,
  );
} finally {
  // Runs after a failed measurement too, so that no browser is left behind.
  await close();
  await device.end();
}

const pdf = await measurePdf();
console.log(`${milliseconds(pdf.later)} for a PDF of 300 lines (${milliseconds(pdf.first)} for the first one, with its letters)`);

function milliseconds(time: number) {
  return `${time.toFixed(1)} ms`;
}

/** This and the next ones run on the page. */
async function measureDrafts() {
  // Only the text of these functions reaches the page. They can use the global `database` and what
  // they make themselves, but nothing else from here.
  const { middleOf, putText } = database;
  const data = await database.openLocalData('drafts');
  const draftOf = (lines: number) =>
    JSON.stringify({ items: Array.from({ length: lines }, (_, anNo) => ({ anNo, acIdent: `A${anNo}`, acName: 'Čavao pocinčani' })) });
  // Two large drafts that differ by one line take turns, so that a save brings another text than
  // the one before it.
  const [small, ...large] = [draftOf(10), draftOf(13_500), draftOf(13_501)] as const;
  const save = (key: number, text: string) => putText(data.db, { context: 'generic_documents', key: `${key}`, userDocId: 1 }, text);
  const saveLarge = (number: number) => save(0, large[number % 2] ?? '');
  // The row is there before the clock starts: the large saves measured below replace a draft and
  // don't add one.
  await saveLarge(0);
  const times = { small: await middleOf(101, () => save(1, small)), large: await middleOf(101, saveLarge) };
  // Keys 1 to 100 lie beside key 0, which goes on being saved. Key 1 takes the place of the small
  // draft, whose time has been measured by then.
  for (let key = 1; key <= 100; key++) await save(key, large[0]);
  database.watchDrafts(data);
  const besideOthers = await middleOf(101, saveLarge);
  await data.close();
  return { ...times, besideOthers };
}

async function measureArticles() {
  const { middleOf, putText, timeOf } = database;
  const data = await database.openLocalData('articles');
  // A first query is over before the clock starts, so that opening the database doesn't count as
  // loading.
  await database.run(data, 'select 1');
  const waits: number[] = [];
  const load = await timeOf(async () => {
    const answer = await fetch('/articles.json');
    const bytes = new Uint8Array(await answer.arrayBuffer());
    let isLoading = true;
    // The flag falls on a failure too. Otherwise the loop below would save drafts for ever, and
    // the wait after it would never pass the error on.
    const loaded = data.load('pantheonTHeSetItem', bytes).finally(() => {
      isLoading = false;
    });
    const saveDraft = () => putText(data.db, { context: 'generic_documents', key: 'draft', userDocId: 1 }, 'line '.repeat(1000));
    // One save after the other, with no pause, for as long as loading lasts: each entry is what a
    // user would wait at that moment.
    while (isLoading) waits.push(await timeOf(saveDraft));
    await loaded;
  });
  const stock = Array.from({ length: 100_000 }, (_, number) => ({ acIdent: `A${number}`, acWarehouse: 'VP1', anStock: number }));
  await data.load('pantheonTHeStock', stock);
  // A second code for each article, in another table than its own. The lookups below take turns
  // between the two: run 4 asks for 3851111774, the code made here for A774, and run 5 for
  // 3850000775, which A775 brought along itself.
  const codes = stock.map(({ acIdent }, number) => ({ acIdent, acSubject: '', acCode: `3851111${number}` }));
  await data.load('pantheonTHeSetItemExtItemSubj', codes);
  const customers = await fetch('/customers.json');
  await data.load('pantheonTHeSetSubj', new Uint8Array(await customers.arrayBuffer()));
  const sale = { acWarehouse: 'VP1', subject: 'K1', dateNow: new Date().toISOString() };
  const settings = { minStock: 0, showOnlyInStock: false, ignoreWarehouse: false };
  const search = (text: string) => database.articlePage(data.db, { ...sale, ...settings, search: text, first: 32 }, {} as DocumentType);
  const searchCustomers = (text: string) => database.customerPage(data.db, { search: text, first: 32 });
  // Sorted as numbers; without the comparison, 100 would stand before 20. Then the middle entry is
  // the usual wait and the last one the longest, and both are 0 if no draft was saved.
  waits.sort((one, other) => one - other);
  const times = {
    load,
    page: await middleOf(21, () => search('m8')),
    nothing: await middleOf(21, () => search('m9')),
    customers: await middleOf(21, () => searchCustomers('čavao')),
    nobody: await middleOf(21, () => searchCustomers('xyz')),
    code: await middleOf(21, (number) =>
      database.articleWithCode(data.db, { ...sale, barcode: `385${number % 2 ? '0000' : '1111'}77${number}` }),
    ),
    wait: waits[Math.floor(waits.length / 2)] ?? 0,
    longestWait: waits.at(-1) ?? 0,
  };
  await data.close();
  return times;
}

async function measureOpening() {
  const open = async (sql = 'select 1') => {
    const data = await database.openLocalData('articles');
    await database.run(data, sql);
    await data.close();
  };
  const usual = await database.middleOf(21, () => open());
  // Taking a column away makes the file look like one from before that column. The next opening
  // has to add it, and can be timed just once, because afterwards the column is there.
  await open('alter table pantheon_t_he_set_item drop column an_dim_weight');
  return { usual, withNewColumn: await database.timeOf(open) };
}
