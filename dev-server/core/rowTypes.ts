import {
  type GraphQLSchema,
  type GraphQLType,
  isEnumType,
  isInputObjectType,
  isListType,
  isNonNullType,
  isObjectType,
  isScalarType,
} from 'graphql';

const scalars: Record<string, string> = {
  Boolean: 'boolean',
  Int: 'number',
  Float: 'number',
  Decimal: 'number',
  Byte: 'number',
  Any: 'unknown',
};

/** Writes the server's types from its schema: one interface for each type's stored fields, and the arguments of each field. */
export function rowTypes(schema: GraphQLSchema): string {
  const types = Object.values(schema.getTypeMap()).filter(({ name }) => !name.startsWith('__'));
  const objects = types.filter(isObjectType);
  const declarations = types.flatMap((type) => {
    if (isEnumType(type))
      return `export type ${type.name} = ${type
        .getValues()
        .map(({ name }) => `'${name}'`)
        .join(' | ')};`;
    if (isInputObjectType(type) && !isSelecting(type.name))
      return `export interface ${type.name} { ${Object.values(type.getFields()).map(argument).join(' ')} }`;
    if (!isObjectType(type)) return [];
    const fields = Object.values(type.getFields()).filter((field) => isStored(field.type));
    return `export interface ${type.name} {\n${fields.map((field) => `${comment(field)}  ${field.name}: ${typeText(field.type)};\n`).join('')}}`;
  });
  const fieldArguments = objects.map((type) => {
    const fields = Object.values(type.getFields()).map((field) => `${field.name}: { ${field.args.map(argument).join(' ')} };`);
    return `  ${type.name}: { ${fields.join(' ')} };`;
  });
  return [
    '// Made from the schema; run npm run generate.',
    "import type { Order, Where } from './selection.ts';",
    ...declarations,
    `export interface Rows { ${objects.map(({ name }) => `${name}: ${name};`).join(' ')} }`,
    `export interface Arguments {\n${fieldArguments.join('\n')}\n}`,
    '',
  ].join('\n');
}

/** An editor shows it wherever the field is used. */
const comment = ({ description }: { description?: string | null }) => (description ? `  /** ${description} */\n` : '');

const isSelecting = (name: string) => /(Filter|Sort)Input$/.test(name);

/** Everything but other objects lies in the row itself. */
export const isStored = (type: GraphQLType): boolean =>
  isNonNullType(type) || isListType(type) ? isStored(type.ofType) : isScalarType(type) || isEnumType(type);

const argument = ({ name, type }: { name: string; type: GraphQLType }) => `${name}${isNonNullType(type) ? '' : '?'}: ${typeText(type)};`;

const typeText = (type: GraphQLType): string => (isNonNullType(type) ? presentText(type.ofType) : `${presentText(type)} | null`);

function presentText(type: GraphQLType): string {
  if (isListType(type)) return String(type.ofType).startsWith('Byte') ? 'Uint8Array | number[]' : `(${typeText(type.ofType)})[]`;
  if (isScalarType(type)) return scalars[type.name] ?? 'string';
  const name = String(type);
  return name.endsWith('FilterInput') ? 'Where' : name.endsWith('SortInput') ? 'Order' : name;
}
