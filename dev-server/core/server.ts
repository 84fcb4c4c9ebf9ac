import { once } from 'node:events';
import { createServer as createHttpServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { GraphQLError } from 'graphql';
import { createYoga } from 'graphql-yoga';
import { domains } from '../domains.ts';
import { answerSchema } from './api.ts';
import { clock } from './clock.ts';
import type { Context } from './domain.ts';
import { Faults } from './faults.ts';
import { longAnswers } from './longAnswers.ts';
import { Random } from './random.ts';
import { renewal } from './renewal.ts';
import { routesOf } from './routes.ts';
import { loadSchema, loadStoredTypes } from './schema.ts';
import { Store } from './store.ts';
import { type TableNotes, tablesOf } from './tables.ts';
import { callerOf } from './tokens.ts';

interface Company {
  /** A file that keeps what the app creates; by default everything is gone with the server. */
  database?: string;
  articles?: number;
  customers?: number;
}

/** The sample company's server: to be asked within the same process with `fetch`, or over the network after `listen`. */
export function createServer({ database = ':memory:', articles = 300, customers = 120 }: Company = {}) {
  const store = openStore(database);
  seed(store, { articles, customers });

  const faults = new Faults();
  const plugins = [faults.plugin(), routesOf(Object.values(domains), store, faults), longAnswers, { onExecutionResult: showMistakes }];
  if (database === ':memory:') plugins.push(renewal(store, faults), clock);
  const yoga = createYoga<{ res?: ServerResponse }, Context>({
    schema: answerSchema(loadSchema(), Object.values(domains), store.tables),
    context: ({ request }) => ({ store, request, ...callerOf(store, request) }) as Context,
    graphqlEndpoint: '/graphql{/einvoice-artifacts}?',
    maxRequestBodySize: 100_000_000,
    // For the app from another address: it compares the clocks.
    cors: { exposedHeaders: ['Date'] },
    maskedErrors: false,
    landingPage: false,
    logging: 'error',
    plugins,
  });
  const http = createHttpServer(yoga);

  return {
    store,
    faults,
    fetch: (input: string | URL | Request, init?: RequestInit) => Promise.resolve(yoga.fetch(new Request(input, init))),
    /** Port 0 takes a free one. Answers the address, which leads here from this machine only. */
    async listen(port = 0) {
      http.listen(port, 'localhost');
      await once(http, 'listening');
      return `http://localhost:${(http.address() as AddressInfo).port}`;
    },
    async close() {
      http.closeAllConnections();
      if (http.listening) await new Promise((done) => http.close(done));
      store.close();
    },
  };
}

function openStore(database: string): Store {
  const notes = new Map<string, TableNotes>();
  for (const { tables = {} } of Object.values(domains))
    for (const [type, more] of Object.entries(tables)) {
      const known = notes.get(type) ?? {};
      notes.set(type, {
        ...known,
        ...more,
        relations: { ...known.relations, ...more.relations },
        indexes: [...(known.indexes ?? []), ...(more.indexes ?? [])],
      });
    }
  return new Store(database, tablesOf(loadStoredTypes(), notes), notes);
}

/** Every domain fills its tables once; one that joins later does it at the next start. */
function seed(store: Store, size: { articles: number; customers: number }) {
  const today = new Date(new Date().setHours(0, 0, 0, 0));
  for (const [name, domain] of Object.entries(domains)) {
    store.transaction(() => {
      // Asked in here, so that two servers that start at once don't both fill it.
      if (store.row('SeededDomain', { name })) return;
      domain.seed?.({ store, today, random: new Random(name), ...size });
      store.insert('SeededDomain', { name });
    });
  }
}

/** The client reads an error's message; developers of this server also want to know where it comes from. */
function showMistakes({ result }: { result?: object }) {
  const { errors = [] } = (result ?? {}) as { errors?: readonly GraphQLError[] };
  for (const { originalError } of errors) if (originalError && !(originalError instanceof GraphQLError)) console.error(originalError);
}
