import { http } from './transport.ts';

/** The app's requests reach this company, as over a network. Answers what it was asked for. */
export function connectTo(company: { fetch: (address: string, request: RequestInit) => Response | Promise<Response> }): string[] {
  const asked: string[] = [];
  http.send = async (address, request) => {
    const operation = operationOf(request);
    if (operation) asked.push(operation);
    const { pathname, search } = operation ? { pathname: '/graphql', search: '' } : new URL(String(address));
    // Node's requests outlive no page.
    return company.fetch(`http://company.example${pathname}${search}`, { ...request, keepalive: false });
  };
  return asked;
}

/** The next time that this operation is sent, its work is done, but the answer never arrives. `andThen` makes more trouble at that moment. */
export function loseAnswer(operationName: string, andThen?: () => unknown) {
  const { send } = http;
  http.send = async (...request) => {
    const answer = await send(...request);
    if (operationOf(request[1]) !== operationName) return answer;
    http.send = send;
    andThen?.();
    throw new TypeError('Failed to fetch');
  };
}

/** The name of the operation that is sent; files come and go without one. */
const operationOf = (request: RequestInit | undefined): string | undefined =>
  typeof request?.body === 'string' ? JSON.parse(request.body).operationName : undefined;
