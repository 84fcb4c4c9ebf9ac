import { dprint } from '../reports/log.ts';
import { startPerformanceTrace } from '../reports/traces.ts';
import { handledQuery, type QueryOptions, traced } from '../server/handled.ts';
import type { Operation } from '../server/operation.ts';
import { type ListVariables, type Paged, type Rows, serverRows } from '../server/rows.ts';
import { askForScreen } from '../server/useAnswer.ts';
import type { DocumentType } from '../session/user.ts';
import { selectAnyArticle } from '../storage/erp/codebookRefresh.ts';
import { localData } from '../storage/localData.ts';
import { open } from '../ui/navigation.tsx';

/** The type of the document that the question is for: some types work with the codebooks on the device. */
type Type = DocumentType | undefined;

/**
 * Answers like `handledQuery`, from the device if the type works with it. The device's answer counts even if it has nothing; operations that it
 * can't answer go to the server.
 */
export async function codebookQuery<Result, Variables>(
  operation: Operation<Result, Variables>,
  variables: Variables,
  type: Type,
  options?: QueryOptions,
): Promise<Result> {
  const askServer = () => handledQuery<Result, object>(operation as Operation<Result, object>, variables as object, options);
  return type?.recommendToMakeCodebooksOffline ? askDevice(operation, variables, type, askServer) : askServer();
}

/** The type, if the device can answer for its documents. Before the first download it can't, and the server is asked. */
export const typeOnDevice = async (type: DocumentType): Promise<Type> =>
  type.recommendToMakeCodebooksOffline && (await selectAnyArticle(localData().db).executeTakeFirst()) ? type : undefined;

/**
 * For a few rows without which a document can't be begun: those that the device has, or the server's when it has none. `ask` is a
 * `codebookQuery` for the type that it is given.
 */
export async function offlineOrGraphql<Row>(type: Type, ask: (type: Type) => Promise<Row[]>): Promise<Row[]> {
  const rows = type?.recommendToMakeCodebooksOffline ? await ask(type) : [];
  dprint(rows.length ? 'offline, from SQLITE' : 'graphql, from GRAPHQL');
  return rows.length ? rows : ask(undefined);
}

/** The rows of a long list, from the device or the server. */
export function codebookRows<Row, Variables>(
  operation: Operation<Paged<Row>, Variables>,
  variables: ListVariables<Variables>,
  type: Type,
): Rows<Row> {
  const server = serverRows(operation, variables);
  if (!type?.recommendToMakeCodebooksOffline) return server;
  const device = serverRows(operation, variables, (_, page) => askDevice(operation, page, type, () => askForScreen(operation, page)));
  return { ...device, key: [...server.key, 'device'], elsewhere: { rows: server, openSettings: () => open('offlineCodebooks') } };
}

async function askDevice<Result, Variables>(
  operation: Operation<Result, Variables>,
  variables: Variables,
  type: DocumentType,
  askServer: () => Promise<Result>,
): Promise<Result> {
  const { answerTo } = await import('./answers.ts');
  const answer = answerTo(operation);
  dprint(`${answer ? 'Using offline database' : 'No offline database data'} for ${operation.name}`);
  if (!answer) return askServer();
  const trace = startPerformanceTrace('db.offline', `db.offline.${operation.name}`, operation.name);
  trace.setData('graphql.operation.name', operation.name);
  trace.setData('graphql.operation.type', 'query');
  trace.setData('data.source', 'offline');
  // Several statements may be needed, and a download would get in between.
  return traced(trace, () =>
    localData()
      .db.connection()
      .execute((db) => answer(db, variables, type)),
  );
}
