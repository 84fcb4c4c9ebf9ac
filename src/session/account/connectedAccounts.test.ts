import { beforeEach, expect, test, vi } from 'vitest';
import { http } from '../../server/transport.ts';
import { preferences } from '../../storage/small/preferences.ts';
import { showError, showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import { panes } from '../../ui/layers.ts';
import { openConnectedAccounts, takeAuthLink } from './connectedAccounts.tsx';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showInfo: vi.fn(), showToast: vi.fn() }));

const link = 'vamophone://open/external-auth?ticket=42';
const said = () => [showError, showInfo, showToast].flatMap((say) => vi.mocked(say).mock.calls.flat());

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
});

test.each([
  ['linked', [1, 2], 'account_connected'],
  ['refused', [1], 'account_not_connected'],
])('whoever comes back from a provider hears what the server says: %s', async (_, linkedNow, expected) => {
  preferences.set('awaitedTicket', { purpose: 'linking', since: Date.now(), linked: [1] });
  http.send = async () =>
    Response.json({ data: { myExternalIdentities: linkedNow.map((externalIdentityId) => ({ externalIdentityId })) } });
  expect(await takeAuthLink(link)).toBe(true);
  expect(said()).toEqual([expected]);
  expect(await takeAuthLink(link)).toBe(true);
  expect(said()).toEqual([expected]);
});

test('a ticket that nobody waits for links nothing, and other links are left to others', async () => {
  http.send = () => expect.unreachable();
  expect(await takeAuthLink(link)).toBe(true);
  expect(await takeAuthLink('vamophone://share-inbox')).toBe(false);
  expect(said()).toEqual([]);
});

test('a link that signs somebody in waits for nobody else while a user is signed in', async () => {
  expect(await takeAuthLink('https://app.example/login?token=t')).toBe(true);
  expect(said()).toEqual(['sign_out_before_link']);
});

test('accounts that come after the user has gone back open no dialog, which would wait for an answer', async () => {
  http.send = async () => {
    panes.left++;
    return Response.json({ data: { myExternalIdentities: [] } });
  };
  await openConnectedAccounts();
});
