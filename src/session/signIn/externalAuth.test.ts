import { afterEach, expect, test, vi } from 'vitest';
import { preferences } from '../../storage/small/preferences.ts';
import { authLink, takeAwaited } from './externalAuth.ts';

afterEach(() => void vi.useRealTimers());

test.each([
  ['vamophone://open/external-auth?ticket=42', 'externalAuthTicket', '42'],
  ['https://app.example/open/external-auth?ticket=4%2F2&state=x#top', 'externalAuthTicket', '4/2'],
  ['vamophone://open/external-auth?ticket=', undefined, undefined],
  ['vamophone://open/external-auth', undefined, undefined],
  ['https://app.example/login?token=t', 'loginToken', 't'],
  ['https://app.example/login/external-auth?token=&ticket=42', 'externalAuthTicket', '42'],
  ['https://app.example/help/login?token=t', undefined, undefined],
  ['vamophone://share-inbox', undefined, undefined],
  ['external-auth', undefined, undefined],
])('the link %s brings %s', (link, kind, value) => expect(authLink(link)).toEqual(kind && { kind, value }));

test('a ticket counts once, for what it was asked for, and not for ever', () => {
  const askAt = (time: string) => preferences.set('awaitedTicket', { purpose: 'signIn', since: Date.parse(time) });
  vi.useFakeTimers({ now: new Date('2026-03-02T08:20:00') });
  askAt('2026-03-02T08:00:00');
  expect(takeAwaited('linking')).toBeUndefined();
  expect(takeAwaited('signIn')).toBeDefined();
  expect(takeAwaited('signIn')).toBeUndefined();
  askAt('2026-03-02T07:00:00');
  expect(takeAwaited('signIn')).toBeUndefined();
});
