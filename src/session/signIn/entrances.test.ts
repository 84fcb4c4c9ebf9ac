import { expect, test } from 'vitest';
import { dropPendingAnswers, http } from '../../server/transport.ts';
import { entrances } from './entrances.ts';

test('a card that is scanned while the page still asks for the other ways to sign in doesn’t take them away', async () => {
  let isScanned = false;
  http.send = async (_, request) => {
    if (!isScanned) dropPendingAnswers();
    isScanned = true;
    request?.signal?.throwIfAborted();
    return Response.json({ data: { externalAuthProviders: ['GOOGLE'], portalConfig: { enabled: true, showEntryPoints: true } } });
  };
  expect(await entrances()).toEqual({ providers: ['GOOGLE'], portal: { enabled: true, showEntryPoints: true } });
});
