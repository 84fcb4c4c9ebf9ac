/*
 * Checks how the files of several users live side by side on one device, and what import, starting
 * over and deletion do to them. Each user gets one document that bears the user's own name, so
 * reading the documents tells whose file is open. An import takes two steps: tryImport examines
 * and prepares the given bytes, and replaceByImport puts the result in the place of the present
 * file. Tests reach below the user's file, to the device's files, to damage them, interrupt
 * writing or look for copies.
 */
import { expect, test } from 'vitest';
import { sqliteForTests } from '../testing.ts';
import { filesInMemory } from './files.ts';
import { userFile } from './userFile.ts';

const sqlite3 = await sqliteForTests();

/** A device on which each user has one document. */
async function device(...users: string[]) {
  // One set of files for all users of the device, so that a mix-up of names would show.
  const files = filesInMemory(sqlite3);
  const open = async (user: string) => {
    // A user is written as 'id on server'. Without ' on ' the server is undefined, so '1' and '1
    // on mlin.example' are different users with the same id.
    const [userId = '', server] = user.split(' on ');
    const file = userFile(sqlite3, files, userId, server);
    await file.open();
    return file;
  };
  for (const user of users) {
    const file = await open(user);
    file.run('insert into detached_document (ac_id) values (?)', [`of ${user}`]);
    file.close();
  }
  return { files, open };
}

const documents = (file: ReturnType<typeof userFile>) => file.run('select ac_id from detached_document', []).rows.map(({ acId }) => acId);

test('nobody gets the documents of another user, whatever their ids look like and whichever server gave them', async () => {
  // Ids that could end up with one file name: one is the beginning of another, some hold signs
  // with a meaning in paths or names, 'š' could be flattened to 's', and the same id comes from
  // two servers.
  const users = ['1', '11', '../1', '1_import', '1.', 'š', 's', '1 on mlin.example', '1 on adria.example', '1@mlin.example'];
  const { open } = await device(...users);
  for (const user of users) {
    const file = await open(user);
    expect(documents(file)).toEqual([`of ${user}`]);
    // Ten files are on the device, but a user is shown one.
    expect(file.files()).toHaveLength(1);
  }
  const [first, second] = [await open('1'), await open('11')];
  expect(() => first.read(second.files()[0]?.name)).toThrow('Not a file of this user');
});

test('an import takes the place of the present documents only when it is sound', async () => {
  const { files, open } = await device('ana', 'ivo');
  const file = await open('ana');
  const other = files.read('vamophone_ivo.sqlite');
  // The copy made by slice keeps the sound bytes for the import below. The first 9000 bytes stay
  // intact, so the file still begins like a real database and the damage has to be found further
  // on.
  const damaged = other.slice().fill(7, 9000);
  for (const bytes of [damaged, new Uint8Array(4096).fill(1), new Uint8Array()]) await expect(file.tryImport(bytes)).rejects.toThrow();
  expect(documents(file)).toEqual(['of ana']);

  await file.tryImport(other);
  // Passing the examination changes nothing yet; the documents change with the next call.
  expect(documents(file)).toEqual(['of ana']);
  await file.replaceByImport();
  expect(documents(file)).toEqual(['of ivo']);
  expect(file.files()).toHaveLength(1);
});

test('an import that was interrupted changes nothing', async () => {
  const { files, open } = await device('ana', 'ivo');
  const file = await open('ana');
  await file.tryImport(files.read('vamophone_ivo.sqlite'));
  const write = files.write;
  let writes = 0;
  files.write = async (name, bytes) => {
    // Fails before a byte of the second write is stored. Later writes work again, so the next
    // opening can repair what was left.
    if (++writes === 2) throw new Error('The device was switched off');
    await write(name, bytes);
  };
  await expect(file.replaceByImport()).rejects.toThrow('switched off');
  // Makes sure that the interruption came at the worst moment, with the user's file gone.
  // Otherwise the last line would show nothing about recovery.
  expect(files.names()).not.toContain('vamophone_ana.sqlite');
  expect(documents(await open('ana'))).toEqual(['of ana']);
});

test('of an import that can not be taken over completely, a copy stays', async () => {
  const { files, open } = await device('ana', 'ivo');
  const other = files.open('vamophone_ivo.sqlite');
  // Nine values, as this queue has document_uid already. Marked as version 30, the file counts as
  // one whose queue is dropped, and with a row in it that calls for a copy.
  other.exec("insert into signed_document_queue values ('a', 'pdf', 'key', 1, null, 'name', 0, 0, null); pragma user_version = 30");
  await (await open('ana')).tryImport(files.read('vamophone_ivo.sqlite'));
  const copy = files.open('vamophone_ana_given_version30.sqlite');
  expect(copy.selectValue('select ac_key from signed_document_queue')).toBe('key');
});

// Each change leaves a file that SQLite can open but whose rules would harm later documents. Newer
// files are not upgraded, so the last steps of an import must cope with tables and columns that
// they lack.
test.each([
  ['changes documents by itself', 'create trigger t after insert on detached_document begin delete from detached_document; end'],
  ['takes some drafts for equal', 'create unique index i on key_value_storage (context)'],
  [
    'drops what is equal',
    `pragma writable_schema = on; update sqlite_schema set sql = replace(sql, '"user_doc_id"))', '"user_doc_id") ON CONFLICT REPLACE)')`,
  ],
  [
    'has each new draft in the bin',
    `pragma writable_schema = on; update sqlite_schema set sql = replace(sql, '"deleted_at" INTEGER NULL', '"deleted_at" INTEGER DEFAULT 1')`,
  ],
  ['is newer and lacks a table', 'drop table deleted_key_value_ids; pragma user_version = 39'],
  ['is newer and lacks a column', 'alter table detached_document drop column ac_note; pragma user_version = 39'],
  [
    'has tables without their keys',
    'create table t as select * from signed_document_queue; drop table signed_document_queue; alter table t rename to signed_document_queue',
  ],
])('of a file that %s only the rows are taken in', async (_, change) => {
  const { files, open } = await device('ana', 'ivo');
  // The schema of the user's own file before the import; afterwards it must be the same to the
  // letter, though the rows have come from the other file.
  const made = (await open('ana')).run('select name, sql from sqlite_schema order by name', []).rows;
  files.open('vamophone_ivo.sqlite').exec(change);
  const file = await open('ana');
  await file.tryImport(files.read('vamophone_ivo.sqlite'));
  await file.replaceByImport();
  expect(documents(file)).toEqual(['of ivo']);
  expect(file.run('select name, sql from sqlite_schema order by name', []).rows).toEqual(made);
});

test('an import brings codebooks, and the last numbers of bills stay those of the device', async () => {
  const { files, open } = await device('ana', 'ivo');
  // Both files use the same key and context, so a plain copy of the rows would bring in the other
  // device's number.
  const fill = (lastKey: string) =>
    `insert into key_value_storage (key, context, value) values ('3100-26', 'document_ackeys', '${lastKey}')`;
  files
    .open('vamophone_ivo.sqlite')
    .exec(`insert into key_value_storage (key, context, value) values ('a', 'orders', 'draft'); ${fill('2631009999999')};
    insert into pantheon_t_he_set_item (ac_ident) values ('VIJ-0001')`);
  const file = await open('ana');
  file.run(fill('2631000000041'), []);
  await file.tryImport(files.read('vamophone_ivo.sqlite'));
  await file.replaceByImport();
  // Sorted by context, 'document_ackeys' comes before 'orders'. The number ending in 41 is the
  // device's own, and the imported one is gone.
  expect(file.run('select value from key_value_storage order by context', []).rows).toEqual([
    { value: '2631000000041' },
    { value: 'draft' },
  ]);
  expect(file.run('select ac_ident from pantheon_t_he_set_item', []).rows).toEqual([{ acIdent: 'VIJ-0001' }]);
});

test('users who delete their data leave no copy of them, and those of others alone', async () => {
  const { open } = await device('ana', 'ivo');
  const file = await open('ana');
  await file.startOver();
  // Starting over keeps the former file as a copy beside the new one, which gives deleteAll
  // something more to remove.
  expect(file.files()).toHaveLength(2);
  await file.deleteAll();
  expect(file.files()).toHaveLength(1);
  expect(documents(file)).toEqual([]);
  expect(documents(await open('ivo'))).toEqual(['of ivo']);
});

// The first damage spans 4096 bytes within more than 900,000 and may cost up to 10 of 300 drafts.
// The second spoils the header of SQLite, which takes up the first 100 bytes, so no draft is
// demanded, only a table that can be read. The third leaves half of the bytes and demands 70.
test.each([
  { damage: 'in the middle', harm: (bytes: Uint8Array) => bytes.fill(7, 600_000, 604_096), atLeast: 290 },
  { damage: 'at the beginning', harm: (bytes: Uint8Array) => bytes.fill(7, 16, 100), atLeast: 0 },
  { damage: 'by losing its second half', harm: (bytes: Uint8Array) => bytes.slice(0, bytes.length / 2), atLeast: 70 },
])('a user who starts over with a file damaged $damage keeps it, and every draft that can be read', async ({ harm, atLeast }) => {
  const { files, open } = await device('ana');
  const before = await open('ana');
  const add = "insert into key_value_storage (key, context, value) values (?, 'orders', zeroblob(3000))";
  for (let number = 0; number < 300; number++) before.run(add, [String(number)]);
  // Closed first, so that the bytes read next hold all the drafts.
  before.close();
  const damaged = harm(files.read('vamophone_ana.sqlite'));
  await files.write('vamophone_ana.sqlite', damaged);

  const file = userFile(sqlite3, files, 'ana');
  // Opening may fail or not, depending on the damage; starting over has to work either way.
  await file.open().catch(() => undefined);
  // The second round starts over with a file that is already rescued: the drafts must survive that
  // too, and its copy comes on top of the first, which makes three files.
  for (const copies of [1, 2]) {
    await file.startOver();
    expect(Number(file.run('select count(*) as drafts from key_value_storage', []).rows[0]?.drafts)).toBeGreaterThanOrEqual(atLeast);
    expect(file.files()).toHaveLength(copies + 1);
  }
  // The first copy is still the damaged file byte for byte, so neither the rescue nor the second
  // round has written to it.
  expect(file.read('vamophone_ana_damaged1.sqlite')).toEqual(damaged);
});
