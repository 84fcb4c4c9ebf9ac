import { beforeEach, expect, test, vi } from 'vitest';
import { http } from '../../server/transport.ts';
import { preferences } from '../../storage/small/preferences.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { takeLinkedAccount } from './connectedAccounts.tsx';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showToast: vi.fn() }));

const link = 'vamophone://open/external-auth?ticket=42';
const said = () => [showError, showToast].flatMap((say) => vi.mocked(say).mock.calls.flat());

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
  expect(await takeLinkedAccount(link)).toBe(true);
  expect(said()).toEqual([expected]);
  expect(await takeLinkedAccount(link)).toBe(true);
  expect(said()).toEqual([expected]);
});

test('a ticket that nobody waits for links nothing, and other links are left to others', async () => {
  http.send = () => expect.unreachable();
  expect(await takeLinkedAccount(link)).toBe(true);
  expect(await takeLinkedAccount('vamophone://share-inbox')).toBe(false);
  expect(said()).toEqual([]);
});
