import { http } from './transport.ts';

/** The app's requests reach this company, as over a network. Answers what it was asked for. */
export function connectTo(company: { fetch: (address: string, request: RequestInit) => Response | Promise<Response> }): string[] {
  const asked: string[] = [];
  http.send = async (address, request) => {
    const isFile = request?.body instanceof FormData;
    if (!isFile) asked.push(JSON.parse(String(request?.body)).operationName);
    const path = isFile ? new URL(String(address)).pathname : '/graphql';
    // Node's requests outlive no page.
    return company.fetch(`http://company.example${path}`, { ...request, keepalive: false });
  };
  return asked;
}

/** The next time that this operation is sent, its work is done, but the answer never arrives. */
export function loseAnswer(operationName: string) {
  const { send } = http;
  http.send = async (...request) => {
    const answer = await send(...request);
    if (JSON.parse(String(request[1]?.body)).operationName !== operationName) return answer;
    http.send = send;
    throw new TypeError('Failed to fetch');
  };
}
