/*
 * Checks how stored images are requested and kept, with http.send replaced so that no network is
 * needed. One test follows the token through the requests of a load, the other lets an old answer
 * arrive after a newer picture was kept.
 */
import { expect, test, vi } from 'vitest';
import { useAnswers } from '../../../server/answers.ts';
import { useServer } from '../../../server/environment.ts';
import { http } from '../../../server/transport.ts';
import { memory } from '../../../storage/small/memory.ts';
import { keepStoredImage, loadImage, storedImage } from './storedImages.ts';

test.each([
  ['the token goes out in a header', [200], ['Bearer T']],
  ['only a server that refuses it there gets it in the address', [401, 200], ['Bearer T', 'T']],
  ['one that is in trouble doesn’t', [500], ['Bearer T']],
])('of a picture’s request, %s', async (_, statuses, expected) => {
  useServer.setState({ basePath: 'https://company.example' });
  memory.set('auth_token', 'T');
  // A copy, because `shift` empties it while `statuses` is still needed for the result below.
  const answers = [...statuses];
  const tokens: (string | null)[] = [];
  http.send = async (address, request) => {
    const { searchParams } = new URL(String(address));
    // The ampersand in the key would cut it to "26" if the address were put together without
    // escaping.
    expect([searchParams.get('acKey'), searchParams.get('anKey')]).toEqual(['26&81', '3']);
    tokens.push(new Headers(request?.headers).get('Authorization') ?? searchParams.get('access_token'));
    return new Response('picture', { status: answers.shift() });
  };
  const isLoaded = await loadImage({ acLnkKey: '26&81', anKey: 3 }).then(
    () => true,
    () => false,
  );
  expect(isLoaded).toBe(statuses.at(-1) === 200);
  expect(tokens).toEqual(expected);
});

test('the picture that was just sent stays, also when the one before it comes late', async () => {
  useServer.setState({ basePath: 'https://company.example' });
  memory.set('auth_token', 'T');
  const { client } = useAnswers.getState();
  const place = { acLnkKey: '26&81', anKey: 3 };
  const old = Promise.withResolvers<Response>();
  http.send = () => old.promise;
  // The loading may be broken off when the new picture is kept; that isn't what is tested.
  const loading = client.fetchQuery(storedImage(place)).catch(() => {});
  const picture = new Blob(['new']);
  await keepStoredImage(place, picture);
  // The old answer comes only now, after the new picture was kept.
  old.resolve(new Response('old'));
  await loading;
  await vi.waitFor(() => expect(client.isFetching()).toBe(0));
  expect(client.getQueryData(storedImage(place).queryKey)).toBe(picture);
});
