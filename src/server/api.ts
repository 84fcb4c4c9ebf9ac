import { useServer } from './environment.ts';
import { NoAnswer } from './failure.ts';
import { http, requestHeaders } from './transport.ts';

/** An address of the server beside its operations. A company may have put the server below a path of its own. */
export function apiAddress(basePath: string, path: string): string {
  const address = new URL(basePath.includes('://') ? basePath : `https://${basePath}`);
  address.pathname = [...address.pathname.split('/').filter((part) => part.trim()), 'api', path].join('/');
  return address.href;
}

/** A file that the server keeps, with the type that it names. Fails unless the server gives it. */
export async function fileFromApi(path: string, parameters: Record<string, number>): Promise<Blob> {
  const address = new URL(apiAddress(useServer.getState().basePath, path));
  for (const [name, value] of Object.entries(parameters)) address.searchParams.set(name, String(value));
  const response = await http.send(address.href, { headers: requestHeaders(), signal: AbortSignal.timeout(60_000) });
  if (!response.ok) throw new NoAnswer(`${response.status} ${response.statusText}`.trim());
  return new Blob([await response.arrayBuffer()], { type: response.headers.get('Content-Type') ?? '' });
}

/** Sends something to an address beside the server's operations. Fails unless the server says that it is done. */
export async function postToApi(path: string, body?: object) {
  const response = await http.send(apiAddress(useServer.getState().basePath, path), {
    method: 'POST',
    headers: { ...requestHeaders(), ...(body && { 'Content-Type': 'application/json' }) },
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(60_000),
  });
  if (!response.ok) throw new NoAnswer(`${response.status} ${response.statusText}`.trim());
}
