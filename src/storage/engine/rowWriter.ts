import type { ServerRow } from '../erp/answerRows.ts';
import { inSeconds, secondsNow } from '../seconds.ts';
import type { Table } from '../tables/table.ts';
import { quoted } from './names.ts';
import type { Statements } from './statements.ts';

/**
 * Writes records of the server into a table, new ones and known ones. A record can lack fields that are empty; columns of which none has said
 * anything keep their values. Answers for each record whether it is new or changed.
 */
export function rowWriter(runner: Statements['runner'], name: string, table: Table) {
  let met: ServerRow = {};
  let write = (_row: ServerRow) => false;
  return (row: ServerRow): boolean => {
    if (Object.keys(row).some((field) => !(field in met))) {
      met = { ...met, ...row };
      write = writerOf(runner, name, table, met);
    }
    return write(row);
  };
}

function writerOf(runner: Statements['runner'], name: string, table: Table, met: ServerRow) {
  const { key, emptyKeysAreEqual, serverNames } = table;
  const keyFields = key.map((column) => serverNames?.[column] ?? column);
  if (!keyFields.some((field) => field in met)) throw new Error(`Records for ${name} have no ${key.join(', ')}`);
  const fields = fieldsIn(table, { ...Object.fromEntries(keyFields.map((field) => [field, null])), ...met });
  const keyPlaces = key.map((column) => fields.findIndex((field) => field.column === column));

  const written = fields.map(({ column }) => quoted(column));
  const values = written.map((_, index) => `?${index + 1}`);
  const changes = written.map((column) => `${column} = excluded.${column}`);
  const upsert = runner(
    `insert into ${quoted(name)} (${written}) values (${values}) on conflict (${key.map(quoted)}) do update set ${changes}
     where (${written}) is not (${written.map((column) => `excluded.${column}`)})`,
  );
  // SQLite takes rows with an empty key for different ones, and would add one at each download.
  const hasSameKey = key.map((column, index) => `${quoted(column)} is ?${(keyPlaces[index] ?? 0) + 1}`).join(' and ');
  const update = runner(`update ${quoted(name)} set (${written}) = (${values}) where ${hasSameKey} and (${written}) is not (${values})`);
  const insertMissing = runner(
    `insert into ${quoted(name)} (${written}) select ${values} where not exists (select 1 from ${quoted(name)} where ${hasSameKey})`,
  );

  return (row: ServerRow): boolean => {
    const values = fields.map(({ column, field, isTime }) => {
      const value = storedValue(row[field], isTime);
      // A download asks for what changed after the newest time here: after one in the future nothing would come any more.
      return column === 'adTimeChg' && Number(value) > secondsNow() ? null : value;
    });
    const keyValues = keyPlaces.map((place) => values[place]);
    if (!emptyKeysAreEqual || !keyValues.includes(null)) return upsert(values) > 0;
    return update(values) + insertMissing(values) > 0;
  };
}

/** The columns of a table that a record of the server has, each with the record's name for it. */
export const fieldsIn = ({ columns, serverNames }: Table, record: ServerRow) =>
  Object.entries(columns)
    .map(([column, kind]) => ({ column, kind, field: serverNames?.[column] ?? column }))
    .filter(({ kind, field }) => typeof kind === 'string' && field in record)
    .map(({ column, kind, field }) => ({ column, field, isTime: String(kind).startsWith('seconds') }));

/** A value of the server as the device keeps it. */
export function storedValue(value: unknown, isTime: boolean) {
  if (typeof value !== 'string') return value ?? null;
  return isTime ? inSeconds(value) : value.trim();
}
