import { randomUUID } from 'node:crypto';
import { type Domain, refuse } from '../core/domain.ts';
import type { ApplicationUser, PortalEmailStatus, PortalLinkedContactDto } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { readToken, signToken } from '../core/tokens.ts';
import { identityOf, linkIdentity } from '../session/externalSignIn.ts';
import { isEmail, tokenFor } from '../session/session.ts';

/** No e-mail leaves this server: every code that it would send is this one. */
const emailedCode = '123456';

/** The users of the support portal, and how they get in. Their tickets are in tickets.ts. */
export const portal: Domain = {
  open: ['portalConfig', 'startPortalEmailSignIn', 'verifyPortalEmailCode', 'completePortalRegistration'],
  forPortal: ['portalMe', 'portalEmailPreferences', 'portalSetEmailCopies', 'deleteMyPortalAccount'],

  resolvers: {
    BaseQuery: {
      portalConfig: () => ({ enabled: true, showEntryPoints: true }),
      portalMe: (_, __, { store, user }) => {
        const linkedContacts = contactsOf(store, user);
        return {
          email: user.email,
          displayName: user.fullName,
          portalOnly: isPortalOnly(user),
          companyScope: linkedContacts.some(({ seesCompany }) => seesCompany),
          emailStatus: emailStatusOf(store, user),
          linkedContacts,
        };
      },
      portalEmailPreferences: (_, __, { store, user }) => emailPreferencesOf(store, user),
    },

    BaseMutation: {
      startPortalEmailSignIn: (_, { email }, { store }) => {
        if (!isEmail(email)) refuse('Adresa e-pošte nije ispravna.');
        console.log(`E-mail to ${email}: your code is ${emailedCode}`);
        return expectCode(store, email);
      },

      verifyPortalEmailCode: (_, { challengeId, code }, { store }) => {
        const sent = store.row('PortalEmailCode', { challengeId, expiresAt: { gt: new Date() } });
        if (!sent || code.trim() !== emailedCode) return refuse('Kod nije ispravan ili je istekao.');
        store.remove('PortalEmailCode', { challengeId });
        const { email } = sent;
        const known = accountWith(store, email);
        if (known) return signedIn(store, known);
        const displayName = store.row('PortalLinkedContactDto', { email })?.displayName;
        return { registrationTicket: signToken(store, { registers: email }, 15 * 60), email, displayName, requiresRegistration: true };
      },

      // A second request, after an answer that got lost, signs in to the account that exists by now.
      completePortalRegistration: (_, { registrationTicket, acceptTerms }, { store }) => {
        if (!acceptTerms) refuse('Za otvaranje računa treba prihvatiti uvjete.');
        const identity = identityOf(store, registrationTicket);
        const email = identity?.verifiedEmail ?? readToken(store, registrationTicket)?.registers;
        if (!email) return refuse('Registracija je istekla. Prijavite se ponovno.');
        const user = accountWith(store, String(email)) ?? register(store, String(email), identity?.displayName);
        if (identity) linkIdentity(store, user.id, identity.id);
        return signedIn(store, user);
      },

      portalSetEmailCopies: (_, { enabled }, { store, user }) => {
        store.put('PortalEmailPreferencesDto', { userId: user.id }, { emailCopiesEnabled: enabled });
        return emailPreferencesOf(store, user);
      },

      deleteMyPortalAccount: (_, { confirmation }, { store, user }) => {
        if (confirmation !== 'DELETE' || !isPortalOnly(user)) return false;
        store.remove('PortalUpload', { userId: user.id, isSent: false });
        for (const type of ownedByUser) store.remove(type, { userId: user.id });
        return store.remove('ApplicationUser', { id: user.id }) > 0;
      },
    },
  },

  examples: {
    VerifyPortalEmailCode: (store) => ({ challengeId: expectCode(store, 'zeljko.peric@kupac.example').challengeId, code: emailedCode }),
    CompletePortalRegistration: (store) => ({
      registrationTicket: signToken(store, { registers: 'nova@kupac.example' }),
      acceptTerms: true,
    }),
    DeleteMyPortalAccount: (store) => {
      store.update('ApplicationUser', { userName: 'demo' }, { accountKind: 'Portal' });
      return { confirmation: 'DELETE' };
    },
    StartPortalEmailSignIn: () => ({ email: 'zeljko.peric@kupac.example' }),
  },
};

const ownedByUser = [
  'ApplicationUserRole',
  'ApplicationUserExternalIdentity',
  'FCMToken',
  'MobileSettings',
  'PortalEmailPreferencesDto',
  'PortalReading',
] as const;

/** Only the latest code for an address is good. */
function expectCode(store: Store, email: string) {
  store.remove('PortalEmailCode', { email });
  const expiresAt = new Date(Date.now() + 10 * 60_000).toISOString();
  return store.insert('PortalEmailCode', { challengeId: randomUUID(), email, expiresAt });
}

const isPortalOnly = (user: ApplicationUser) => user.accountKind === 'Portal';

/** The contacts as which a user may write. Only a confirmed address of their own tells who they are. */
export const contactsOf = (store: Store, user: ApplicationUser): PortalLinkedContactDto[] =>
  emailStatusOf(store, user) === 'VERIFIED' ? store.rows('PortalLinkedContactDto', { where: { email: { eq: user.email } } }) : [];

function emailStatusOf(store: Store, { email, emailConfirmed }: ApplicationUser): PortalEmailStatus {
  if (!email) return 'MISSING';
  if (!emailConfirmed) return 'UNCONFIRMED';
  return store.count('ApplicationUser', { where: confirmed(email) }) > 1 ? 'SHARED' : 'VERIFIED';
}

const confirmed = (email: string) => ({ email, emailConfirmed: true, isDeleted: false });

const accountWith = (store: Store, email: string) => store.row('ApplicationUser', confirmed(email));

const emailPreferencesOf = (store: Store, user: ApplicationUser) => ({
  available: emailStatusOf(store, user) === 'VERIFIED',
  emailCopiesEnabled: store.row('PortalEmailPreferencesDto', { userId: user.id })?.emailCopiesEnabled ?? true,
});

const signedIn = (store: Store, { id, email, fullName }: ApplicationUser) => ({
  token: tokenFor(store, id),
  email,
  displayName: fullName,
  requiresRegistration: false,
});

function register(store: Store, email: string, name?: string | null): ApplicationUser {
  const fullName = store.row('PortalLinkedContactDto', { email })?.displayName ?? name ?? email;
  const id = randomUUID();
  store.insert('ApplicationUserRole', { userId: id, name: 'Portal' });
  return store.insert('ApplicationUser', {
    id,
    email,
    fullName,
    userName: email,
    emailConfirmed: true,
    accountKind: 'Portal',
    companySettingsId: 1,
    culture: 'hr-HR',
    language: 'hr',
    timeZone: 'Europe/Zagreb',
  });
}
