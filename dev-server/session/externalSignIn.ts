import { randomUUID } from 'node:crypto';
import { type Context, type Domain, refuse } from '../core/domain.ts';
import { htmlPage } from '../core/htmlPage.ts';
import type { ApplicationUser, ExternalIdentity } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { readToken, signToken } from '../core/tokens.ts';
import { tokenFor } from './session.ts';

/**
 * Signing in with an identity of somebody else's. This server plays the outside provider too: a page on which one picks who one is,
 * and which leads back to the app with a ticket.
 */
export const externalSignIn: Domain = {
  tables: {
    ApplicationUserExternalIdentity: { relations: { externalIdentity: { externalIdentityId: 'id' } } },
  },

  open: ['externalAuthProviders', 'startExternalLogin', 'exchangeExternalAuthTicket'],
  forPortal: ['myExternalIdentities', 'startExternalLink', 'unlinkExternalIdentity'],

  resolvers: {
    BaseQuery: {
      externalAuthProviders: () => ['MICROSOFT', 'GOOGLE', 'APPLE'],
      myExternalIdentities: (_, __, { store, user }) => store.rows('ApplicationUserExternalIdentity', { where: { userId: user.id } }),
    },

    BaseMutation: {
      startExternalLogin: (_, { provider, appRedirectUri }, { request }) =>
        providerPage(request, provider, { redirect: appRedirectUri ?? appLink }),
      startExternalLink: (_, { provider, appRedirectUri }, { request, store, user }) =>
        providerPage(request, provider, { redirect: appRedirectUri ?? appLink, link: signToken(store, { links: user.id }, 10 * 60) }),
      exchangeExternalAuthTicket: (_, { ticket, selectedUserId }, { store }) => exchange(store, ticket, selectedUserId),
      unlinkExternalIdentity: (_, { externalIdentityId }, { store, user }) =>
        store.remove('ApplicationUserExternalIdentity', { userId: user.id, externalIdentityId }) > 0,
    },
  },

  routes: {
    'GET /api/external-auth/:provider': {
      open: true,
      answer: ({ store, url, parameters }) => {
        const identities = store.rows('ExternalIdentity', { where: { provider: parameters.provider } });
        return pickerPage(url, identities);
      },
    },
    'GET /api/external-auth/:provider/:identity': { open: true, answer: backToTheApp },
  },

  examples: {
    ExchangeExternalAuthTicket: (store) => ({ ticket: issueTicket(store, 1) }),
  },

  seed({ store }) {
    const userId = (userName: string) => store.row('ApplicationUser', { userName })?.id;
    const identities = [
      { provider: 'GOOGLE', displayName: 'Ana Kovačević', verifiedEmail: 'ana.kovacevic@demo.example', users: ['demo'] },
      { provider: 'MICROSOFT', displayName: 'Maja Vuković', verifiedEmail: 'maja.vukovic@demo.example', users: ['maja', 'maja.teren'] },
      { provider: 'MICROSOFT', displayName: 'Ana Kovačević', verifiedEmail: 'ana.kovacevic@demo.example', users: [] },
      { provider: 'GOOGLE', displayName: 'Željko Perić', verifiedEmail: 'zeljko.peric@kupac.example', users: [] },
      { provider: 'APPLE', displayName: 'Tomislav Jurić', verifiedEmail: 'tomislav.juric@kupac.example', users: [] },
    ] as const;
    for (const { users, ...identity } of identities) {
      const { id } = store.insert('ExternalIdentity', identity);
      for (const user of users) linkIdentity(store, userId(user) ?? '', id);
    }
  },
};

const appLink = 'vamophone://open/external-auth';

function providerPage(request: Request, provider: string, query: Record<string, string>) {
  return { url: `${new URL(request.url).origin}/api/external-auth/${provider}?${new URLSearchParams(query)}` };
}

function pickerPage(url: URL, identities: ExternalIdentity[]): Response {
  const rows = identities.map(
    ({ id, displayName, verifiedEmail }) =>
      `<li><a href="${url.pathname}/${id}${url.search.replace(/"/g, '%22')}">${displayName}</a><br>${verifiedEmail}</li>`,
  );
  return htmlPage('Tko ste vi?', `<ul>${rows.join('')}</ul>`);
}

/** Leads only to the app or to pages of this machine: a ticket opens an account. */
function backToTheApp({ store, url, parameters }: Context & { url: URL; parameters: Record<string, string | undefined> }): Response {
  const identity = store.row('ExternalIdentity', { id: Number(parameters.identity) });
  const address = URL.parse(url.searchParams.get('redirect') ?? '');
  const isOurs = address && (address.protocol === 'vamophone:' || address.hostname === url.hostname);
  if (!identity || !isOurs) return new Response('Povratna adresa nije dopuštena.', { status: 400 });

  const userId = readToken(store, url.searchParams.get('link') ?? '')?.links;
  if (userId) linkIdentity(store, String(userId), identity.id);
  address.searchParams.set('ticket', issueTicket(store, identity.id));
  return new Response(null, { status: 302, headers: { Location: address.href } });
}

function issueTicket(store: Store, externalIdentityId: number): string {
  const expiresAt = new Date(Date.now() + 10 * 60_000).toISOString();
  return store.insert('ExternalAuthTicket', { ticket: randomUUID(), externalIdentityId, expiresAt }).ticket;
}

export function linkIdentity(store: Store, userId: string, externalIdentityId: number) {
  if (store.row('ApplicationUserExternalIdentity', { userId, externalIdentityId })) return;
  store.insert('ApplicationUserExternalIdentity', { userId, externalIdentityId, createdAt: new Date().toISOString() });
}

/** A token when it is clear whose account it is, else the accounts to choose from, else an invitation to open one in the portal. */
function exchange(store: Store, ticket: string, selectedUserId?: string | null) {
  const identity = identityOf(store, ticket) ?? refuse('Prijava je istekla. Pokušajte ponovno.');
  const links = store.rows('ApplicationUserExternalIdentity', { where: { externalIdentityId: identity.id } });
  const users = store.rows('ApplicationUser', { where: { id: links.map(({ userId }) => userId), isDeleted: false } });
  const [chosen, ...others] = users.filter(({ id }) => !selectedUserId || id === selectedUserId);
  if (chosen && !others.length) {
    const lastUsedAt = new Date().toISOString();
    store.update('ExternalIdentity', { id: identity.id }, { lastUsedAt });
    store.update('ApplicationUserExternalIdentity', { userId: chosen.id, externalIdentityId: identity.id }, { lastUsedAt });
    store.remove('ExternalAuthTicket', { ticket });
    return { token: tokenFor(store, chosen.id) };
  }
  if (users.length) return { requiresAccountSelection: true, accountChoices: users.map((user) => choiceOf(store, user)) };
  return {
    portalRegistrationTicket: ticket,
    portalRegistrationEmail: identity.verifiedEmail,
    portalRegistrationDisplayName: identity.displayName,
  };
}

/** The identity for which a ticket stands, as long as it is good. */
export function identityOf(store: Store, ticket: string): ExternalIdentity | undefined {
  const known = store.row('ExternalAuthTicket', { ticket: { eq: ticket }, expiresAt: { gt: new Date() } });
  return known && store.row('ExternalIdentity', { id: known.externalIdentityId });
}

const choiceOf = (store: Store, { id, userName, companySettingsId }: ApplicationUser) => ({
  userId: id,
  userName,
  companySettingsId,
  companyName: store.row('CompanySettings', { id: companySettingsId })?.pantheonCompanyName,
});
