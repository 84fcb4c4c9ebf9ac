import { apiAddress } from '../../server/api.ts';
import { requestHeaders } from '../../server/transport.ts';

/** All that the server wants to know of who looks at a file. */
export const fileHeaders = () => ({ Authorization: requestHeaders().Authorization });

const attachments = '/api/portal/attachments/';

/** The address of a picture within a message; nothing for any place outside the portal's own files: it would get the user's token. */
export function pictureAddress(basePath: string, source: string | null | undefined): string | undefined {
  const wanted = source?.trim();
  if (!wanted?.startsWith(attachments)) return;
  const { pathname, search } = new URL(wanted, 'https://server.invalid');
  return pathname.startsWith(attachments) ? apiAddress(basePath, pathname.slice('/api/'.length)) + search : undefined;
}
