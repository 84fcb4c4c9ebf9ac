import { GraphQLError } from 'graphql';
import type { Random } from './random.ts';
import type { ApplicationUser, Arguments, Rows } from './rows.generated.ts';
import type { Where } from './selection.ts';
import type { Store, TypeName } from './store.ts';
import type { TableNotes } from './tables.ts';
import type { Access } from './tokens.ts';

/** One part of the sample company's business: what the server knows of it beyond the schema. README.md shows how to write one. */
export interface Domain {
  tables?: { [T in TypeName]?: TableNotes };
  resolvers?: Resolvers;
  /** Root fields that answer somebody who hasn't signed in. */
  open?: string[];
  /** Root fields that answer portal accounts as well, which otherwise get nothing. */
  forPortal?: string[];
  /** Addresses outside GraphQL, as in `'POST /api/orders/:acKey/image'`. */
  routes?: { [methodAndPath: string]: Route };
  /** Variables for the contract test, where those that it makes up from the schema and the rows lead to nothing. */
  examples?: { [operation: string]: (store: Store) => Record<string, unknown> };
  /** Fills the domain's tables when the company is new. Domains are seeded in the order of domains.ts. */
  seed?(seeding: Seeding): void;
}

export interface Context {
  store: Store;
  /** The user who asks. Only `open` fields and routes must reckon with nobody. */
  user: ApplicationUser;
  request: Request;
}

type RootType = 'BaseQuery' | 'BaseMutation';

/** A mutation's resolver runs in a transaction of its own, so it answers at once and not with a promise. */
type Resolvers = {
  [T in keyof Arguments]?: {
    [F in keyof Arguments[T]]?: (
      row: T extends RootType ? undefined : T extends TypeName ? Rows[T] : never,
      args: Arguments[T][F],
      context: Context,
    ) => unknown;
  };
};

export interface Route extends Access {
  answer(context: Context & { url: URL; parameters: Record<string, string | undefined> }): Response | Promise<Response>;
}

export interface Seeding {
  store: Store;
  /** The same numbers each time, whatever other domains do. */
  random: Random;
  /** The start of the day on which the company is made; documents lie around it. */
  today: Date;
  articles: number;
  customers: number;
}

/** An error that the app shows as it is; by its reason code a screen may know what to do about it. */
export const refusal = (message: string, reasonCode?: string) =>
  new GraphQLError(message, { extensions: { UserHandlable: true, ...(reasonCode && { ReasonCode: reasonCode }) } });

export function refuse(message: string, reasonCode?: string): never {
  throw refusal(message, reasonCode);
}

/** Creates a document unless the client has sent it before and only missed the answer: then it answers the one that exists. */
export function createOnce<T extends TypeName, Created extends Rows[T] | null>(
  store: Store,
  type: T,
  clientId: Where,
  create: () => Created,
): Rows[T] | Created {
  const isGiven = !store.booksRepeats && Object.values(clientId).every((value) => value !== undefined && value !== null && value !== '');
  return (isGiven && store.row(type, clientId)) || create();
}
