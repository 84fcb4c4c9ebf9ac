import type { Compilable } from 'kysely';
import { use, useEffect, useState } from 'react';
import { reportError } from '../reports/reports.ts';
import { IsCovered } from '../ui/frames/covered.ts';
import { useLocalData } from './localData.ts';
import type { Queries } from './queries.ts';
import { LocalDataError } from './trouble.ts';

/**
 * The rows of a query, drawn again after every write to the tables that it reads; nothing until they are there. A page under another one
 * doesn't ask: it hears what is new when the user comes back.
 */
export function useLive<Row>(query: (db: Queries['db']) => Compilable<Row>): Row[] | undefined {
  const data = useLocalData((state) => state.data);
  const isCovered = use(IsCovered);
  const [answer, setAnswer] = useState<{ to: string; rows: Row[] }>();
  const compiled = data && query(data.db).compile();
  const asked = compiled && JSON.stringify([data.userId, compiled.sql, compiled.parameters]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text of the query stands for the query, which is a new object each time.
  useEffect(() => {
    if (!data || !asked || isCovered) return;
    // Trouble with the whole database is told above the pages.
    const failed = (error: unknown) => error instanceof LocalDataError || reportError(error);
    return data.live(query(data.db), (rows) => setAnswer({ to: asked, rows }), failed);
  }, [data, asked, isCovered]);

  return answer?.to === asked ? answer?.rows : undefined;
}

/** The number that a query counts, drawn again after every write to the tables that it reads; nothing until it is there. */
export const useLiveCount = (query: (db: Queries['db']) => Compilable<{ count: number }>) => useLive(query)?.[0]?.count;
