import { expect, test } from 'vitest';
import { answerOf, askingAs, fetchAs, signedIn, tokenOf } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';
import { signToken } from '../core/tokens.ts';

const server = testCompany();
const { store } = server;
const idOf = (userName: string) => store.row('ApplicationUser', { userName })?.id ?? '';
const claimsOf = (token: unknown) => JSON.parse(Buffer.from(String(token).split('.')[1] ?? '', 'base64url').toString());

test.each([
  ['no token', () => undefined],
  ['an expired token', () => signToken(store, { sub: idOf('demo') }, -1)],
  [
    'a token that somebody changed',
    () => signToken(store, { sub: idOf('prodaja') }).replace(/\.[^.]+\./, `.${btoa(`{"sub":"${idOf('demo')}","exp":9999999999}`)}.`),
  ],
])('%s ends the session', async (_, token) => {
  await expect(answerOf(askingAs(server, token())('{ user { id } }'))).rejects.toThrow('Pokušajte se ponovno prijaviti!');
});

test('a user who was removed meanwhile is told so', async () => {
  const ask = await signedIn(server, 'prodaja');
  store.update('ApplicationUser', { userName: 'prodaja' }, { isDeleted: true });
  await expect(answerOf(ask('{ user { id } }'))).rejects.toThrow('Ovaj korisnik nije aktivan!');
});

test.each([
  ['a wrong password', 'demo', 'Demo'],
  ['an unknown user', 'nitko', 'demo'],
  ['a removed user', 'josip', 'demo'],
])('%s gives no token', async (_, user, password) => {
  await expect(tokenOf(server, user, password)).rejects.toThrow();
});

test('who may become whom', async () => {
  const [accountant, seller, admin] = [
    await signedIn(server, 'knjigovodstvo'),
    await signedIn(server, 'prodaja'),
    await signedIn(server, 'admin'),
  ];
  const become = (ask: typeof admin, field: string, userName: string) => answerOf(ask(`{ ${field}(userId: "${idOf(userName)}") }`));
  const client = await become(accountant, 'loginAsAccountingUser', 'adria');
  expect(claimsOf(client)).toMatchObject({ nameid: idOf('adria'), CompanySettingsId: 2 });
  await expect(become(accountant, 'loginAsAccountingUser', 'demo')).rejects.toThrow();
  await expect(become(seller, 'loginAsUser', 'demo')).rejects.toThrow();
  await expect(answerOf(seller('{ users { id } }'))).rejects.toThrow();
  expect(claimsOf(await become(admin, 'loginAsUser', 'servis')).nameid).toBe(idOf('servis'));
});

test("a customer's employee gets a token that opens nothing but the portal", async () => {
  const ask = await signedIn(server, 'lucija.simic@kupac.example');
  expect(claimsOf(await answerOf(ask('mutation { refreshToken }'))).AccountKind).toBe('Portal');
  const own = await ask('{ portalMe { portalOnly } user { email companySettings { pantheonCompanyName } } }');
  expect(own.data).toEqual({ portalMe: { portalOnly: true }, user: { email: 'lucija.simic@kupac.example', companySettings: null } });
  await expect(answerOf(ask('{ tHeSetSubj { acSubject } }'))).rejects.toThrow('Nemate pravo na ovu radnju.');
  expect((await fetchAs(server, 'podrska', '/api/THeDocs?anQid=1')).status).toBe(403);
});

test('a new password holds, the old one no longer', async () => {
  const ask = await signedIn(server, 'maja');
  await ask('mutation { setPassword(password: "Bura&Jugo") }');
  await expect(tokenOf(server, 'maja')).rejects.toThrow();
  await expect(tokenOf(server, 'maja', 'Bura&Jugo')).resolves.toBeDefined();
});

test('changed settings come back with the user, and tell devices to load them again', async () => {
  const ask = await signedIn(server, 'servis');
  const state = '{ user { mobileSettings { language useDarkTheme mobileMenuV3 } } userInfoVersionHash }';
  const before = await ask(state);
  await ask(
    'mutation { updateMobileSettings(mobileSettings: { useDarkTheme: true, useListViewOnPickers: true, useOnlyShortcuts: true, language: "it" }) { language } }',
  );
  const after = await ask(state);
  expect(after.data?.user).toEqual({ mobileSettings: { language: 'it', useDarkTheme: true, mobileMenuV3: false } });
  expect(after.data?.userInfoVersionHash).not.toBe(before.data?.userInfoVersionHash);
});

test('a device belongs to the user who signed in on it last', async () => {
  const [first, second] = [await signedIn(server, 'prodaja'), await signedIn(server, 'servis')];
  const register = 'mutation ($old: String) { registerFirebaseNotificationTokenForUser(oldFirebaseToken: $old, newFirebaseToken: "new") }';
  await first(register);
  await second(register, { old: 'older' });
  const tokens = '{ user { fCMTokens { token } } }';
  expect(await answerOf(first(tokens))).toEqual({ fCMTokens: [] });
  expect(await answerOf(second(tokens))).toEqual({ fCMTokens: [{ token: 'new' }] });
});

/** Goes to the provider's page, picks a person there, and comes back with the ticket. */
async function ticketOf(url: string, person: string): Promise<string> {
  const page = await (await server.fetch(url)).text();
  const link = page.match(new RegExp(`href="([^"]+)">[^<]*</a><br>${person}`))?.[1];
  const back = await server.fetch(new URL(link ?? '', url), { redirect: 'manual' });
  return new URL(back.headers.get('location') ?? '').searchParams.get('ticket') ?? '';
}

const startWith = (provider: string) =>
  `mutation { startExternalLogin(provider: ${provider}, appRedirectUri: "vamophone://open/external-auth") { url } }`;
const exchange = `mutation ($ticket: String!, $user: String) { exchangeExternalAuthTicket(ticket: $ticket, selectedUserId: $user) {
  token requiresAccountSelection accountChoices { userId userName } portalRegistrationEmail portalRegistrationTicket } }`;

test('an outside identity opens the one account, offers several, or leads to the portal', async () => {
  const ask = askingAs(server);
  const resultFor = async (provider: string, person: string) => {
    const { url } = await answerOf<{ url: string }>(ask(startWith(provider)));
    const ticket = await ticketOf(url, person);
    return { ticket, ...(await answerOf<{ token: string | null }>(ask(exchange, { ticket }))) };
  };
  expect(claimsOf((await resultFor('GOOGLE', 'ana.kovacevic@demo.example')).token).nameid).toBe(idOf('demo'));

  const several = await resultFor('MICROSOFT', 'maja.vukovic@demo.example');
  expect(several).toMatchObject({ token: null, accountChoices: [{ userName: 'maja' }, { userName: 'maja.teren' }] });
  const chosen = await answerOf<{ token: string }>(ask(exchange, { ticket: several.ticket, user: idOf('maja.teren') }));
  expect(claimsOf(chosen.token).nameid).toBe(idOf('maja.teren'));
  expect((await ask(exchange, { ticket: several.ticket })).errors).toHaveLength(1);

  expect(await resultFor('APPLE', 'tomislav.juric@kupac.example')).toMatchObject({
    token: null,
    portalRegistrationEmail: 'tomislav.juric@kupac.example',
  });
});

test('a ticket goes to no strange address', async () => {
  expect((await fetchAs(server, undefined, '/api/external-auth/GOOGLE/1?redirect=https://elsewhere.example/')).status).toBe(400);
});

test('an account e-mail changes only for the user who is signed in', async () => {
  const body = '{"userName":"demo","email":"ana@demo.example"}';
  const change = (userName?: string) => fetchAs(server, userName, '/api/UserManagement/changedetails', { method: 'POST', body });
  expect((await change()).status).toBe(401);
  expect((await change('demo')).status).toBe(204);
  expect(store.row('ApplicationUser', { userName: 'demo' })).toMatchObject({ email: 'ana@demo.example', emailConfirmed: false });
});
