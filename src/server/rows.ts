import { answerKey } from './handled.ts';
import type { Operation } from './operation.ts';
import { askForScreen } from './useAnswer.ts';
import { withoutNulls } from './withoutNulls.ts';

/** The source of a long list's rows, a page at a time: the server, or the device. */
export interface Rows<Row> {
  /** Says what the rows are; with another key it is another list. */
  key: readonly unknown[];
  load: (wanted: WantedPage) => Promise<RowPage<Row>>;
  /** Another source to search, for rows on the device, which may lack what the user looks for. */
  elsewhere?: Elsewhere<Row>;
}

interface Elsewhere<Row> {
  rows: Rows<Row>;
  /** Opens the page on which the device is brought up to date; answers when it is closed. */
  openSettings: () => Promise<unknown>;
}

interface WantedPage {
  search: string;
  /** How many rows. */
  first: number;
  /** The end of the page before it. */
  after?: string;
}

interface RowPage<Row> {
  rows: readonly Row[];
  /** The end of this page; nothing when no other one follows. */
  end?: string;
}

/** How every operation is answered that comes in pages. */
export type Paged<Row> = Record<
  string,
  { nodes: readonly (Row | null)[] | null; pageInfo: { hasNextPage: boolean; endCursor?: string | null } } | null
>;

type PageVariables = 'search' | 'first' | 'cursor';
export type ListVariables<Variables> = Omit<Variables, PageVariables>;

export const serverRows = <Row, Variables>(
  operation: Operation<Paged<Row>, Variables>,
  variables: ListVariables<Variables>,
  ask: (operation: Operation<Paged<Row>, Variables>, variables: Variables) => Promise<Paged<Row>> = askForScreen,
): Rows<Row> => ({
  key: answerKey(operation, variables as Variables),
  async load({ search, first, after }) {
    const answer = await ask(operation, { ...variables, search, first, cursor: after } as Variables);
    const { nodes, pageInfo } = Object.values(answer)[0] ?? {};
    const end = pageInfo?.endCursor;
    // An operation that can't be told where to go on would bring its first page for ever.
    const hasMore = pageInfo?.hasNextPage && operation.variables.includes('cursor') && end && end !== after;
    return { rows: withoutNulls(nodes), end: hasMore ? end : undefined };
  },
});

/** The first row of its kind that a search finds, however far down the list. */
export async function findRow<Row>({ load }: Rows<Row>, search: string, isWanted: (row: Row) => boolean): Promise<Row | undefined> {
  let after: string | undefined;
  do {
    const page = await load({ search, first: 20, after });
    const found = page.rows.find(isWanted);
    if (found) return found;
    after = page.end;
  } while (after);
}

/** All rows that a search finds, asked for page by page. */
export async function allRows<Row>({ load }: Rows<Row>, search: string): Promise<Row[]> {
  const rows: Row[] = [];
  let after: string | undefined;
  do {
    const page = await load({ search, first: 100, after });
    rows.push(...page.rows);
    after = page.end;
  } while (after);
  return rows;
}
