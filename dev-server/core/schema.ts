import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  buildASTSchema,
  type DefinitionNode,
  type DocumentNode,
  type FieldDefinitionNode,
  GraphQLError,
  type GraphQLSchema,
  isScalarType,
  Kind,
  parse,
  Source,
  type TypeNode,
  visit,
} from 'graphql';
import { isDate } from '../../src/text/dates.ts';

const root = join(import.meta.dirname, '../..');

/** The server's contract: the files in schema/, joined, with the inputs for `where` and `order` that follow from the types. */
export const loadSchema = () => schemaOf('schema/*.graphql');

/** The same types together with what only the server knows of them; its tables are made from these. */
export const loadStoredTypes = () => schemaOf('{schema,dev-server}/**/*.graphql');

/** What a .graphql file of the project says. A mistake is told with its place: an uncaught GraphQLError keeps the file to itself. */
export function readGraphql(file: string): DocumentNode {
  try {
    return parse(new Source(readFileSync(join(root, file), 'utf8'), file));
  } catch (error) {
    throw new Error(String(error));
  }
}

function schemaOf(files: string): GraphQLSchema {
  const documents = globSync(files, { cwd: root }).sort().map(readGraphql);
  const written = withJoinedTypes({ kind: Kind.DOCUMENT, definitions: documents.flatMap(({ definitions }) => definitions) });
  const inputs = parse(filterInputs(written).join('\n'));
  const schema = buildASTSchema({ ...written, definitions: [...written.definitions, ...inputs.definitions] });
  for (const [name, read] of Object.entries(scalars)) {
    const type = schema.getType(name);
    if (isScalarType(type)) type.coerceInputValue = type.parseValue = read;
  }
  return schema;
}

const uuid = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;
const number = String.raw`[-+]?\d+(?:[.,]\d+)?`;
const timeSpan = new RegExp(`^[-+]?P(?=.)(${number}W)?(${number}D)?(T(?=.)(${number}H)?(${number}M)?(${number}S)?)?$`);

/** How values of the contract's own scalars are read. GraphQL adds to an error in which variable the value stands. */
const scalars = {
  DateTime: (value: unknown) => utc(isDate(value) ? value : refuseValue(value, 'a date-time')),
  Decimal: checked('a number', Number.isFinite),
  Byte: checked('a whole number from 0 to 255', (value) => Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 255),
  UUID: checked('a UUID', (value) => typeof value === 'string' && uuid.test(value)),
  TimeSpan: checked('a time span such as PT2H30M', (value) => typeof value === 'string' && timeSpan.test(value)),
};

function checked(what: string, is: (value: unknown) => boolean) {
  return (value: unknown) => (is(value) ? value : refuseValue(value, what));
}

function refuseValue(value: unknown, what: string): never {
  throw new GraphQLError(`${JSON.stringify(value)} is not ${what}`);
}

/** Inside the server every moment is ISO text in UTC, so that texts compare like times. */
export function utc(moment: unknown): string {
  const text = String(moment)
    .replace(/([+-]\d\d)(\d\d)$/, '$1:$2')
    .replace(/^\d{4}-\d\d-\d\d$/, '$&T00:00');
  const date = new Date(moment instanceof Date ? moment : text);
  if (Number.isNaN(date.getTime())) throw new GraphQLError(`Not a date-time: ${text}`);
  return date.toISOString();
}

/** Several files may add fields to one type, as every domain does to the two root types. */
function withJoinedTypes(document: DocumentNode): DocumentNode {
  const added = document.definitions.filter((node) => node.kind === Kind.OBJECT_TYPE_EXTENSION);
  const definitions = document.definitions.flatMap((node): DefinitionNode[] => {
    if (node.kind === Kind.OBJECT_TYPE_EXTENSION) return [];
    if (node.kind !== Kind.OBJECT_TYPE_DEFINITION) return [node];
    const more = added.filter(({ name }) => name.value === node.name.value).flatMap(({ fields }) => fields ?? []);
    // A field that the server kept for itself may become part of the contract later.
    const fields = new Map([...more, ...(node.fields ?? [])].map((field) => [field.name.value, field]));
    return [{ ...node, fields: [...fields.values()] }];
  });
  return { ...document, definitions };
}

const comparisons = 'eq neq gt ngt gte ngte lt nlt lte nlte';
const operators: Record<string, string> = {
  String: 'eq neq contains ncontains startsWith nstartsWith endsWith nendsWith',
  Boolean: 'eq neq',
  Int: comparisons,
  Float: comparisons,
  Decimal: comparisons,
  DateTime: comparisons,
};

/** Writes the inputs `XFilterInput` and `XSortInput` that somebody asks for, from type X, and those that they need in turn. */
function filterInputs(document: DocumentNode): string[] {
  const types = new Map<string, readonly FieldDefinitionNode[]>();
  const enums = new Set<string>();
  const defined = new Set<string>();
  const wanted: string[] = [];
  visit(document, {
    ObjectTypeDefinition: (node) => void types.set(node.name.value, node.fields ?? []),
    EnumTypeDefinition: (node) => void enums.add(node.name.value),
    InputObjectTypeDefinition: (node) => void defined.add(node.name.value),
    NamedType: (node) => void (/(Filter|Sort)Input$/.test(node.name.value) && wanted.push(node.name.value)),
  });
  const result = ['enum SortEnumType { ASC DESC }'];
  const ask = (name: string) => {
    wanted.push(name);
    return name;
  };
  const filterOf = (type: TypeNode): string | undefined => {
    if (type.kind === Kind.NON_NULL_TYPE) return filterOf(type.type);
    if (type.kind === Kind.LIST_TYPE) {
      const element = filterOf(type.type);
      return element && ask(`List${element}`);
    }
    const name = type.name.value;
    return operators[name] || enums.has(name)
      ? ask(`${name}OperationFilterInput`)
      : types.has(name)
        ? ask(`${name}FilterInput`)
        : undefined;
  };
  for (const name of wanted) {
    if (defined.has(name)) continue;
    defined.add(name);
    const base = name.replace(/(OperationFilter|Filter|Sort)Input$/, '');
    if (name.startsWith('List') && !types.has(base)) {
      const element = name.slice(4);
      result.push(`input ${name} { all: ${element} none: ${element} some: ${element} any: Boolean }`);
    } else if (name.endsWith('OperationFilterInput')) {
      const fields = (operators[base] ?? 'eq neq').split(' ').map((operator) => `${operator}: ${base}`);
      const ofSame = base === 'String' ? [`and: [${name}!]`, `or: [${name}!]`] : [];
      result.push(`input ${name} { ${[...ofSame, ...fields, `in: [${base}]`, `nin: [${base}]`].join(' ')} }`);
    } else if (name.endsWith('SortInput')) {
      const fields = (types.get(base) ?? []).flatMap((field) => {
        const type = field.type.kind === Kind.NON_NULL_TYPE ? field.type.type : field.type;
        if (type.kind !== Kind.NAMED_TYPE) return [];
        return `${field.name.value}: ${types.has(type.name.value) ? ask(`${type.name.value}SortInput`) : 'SortEnumType'}`;
      });
      result.push(`input ${name} { ${fields.join(' ')} }`);
    } else {
      const fields = (types.get(base) ?? []).flatMap((field) => {
        const filter = filterOf(field.type);
        return filter ? `${field.name.value}: ${filter}` : [];
      });
      result.push(`input ${name} { and: [${name}!] or: [${name}!] ${fields.join(' ')} }`);
    }
  }
  return result;
}
