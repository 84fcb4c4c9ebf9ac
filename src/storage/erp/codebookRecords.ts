import { CompiledQuery } from 'kysely';
import { removeDiacritics } from '../../text/strings.ts';
import { quoted } from '../engine/names.ts';
import type { Db } from '../queries.ts';
import { tables } from '../schema.ts';
import { withoutDiacritics } from '../tables/definitions.ts';
import type { Table } from '../tables/table.ts';
import { type CodebookKind, codebooks } from './codebookRefresh.ts';

/** A record of a codebook with its values as they are shown: times are texts. */
export type CodebookRecord = Record<string, string | number | null>;

interface Field {
  name: string;
  /** "text", or "text?" when it may be empty. */
  type: string;
  isKey: boolean;
}

/** The fields that the server sends of a codebook's records. */
export function codebookFields(codebook: CodebookKind): Field[] {
  const { columns, key }: Table = tables[codebooks[codebook]];
  return Object.entries(columns).flatMap(([name, column]) => {
    if (typeof column !== 'string') return [];
    const [kind, isRequired] = column.split(' ');
    return { name, type: `${kind === 'seconds' ? 'datetime' : kind}${isRequired ? '' : '?'}`, isKey: key.includes(name) };
  });
}

/** The title of a codebook's record: the values of its key. */
export const recordTitle = (codebook: CodebookKind, record: CodebookRecord) =>
  codebookFields(codebook)
    .filter(({ isKey }) => isKey)
    .map(({ name }) => String(record[name] ?? '').trim() || ' - ')
    .join(', ');

interface Wanted {
  /** Found in any value, whatever its capitals and marks. */
  search: string;
  first: number;
  /** The last place on the page before. */
  after?: string;
}

/** So many records are looked through at a time: others have their turn after that, since a search in 100,000 takes a second. */
const partSize = 5000;

/** A page of a codebook's records, in the order in which they lie in the file. */
export async function findRecords(db: Db, codebook: CodebookKind, { search, first, after = '0' }: Wanted) {
  const table = quoted(codebooks[codebook]);
  const fields = codebookFields(codebook).map(({ name, type }) => ({
    name: quoted(name),
    value: type.startsWith('datetime') ? `datetime(${quoted(name)}, 'unixepoch', 'localtime')` : quoted(name),
  }));
  const sought = search.trim() ? [removeDiacritics(search).toLowerCase()] : [];
  const text = `concat_ws(char(10), ${fields.map(({ value }) => value)})`;
  const isFound = sought.length ? `instr(lower(${withoutDiacritics(text)}), ?)` : 'true';
  const endOfPart = `select max(place) place from (select rowid place from ${table} where rowid > ? order by rowid limit ${partSize})`;
  const recordsOfPart = `select rowid place, ${fields.map(({ name, value }) => `${value} ${name}`)} from ${table}
    where rowid > ? and rowid <= ? and ${isFound} order by rowid limit ?`;
  const ask = async (sql: string, values: unknown[]) =>
    (await db.executeQuery<CodebookRecord & { place: number }>(CompiledQuery.raw(sql, values))).rows;

  const rows: CodebookRecord[] = [];
  for (let from = Number(after); ; ) {
    const end = (await ask(endOfPart, [from]))[0]?.place;
    if (!end) return { rows };
    const found = await ask(recordsOfPart, [from, end, ...sought, first - rows.length]);
    rows.push(...found);
    if (rows.length === first) return { rows, end: String(found.at(-1)?.place) };
    from = end;
  }
}
