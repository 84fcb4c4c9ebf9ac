import { useServer } from './environment.ts';
import { NoAnswer } from './failure.ts';
import { patience, patienceFor } from './silence.ts';
import { exchange, requestHeaders } from './transport.ts';

/** An address of the server beside its operations. A company may have put the server below a path of its own. */
export function apiAddress(basePath: string, path: string): string {
  const address = new URL(basePath.includes('://') ? basePath : `https://${basePath}`);
  address.pathname = [...address.pathname.split('/').filter((part) => part.trim()), 'api', path].join('/');
  return address.href;
}

/** A file that the server keeps, with the type that it names. Fails unless the server gives it. */
export function fileFromApi(path: string, parameters: Record<string, number | string>, request: RequestInit = {}): Promise<Blob> {
  const address = new URL(apiAddress(useServer.getState().basePath, path));
  for (const [name, value] of Object.entries(parameters)) address.searchParams.set(name, String(value));
  return exchange(address.href, { headers: requestHeaders(), ...request }, patience, async (response) => {
    demandDone(response);
    if (response.status === 204) throw new NoAnswer('204 No Content', 204);
    return new Blob([await response.arrayBuffer()], { type: response.headers.get('Content-Type') ?? '' });
  });
}

/** Sends something to an address beside the server's operations. Fails unless the server says that it is done. */
export function postToApi(path: string, body?: object): Promise<void> {
  const headers = { ...requestHeaders(), ...(body && { 'Content-Type': 'application/json' }) };
  const request = { method: 'POST', headers, body: body && JSON.stringify(body) };
  return exchange(apiAddress(useServer.getState().basePath, path), request, patience, async (response) => demandDone(response));
}

/** Takes something back that lies at such an address. The request outlives the page. */
export const deleteFromApi = (path: string): Promise<void> => {
  const request = { method: 'DELETE', headers: requestHeaders(), keepalive: true };
  return exchange(apiAddress(useServer.getState().basePath, path), request, patience, async (response) => demandDone(response));
};

/** Sends a form with a file in it. Answers what the server says, be it yes or no. */
export const sendForm = (path: string, form: FormData, size: number): Promise<{ status: number; text: string }> =>
  exchange(
    apiAddress(useServer.getState().basePath, path),
    { method: 'POST', headers: requestHeaders(), body: form },
    patienceFor(size),
    async (response) => ({ status: response.status, text: await response.text() }),
  );

/** The failure's cause is the status. */
function demandDone({ ok, status, statusText }: Response) {
  if (!ok) throw new NoAnswer(`${status} ${statusText}`.trim(), status);
}
