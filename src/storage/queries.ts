import { type Compilable, Kysely, SqliteAdapter, SqliteIntrospector, SqliteQueryCompiler, type Transaction } from 'kysely';
import { nameInFile } from './engine/names.ts';
import { type AnsweredQuery, OneConnection, type RunStatement } from './engine/oneConnection.ts';
import type { Schema } from './schema.ts';

export type Db = Kysely<Schema> | Transaction<Schema>;

/** Typed queries, and live ones: those are asked again after every write to a table that they read. */
export interface Queries {
  readonly db: Kysely<Schema>;
  /** Answers now and after each change; call the answer to end it. */
  live<Row>(query: Compilable<Row>, heard: (rows: Row[]) => void, failed: (error: unknown) => void): () => void;
  /** Asks the live queries of these tables again, or all: for writes that don't go through `db`. */
  askAgain(tables?: readonly string[]): void;
}

interface LiveQuery {
  reads?: readonly string[];
  ask(): void;
}

export function queriesOver(run: RunStatement): Queries {
  const liveQueries = new Set<LiveQuery>();
  const connection = new OneConnection(run, askAgain);
  const db = new Kysely<Schema>({
    dialect: {
      createDriver: () => connection,
      createAdapter: () => new WithoutQueue(),
      createIntrospector: (database) => new SqliteIntrospector(database),
      createQueryCompiler: () => new NamesOfTheFile(),
    },
  });

  function askAgain(tables?: readonly string[]) {
    // One that has no answer yet doesn't know its tables.
    for (const { reads, ask } of liveQueries) if (!tables || !reads || reads.some((table) => tables.includes(table))) ask();
  }

  function live<Row>(query: Compilable<Row>, heard: (rows: Row[]) => void, failed: (error: unknown) => void) {
    const compiled = query.compile();
    let isAsking = false;
    let isOutdated = false;
    const entry: LiveQuery = {
      /** However much is written meanwhile, it is asked only once more. */
      async ask() {
        isOutdated = true;
        if (isAsking) return;
        isAsking = true;
        while (isOutdated && liveQueries.has(entry)) {
          isOutdated = false;
          try {
            const { rows, reads } = (await db.executeQuery(compiled)) as AnsweredQuery<Row>;
            entry.reads = reads;
            if (liveQueries.has(entry)) heard(rows);
          } catch (error) {
            if (liveQueries.has(entry)) failed(error);
          }
        }
        isAsking = false;
      },
    };
    liveQueries.add(entry);
    entry.ask();
    return () => void liveQueries.delete(entry);
  }

  return { db, live, askAgain };
}

/** Kysely's own queue of statements would wait for ever where ours gives up. */
class WithoutQueue extends SqliteAdapter {
  override get supportsMultipleConnections() {
    return true;
  }
}

/** The app writes `acName`, the file `ac_name`. */
class NamesOfTheFile extends SqliteQueryCompiler {
  protected override sanitizeIdentifier(name: string) {
    return nameInFile(super.sanitizeIdentifier(name));
  }
}
