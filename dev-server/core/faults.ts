// Troubles on request, for tests and for developers who want to see how the app takes them:
//
//   POST /faults  { "operation": "Login", "kind": "error", "message": "…", "times": 1 }
//   GET /faults                    tells how many are still to come
//   DELETE /faults                 forgets them all
//
// operation     the operation's name, or an address outside GraphQL as in "POST /api/AccountEmail/send-verification"
// kind          "error"          the operation fails, nothing is done; outside GraphQL the server answers with "status" (500)
//               "nothing"        nothing is done either, but the answer only says so: it is false, or there is none
//               "userHandlable"  the same, marked as something that the user can act on, with "reasonCodes": ["…"]
//               "slow"           the answer comes after "milliseconds" (5000)
//               "lost"           the work is done, but its answer never arrives: the connection is cut,
//                                or a proxy in between answers with "status": 502
// times         how often it happens (1)
import type { ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { GraphQLError, Kind, type OperationDefinitionNode, parse } from 'graphql';
import type { Plugin } from 'graphql-yoga';
import { refusal } from './domain.ts';

export interface Fault {
  operation: string;
  kind: 'error' | 'nothing' | 'userHandlable' | 'slow' | 'lost';
  message?: string;
  reasonCodes?: string[];
  milliseconds?: number;
  status?: number;
  times?: number;
}

class NothingDone extends GraphQLError {}

/** The answer of an operation that has done nothing. */
function emptyAnswer(query: string): Record<string, false | null> {
  const operation = parse(query).definitions.find(({ kind }) => kind === Kind.OPERATION_DEFINITION) as OperationDefinitionNode;
  const fields = operation.selectionSet.selections.filter((each) => each.kind === Kind.FIELD);
  return Object.fromEntries(fields.map(({ name, selectionSet }) => [name.value, selectionSet ? null : false]));
}

export class Faults {
  private waiting: Fault[] = [];
  /** Requests whose answers get lost. */
  private readonly losing = new WeakMap<Request, Fault>();

  add(fault: Fault) {
    this.waiting.push({ times: 1, ...fault });
  }

  clear() {
    this.waiting = [];
  }

  /** Plays the next fault of this operation before its work: a wait, or an error that stands in for the work. */
  async before(operation: string | null | undefined, request: Request, cutConnection?: () => unknown): Promise<GraphQLError[]> {
    const fault = this.waiting.find((each) => each.operation === operation && each.times);
    if (!fault?.times) return [];
    fault.times--;
    const message = fault.message ?? 'Tražena pogreška';
    if (fault.kind === 'slow') await wait(fault.milliseconds ?? 5000);
    if (fault.kind === 'lost') this.losing.set(request, fault);
    if (fault.kind === 'lost' && fault.milliseconds) {
      cutConnection?.();
      await wait(fault.milliseconds);
    }
    if (fault.kind === 'error') return [new GraphQLError(message, { extensions: fault.status ? { http: { status: fault.status } } : {} })];
    if (fault.kind === 'nothing') return [new NothingDone(message)];
    if (fault.kind === 'userHandlable') return (fault.reasonCodes ?? [undefined]).map((code) => refusal(message, code));
    return [];
  }

  plugin(): Plugin<object, { res?: ServerResponse }> {
    const faults = this;
    return {
      async onRequest({ request, url, endResponse }) {
        if (url.pathname !== '/faults') return;
        if (request.method === 'GET') return endResponse(Response.json(faults.waiting.filter(({ times }) => times).length));
        if (request.method === 'POST') faults.add((await request.json()) as Fault);
        if (request.method === 'DELETE') faults.clear();
        endResponse(new Response(null, { status: 204 }));
      },
      async onParams({ params, request, setResult, context }) {
        const errors = await faults.before(params.operationName, request, () => context.res?.destroy());
        if (errors[0] instanceof NothingDone) setResult({ data: emptyAnswer(params.query ?? '') });
        else if (errors.length) setResult({ errors });
      },
      onResponse({ request, serverContext, setResponse }) {
        const lost = faults.losing.get(request);
        if (!lost) return;
        if (lost.status) return setResponse(new Response(null, { status: lost.status }));
        if (!serverContext?.res) throw new TypeError('fetch failed');
        serverContext.res.destroy();
      },
    };
  }
}
