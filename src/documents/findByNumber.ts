import type { Rows } from '../server/rows.ts';

/** Marks the place where the search for a counter goes on. */
const mark = 'counter ';

/**
 * Finds documents also by the numbers that stand on their papers, such as 26-3100-0000260 and 260/MP1/1, which the server has in no such form: where
 * these find nothing, their counter is searched for as keys have it.
 */
export const findByNumber = <Row>(rows: Rows<Row>): Rows<Row> => ({
  ...rows,
  async load({ search, first, after }) {
    const isMarked = after?.startsWith(mark);
    const asTyped = isMarked ? undefined : await rows.load({ search, first, after });
    const counter = counterIn(search);
    if (asTyped && (asTyped.rows.length || after || !counter)) return asTyped;
    const found = await rows.load({ search: counter ?? search, first, after: isMarked ? after?.slice(mark.length) : undefined });
    return { ...found, end: found.end && mark + found.end };
  },
});

/** The counter in a number that is read on paper, with the seven digits that it has in keys. */
export function counterIn(number: string): string | undefined {
  const [, ofKey, ofBill] = /^(?:\d\d-\w+-(\d{1,7})|(\d{1,7})\/\w+\/\w+)$/.exec(number.trim()) ?? [];
  return (ofKey ?? ofBill)?.padStart(7, '0');
}
