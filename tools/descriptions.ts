import {
  type DocumentNode,
  type GraphQLNamedType,
  type GraphQLSchema,
  getNamedType,
  isObjectType,
  Kind,
  type SelectionSetNode,
} from 'graphql';

/** Puts the schema's descriptions into the types of answers, so that an editor shows them wherever a field is used. */
export function withDescriptions(types: string, schema: GraphQLSchema, { definitions }: DocumentNode, typeName: (name: string) => string) {
  const fragments = new Map(definitions.filter((node) => node.kind === Kind.FRAGMENT_DEFINITION).map((node) => [node.name.value, node]));
  const descriptions = new Map<string, string>();
  // A type is named after the way to it: UserQuery_user_documentTypes.
  const read = (name: string, type: GraphQLNamedType | null | undefined, { selections }: SelectionSetNode) => {
    for (const node of selections) {
      if (node.kind !== Kind.FIELD) {
        const fragment = node.kind === Kind.INLINE_FRAGMENT ? node : fragments.get(node.name.value);
        if (fragment) read(name, type, fragment.selectionSet);
        continue;
      }
      const field = isObjectType(type) ? type.getFields()[node.name.value] : undefined;
      if (!field) continue;
      const key = (node.alias ?? node.name).value;
      if (field.description) descriptions.set(`${name}.${key}`, field.description);
      if (node.selectionSet) read(`${name}_${key}`, getNamedType(field.type), node.selectionSet);
    }
  };
  for (const node of definitions) {
    if (node.kind === Kind.FRAGMENT_DEFINITION)
      read(`${typeName(node.name.value)}Fragment`, schema.getType(node.typeCondition.name.value), node.selectionSet);
    if (node.kind === Kind.OPERATION_DEFINITION && node.name)
      read(
        typeName(node.name.value) + (node.operation === 'query' ? 'Query' : 'Mutation'),
        schema.getRootType(node.operation),
        node.selectionSet,
      );
  }
  return types.replace(/^export type (\w+) = \{ .*$/gm, (line, name: string) =>
    line.replace(/(?<=[{,] )\w+(?=: )/g, (field) => {
      const description = descriptions.get(`${name}.${field}`);
      return description ? `\n  /** ${description} */\n  ${field}` : field;
    }),
  );
}
