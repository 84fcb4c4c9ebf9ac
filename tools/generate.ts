// Turns the operations beside the screens into typed texts: one file beside each .graphql file, and one file of types for all.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { codegen } from '@graphql-codegen/core';
import * as operationTypes from '@graphql-codegen/typescript-operations';
import { type DocumentNode, type FragmentDefinitionNode, Kind, parse, print, specifiedRules, validate, visit } from 'graphql';
import { rowTypes } from '../dev-server/core/rowTypes.ts';
import { loadSchema, loadStoredTypes, readGraphql } from '../dev-server/core/schema.ts';
import { withDescriptions } from './descriptions.ts';
import { filesLike, readTexts } from './texts.ts';

const root = join(import.meta.dirname, '..');
const typesFile = 'src/server/types.generated.ts';

/** The names of the server's operations stay as they are: only the first letter becomes upper case. */
const typeName = (name: string) => name[0]?.toUpperCase() + name.slice(1);

export async function generate() {
  const schema = loadSchema();
  const files = filesLike('src/**/*.graphql');
  let documents = files.map((file) => ({ file, document: readGraphql(file) }));
  const together = (): DocumentNode => ({ kind: Kind.DOCUMENT, definitions: documents.flatMap(({ document }) => document.definitions) });
  // A file with a mistake is left out and told at the end, so that it stops nobody who works on another.
  const errors = validate(schema, together(), specifiedRules, { maxErrors: 1000 });
  const wrong = new Set(errors.flatMap((error) => error.source?.name ?? error.nodes?.[0]?.loc?.source.name ?? []));
  documents = documents.filter(({ file }) => !wrong.has(file));
  const everything = together();

  const types = await codegen({
    filename: typesFile,
    schema: parse('scalar Unused'),
    schemaAst: schema,
    documents: documents.map(({ file, document }) => ({ location: file, document: withoutTypeNames(document) })),
    config: {
      namingConvention: { typeNames: typeName, enumValues: 'keep', transformUnderscore: false },
      extractAllFieldsToTypesCompact: true,
      futureProofEnums: true,
      skipTypename: true,
      scalars: { DateTime: 'string', Byte: 'number', Decimal: 'number', Any: 'unknown', TimeSpan: 'string', UUID: 'string' },
    },
    plugins: [{ operations: {} }],
    pluginMap: { operations: operationTypes },
  });
  write(typesFile, withDescriptions(types, schema, everything, typeName));
  write('dev-server/core/rows.generated.ts', rowTypes(loadStoredTypes()));

  const fragments = new Map<string, FragmentDefinitionNode>();
  for (const node of everything.definitions) if (node.kind === Kind.FRAGMENT_DEFINITION) fragments.set(node.name.value, node);
  const keys = readTexts().flatMap(({ texts }) => Object.keys(texts));
  write('src/text/keys.generated.ts', `export type TextKey =\n${keys.map((key) => `  | ${JSON.stringify(key)}`).join('\n') || 'never'};\n`);

  for (const { file, document } of documents) write(file.replace(/\.graphql$/, '.generated.ts'), operationsOf(file, document, fragments));
  if (errors.length) throw new Error(`Mistakes in the operations:\n\n${errors.map(String).join('\n\n')}`);
}

/** The server is asked for type names, but code that builds a record itself need not know them. */
const withoutTypeNames = (document: DocumentNode): DocumentNode =>
  visit(document, { Field: (node) => (node.name.value === '__typename' ? null : undefined) });

function operationsOf(file: string, document: DocumentNode, fragments: Map<string, FragmentDefinitionNode>) {
  const path = (target: string) => posix.relative(posix.dirname(file), target).replace(/^(?!\.)/, './');
  const lines = document.definitions.flatMap((node) => {
    if (node.kind === Kind.FRAGMENT_DEFINITION) {
      const name = typeName(node.name.value);
      return `export type ${name}${/fragment$/i.test(name) ? '' : 'Fragment'} = types.${name}Fragment;`;
    }
    if (node.kind !== Kind.OPERATION_DEFINITION || !node.name) return [];
    const name = typeName(node.name.value) + (node.operation === 'query' ? 'Query' : 'Mutation');
    const text = [node, ...spreadIn(node, fragments)].map(print).join('\n').replace(/\s+/g, ' ');
    const variables = (node.variableDefinitions ?? []).map((variable) => variable.variable.name.value);
    return [
      `export type ${name} = types.${name};`,
      `export type ${name}Variables = types.${name}Variables;`,
      `export const ${name}: Operation<${name}, ${name}Variables> = ${JSON.stringify({ name: node.name.value, kind: node.operation, variables, text })};`,
    ];
  });
  const imports = [`import type * as types from '${path(typesFile)}';`];
  if (lines.some((line) => line.startsWith('export const')))
    imports.unshift(`import type { Operation } from '${path('src/server/operation.ts')}';`);
  return `// Made from ${posix.basename(file)}; change that file and run npm run generate.\n${[...imports, '', ...lines].join('\n')}\n`;
}

function spreadIn(
  node: Parameters<typeof print>[0],
  fragments: Map<string, FragmentDefinitionNode>,
  found = new Set<FragmentDefinitionNode>(),
) {
  visit(node, {
    FragmentSpread: ({ name }) => {
      const fragment = fragments.get(name.value);
      if (!fragment || found.has(fragment)) return;
      found.add(fragment);
      spreadIn(fragment, fragments, found);
    },
  });
  return found;
}

/** An unchanged file keeps its time stamp, so that nothing is built again. */
function write(file: string, text: string) {
  const path = join(root, file);
  if (!existsSync(path) || readFileSync(path, 'utf8') !== text) writeFileSync(path, text);
}

if (import.meta.main) await generate();
