import { globSync, readFileSync } from 'node:fs';
import { type DocumentNode, Kind, type OperationDefinitionNode, parse, print, separateOperations, visit } from 'graphql';
import { expect, test } from 'vitest';
import { signedIn } from './core/asking.ts';
import { variablesFor } from './core/exampleVariables.ts';
import { loadSchema } from './core/schema.ts';
import { testCompany } from './core/testCompany.ts';
import { domains } from './domains.ts';

// Every operation of the app is sent once, as "demo", to the sample company. A new .graphql file is covered by being there.
const texts = globSync('src/**/*.graphql').map((file) => readFileSync(file, 'utf8'));
const document: DocumentNode = parse(texts.join('\n'));
const operations = document.definitions.filter((node): node is OperationDefinitionNode => node.kind === Kind.OPERATION_DEFINITION);
const documents = separateOperations(document);
const examples = Object.assign({}, ...Object.values(domains).map((domain) => domain.examples));

const schema = loadSchema();
// What one operation removes, another one may need: each finds the whole company.
const server = testCompany({});
const ask = await signedIn(server, 'demo');

test.each(operations.map((operation) => [operation.name?.value ?? '', operation] as const))('%s', async (name, operation) => {
  const variables = { ...variablesFor(operation, schema, server.store), ...examples[name]?.(server.store) };
  const { data, errors } = await ask(print(documents[name] as DocumentNode), variables, name);

  expect(errors, JSON.stringify(variables)).toBeUndefined();
  for (const [field, value] of Object.entries(data ?? {}))
    expect(isEmpty(value), `${field} answers nothing for ${JSON.stringify(variables)}`).toBe(false);
});

// The schema had to name every type, and some names are our own. A server that has another one refuses the whole operation: select such a type's
// fields where they stand, without a fragment, and declare variables for single values in place of an input.
const knownTypes = new Set(
  `
  AccountType AddSubjectDtoInput AddTHeSetSubjContactAddressDtoInput AddTHeSetSubjContactDtoInput AddTMnDocumentDtoInput
  AddTMnFileDtoInput Any Boolean Byte ClassifyTMnDocumentDtoInput CreateGenericDocumentDtoInput CreateGenericDocumentFromAnotherDtoInput
  CreateGenericDocumentItemDtoInput DateTime Decimal EInvoiceDispatchDto EInvoicePreflightInput ExternalAuthProvider Int
  KeyValuePairOfStringAndDateTimeInput KeyValueStorageChangeLogInput MobileSettingsUpdateDtoInput PortalTicketStatusFilter
  SavedFileDtoInput SaveEInvoicePdfArtifactInput SelvardWorkOrderItemWorkDtoInput SelvardWorkOrderItemWorkWithoutFilesReturnDtoInput
  SortEnumType String SubmittingQOJInvoiceViewModelInput SubmittingWorkOrderEndViewModelInput SubmittingWorkOrderMaterialViewModelInput
  SubmittingWorkOrderViewModelInput SubmittingWorkOrderWorkSpecViewModelInput THeMove THeMoveItem THeMovePagedSortField THeOrder
  THeOrderItem THeOrderPagedSortField THeSetCustTariff THeSetDelMet THeSetDuty THeSetItem THeSetItemCateg THeSetItemExtItemSubj
  THeSetItemPagedSortField THeSetItemPriceForWrh THeSetItemSnt THeSetItemSntitem THeSetItemSntserialNo THeSetPayMet THeSetPostCode
  THeSetSubj THeSetSubjContact THeSetSubjContactAddress THeSetSubjPriceCateg THeSetSubjPriceItem THeSetTax THeStock THeStockSerialNo
  THfWoex THfWoexItem THfWoexPagedSortField TMnDocument TMnDocumentMetaDatum TMnDocumentWithStatus TMnDocumentWithStatusFilterInput
  TMnFile TMnSetClassification TMnSetClassificationMetaDatum UpdateSubjectDtoInput UpdateTHeSetSubjContactAddressDtoInput
  UpdateTHeSetSubjContactDtoInput UpdateTMnDocumentDtoInput UpdateTMnFileDtoInput UpdateVaDmsxmlitemDtoInput UpdateWorkOrderDtoInput UUID
  VaDmsxmlitem VamoPhoneKeyValueStorage VaPalletsView VeskWorkOrderImageQueryInput VeskWorkOrderReceptionQueryInput
`.match(/\w+/g),
);

test("operations name only types of which the companies' servers are known to have the name", () => {
  const named = new Set<string>();
  visit(document, { NamedType: ({ name }) => void named.add(name.value) });
  expect([...named].filter((name) => !knownTypes.has(name))).toEqual([]);
});

/** An answer without a single row proves nothing about its fields, and by false a change says that it didn't happen. */
function isEmpty(value: unknown): boolean {
  if (Array.isArray(value)) return !value.length;
  if (value && typeof value === 'object' && 'nodes' in value) return isEmpty(value.nodes);
  return value === null || value === undefined || value === false;
}
