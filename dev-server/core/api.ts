import {
  defaultFieldResolver,
  GraphQLError,
  type GraphQLField,
  type GraphQLFieldResolver,
  type GraphQLObjectType,
  type GraphQLOutputType,
  type GraphQLSchema,
  getNamedType,
  getNullableType,
  isEnumType,
  isListType,
  isNonNullType,
  isObjectType,
  Kind,
} from 'graphql';
import type { Context, Domain } from './domain.ts';
import { isStored } from './rowTypes.ts';
import type { Selection } from './selection.ts';
import type { TypeName } from './store.ts';
import type { Tables } from './tables.ts';
import { type Access, type Caller, refusalFor } from './tokens.ts';

type Resolver = GraphQLFieldResolver<unknown, Context & Caller>;

/** Gives every field of the schema its answer: a domain's own resolver, a declared relation, or what lies in the row. */
export function answerSchema(schema: GraphQLSchema, domains: Domain[], tables: Tables) {
  const own = new Map<string, Resolver>();
  for (const { resolvers = {} } of domains)
    for (const [type, fields] of Object.entries(resolvers))
      for (const [field, resolver] of Object.entries(fields ?? {})) own.set(`${type}.${field}`, resolver as Resolver);
  const open = new Set(['healthCheck', ...domains.flatMap((domain) => domain.open ?? [])]);
  const forPortal = new Set(domains.flatMap((domain) => domain.forPortal ?? []));

  const queries = schema.getQueryType();
  const mutations = schema.getMutationType();
  for (const type of Object.values(schema.getTypeMap())) {
    if (!isObjectType(type) || type.name.startsWith('__')) continue;
    for (const field of Object.values(type.getFields())) {
      const resolver = own.get(`${type.name}.${field.name}`);
      own.delete(`${type.name}.${field.name}`);
      if (type !== queries && type !== mutations) field.resolve = ofPage(field, resolver ?? fieldOf(type, field, tables));
      else {
        const answer = resolver ?? (type === queries ? rowsAsked(field, tables) : undefined) ?? nobodyAnswers(field.name);
        const access = { open: open.has(field.name), forPortal: forPortal.has(field.name) };
        field.resolve = guarded(type === mutations ? inTransaction(answer) : ofPage(field, answer), access);
      }
    }
  }
  if (own.size) throw new Error(`The schema doesn't know ${[...own.keys()].join(', ')}`);
  return schema;
}

const guarded =
  (resolve: Resolver, access: Access): Resolver =>
  (row, args, context, info) => {
    const refused = refusalFor(context, access);
    if (refused) throw refused;
    return resolve(row, args, context, info);
  };

/** The arguments that choose a page of a list, each with its check. A wrong one is refused before anything is searched. */
const pageArguments: Record<string, (value: unknown) => boolean> = {
  first: (value) => Number(value) >= 0,
  after: (value) => /^\d+$/.test(String(value)),
};

function ofPage({ args: declared }: GraphQLField<unknown, unknown>, resolve: Resolver): Resolver {
  if (!declared.some(({ name }) => name in pageArguments)) return resolve;
  return (row, args, context, info) => {
    for (const [name, isPossible] of Object.entries(pageArguments)) {
      if (args[name] === undefined || args[name] === null || isPossible(args[name])) continue;
      const given = info.fieldNodes[0]?.arguments?.find((argument) => argument.name.value === name)?.value;
      const where = given?.kind === Kind.VARIABLE ? `Variable "$${given.name.value}"` : `Argument "${name}"`;
      throw new GraphQLError(`${where} of "${info.fieldName}" has invalid value: ${JSON.stringify(args[name])}`);
    }
    return resolve(row, args, context, info);
  };
}

const inTransaction =
  (resolve: Resolver): Resolver =>
  (row, args, context, info) =>
    context.store.transaction(() => resolve(row, args, context, info));

const nobodyAnswers = (name: string) => (): never => {
  throw new Error(`Nobody answers ${name} yet`);
};

/** Arguments that select rows; a root field that takes no others needs no resolver. */
const selecting = new Set(['where', 'order', 'search', 'first', 'after']);

function rowsAsked(field: GraphQLField<unknown, unknown>, tables: Tables): Resolver | undefined {
  const type = getNamedType(field.type);
  const connected = isObjectType(type) && type.getFields().nodes;
  const rowType = connected ? getNamedType(connected.type) : type;
  const columns = tables.get(rowType.name)?.columns;
  const understood = columns?.size && field.args.every(({ name }) => selecting.has(name) || columns.has(name));
  if (!understood) return undefined;
  return (_, args, { store }) => {
    const equal = Object.entries(args).filter(([name, value]) => !selecting.has(name) && value !== undefined);
    const selection: Selection = {
      ...args,
      where: { and: [args.where ?? {}, ...equal.map(([name, value]) => ({ [name]: { eq: value } }))] },
    };
    const name = rowType.name as TypeName;
    if (connected) return store.page(name, selection);
    return isListType(getNullableType(field.type)) ? store.rows(name, selection) : store.rows(name, { ...selection, first: 1 })[0];
  };
}

function fieldOf(type: GraphQLObjectType, field: GraphQLField<unknown, unknown>, tables: Tables): Resolver {
  const stored = defaultFieldResolver as Resolver;
  if (tables.get(type.name)?.relations.has(field.name))
    return (row, args, context, info) => {
      const given = stored(row, args, context, info);
      return given === undefined ? context.store.related(type.name, field.name, row as Record<string, unknown>, args) : given;
    };
  if (!isNonNullType(field.type) || !(isStored(field.type) || isListType(field.type.ofType))) return stored;
  const empty = emptyValue(field.type.ofType);
  return (row, args, context, info) => stored(row, args, context, info) ?? empty;
}

/** The value of a required field that nobody has filled. */
function emptyValue(type: GraphQLOutputType): unknown {
  if (isListType(type)) return [];
  if (isEnumType(type)) return type.getValues()[0]?.name;
  const empty: Record<string, unknown> = { Boolean: false, Int: 0, Float: 0, Decimal: 0, Byte: 0, DateTime: '1970-01-01T00:00:00.000Z' };
  return empty[String(type)] ?? '';
}
