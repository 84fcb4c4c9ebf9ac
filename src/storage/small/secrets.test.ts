import { expect, test, vi } from 'vitest';
import { secrets } from './secrets.ts';

test('secrets are kept whole under the mark of their sign-in, and change only with it', async () => {
  await secrets.replaceAll('first', { token_v2: 'Šifra 1', main_user_token: 'way back' });
  await secrets.change('first', { token_v2: 'renewed' });
  expect(await secrets.read('first')).toEqual({ token_v2: 'renewed', main_user_token: 'way back' });

  const late = secrets.change('first', { token_v2: 'too late' });
  await secrets.replaceAll('second', { token_v2: 'new' });
  await late;
  await secrets.change('first', { token_v2: 'too late' });
  expect([await secrets.read('first'), await secrets.read('second')]).toEqual([undefined, { token_v2: 'new' }]);
});

test('a sign-in is kept also after the site’s data were cleared under the open app', async () => {
  await secrets.replaceAll('first', { token_v2: 'cleared' });
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementationOnce(() => {
    throw new DOMException('The database connection is closing.', 'InvalidStateError');
  });
  await secrets.replaceAll('second', { token_v2: 'new' });
  expect(await secrets.read('second')).toEqual({ token_v2: 'new' });
});
