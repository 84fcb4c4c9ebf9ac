/*
 * Checks how addresses beside the operations are put together and what a reply without content
 * means, with `http.send` replaced so that no network is needed.
 */
import { expect, test } from 'vitest';
import { apiAddress, fileFromApi, postToApi } from './api.ts';
import { useServer } from './environment.ts';
import { http } from './transport.ts';

test.each([
  ['https://one.example', 'https://one.example/api/AccountEmail/send-verification'],
  ['https://one.example:8443/vamo/', 'https://one.example:8443/vamo/api/AccountEmail/send-verification'],
  ['one.example', 'https://one.example/api/AccountEmail/send-verification'],
])('at %s, an address beside the operations is %s', (basePath, address) =>
  expect(apiAddress(basePath, 'AccountEmail/send-verification')).toBe(address),
);

test('an answer without content says that something is done, but brings no file', async () => {
  useServer.setState({ basePath: 'https://one.example' });
  // As in Chrome, it has a body all the same.
  http.send = async () => Object.defineProperty(new Response(null, { status: 204 }), 'body', { value: new Response('').body });
  // Resolving is the whole check: 204 counts as `ok`, so `demandDone` lets it pass, while
  // `fileFromApi` turns that status away itself.
  await postToApi('UserManagement/changedetails');
  await expect(fileFromApi('SavedFile/Preview', {})).rejects.toThrow('204');
});
