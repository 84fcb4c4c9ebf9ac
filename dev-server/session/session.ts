import { createHash } from 'node:crypto';
import { type Domain, refuse } from '../core/domain.ts';
import { htmlPage } from '../core/htmlPage.ts';
import type { ApplicationUser } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { readToken, signToken } from '../core/tokens.ts';
import { hashOf, isPassword } from './passwords.ts';
import { seedSession } from './sessionSeeds.ts';

const ofUser = { id: 'userId' };

export const session: Domain = {
  tables: {
    ApplicationUser: {
      relations: {
        accountingForUsers: { accountingForUserIds: 'id' },
        companySettings: { companySettingsId: 'id' },
        documentTypeLinks: ofUser,
        documentTypePairs: ofUser,
        documentTypes: ofUser,
        fCMTokens: ofUser,
        mobileSettings: ofUser,
        pantheonUser: ofUser,
        userArbitrarySettings: ofUser,
        userRoles: ofUser,
      },
    },
    ApplicationUserRole: { relations: { role: { name: 'name' } } },
    CompanySettings: {
      relations: {
        applicationPackets: { id: 'companySettingsId' },
        workOrderItemsAdditionalReportData: { id: 'companySettingsId' },
      },
    },
    DocumentType: {
      relations: {
        arbitraryFields: { id: 'documentTypeId' },
        fiscalizationQueueEntry: { id: 'documentTypeId' },
        labelDefinitionLocations: { id: 'documentTypeId' },
        linkFrom: { id: 'linkFromIds' },
        linkTo: { id: 'linkToIds' },
      },
    },
    DocumentTypeLink: { relations: { linkFrom: { linkFromIds: 'id' }, linkTo: { linkToIds: 'id' } } },
    DocumentTypePair: { relations: { from: { fromId: 'id' }, to: { toId: 'id' } } },
    LabelDefinitionLocation: {
      relations: { labelDefinition: { labelDefinitionId: 'id' }, labelComposition: { labelCompositionName: 'name' } },
    },
  },

  open: ['demoLogin', 'login', 'loginWithPermanentToken'],
  forPortal: ['user', 'refreshToken', 'registerFirebaseNotificationTokenForUser', 'deleteFirebaseNotificationTokenForUser'],

  resolvers: {
    BaseQuery: {
      healthCheck: () => 'OK',
      // A customer's employee has an account here, but no part in the company.
      user: (_, __, { user }) => (user.accountKind === 'Portal' ? { ...user, companySettingsId: null } : user),
      users: (_, { where, order }, { store, user }) => {
        demandRole(store, user, 'Admin');
        return store.rows('ApplicationUser', { where, order });
      },
      userInfoVersionHash: (_, __, { store, user }) => versionOf(store, user),
      loginAsAlternativeUser: (_, __, { store, user }) => tokenFor(store, user.alternativeUserId),
      loginAsAccountingUser: (_, { userId }, { store, user }) => {
        if (!user.accountingForUserIds?.includes(userId)) refuse('Nemate pravo raditi za tog korisnika.');
        return tokenFor(store, userId);
      },
      loginAsUser: (_, { userId }, { store, user }) => {
        demandRole(store, user, 'Admin');
        return tokenFor(store, userId);
      },
      softPOS7PayToken: (_, __, { store, user }) => ({
        idToken: signToken(store, { sub: user.id, aud: 'card-payments' }, 15 * 60),
        expiresAtUtc: new Date(Date.now() + 15 * 60_000).toISOString(),
      }),
    },

    BaseMutation: {
      login: (_, { loginModel: { userNameOrEmail, password } }, { store }) => {
        const name = userNameOrEmail.trim();
        const user = store.row('ApplicationUser', { or: [{ userName: name }, { email: name }] });
        if (!user || !isPassword(user, password)) return refuse('Pogrešno korisničko ime ili lozinka.');
        return tokenFor(store, user.id);
      },
      demoLogin: (_, __, { store }) => tokenFor(store, store.row('ApplicationUser', { userName: 'demo' })?.id),
      loginWithPermanentToken: (_, { permanentToken }, { store }) => {
        const user = store.row('ApplicationUser', { permanentToken: { eq: permanentToken } });
        return user ? tokenFor(store, user.id) : refuse('Kod za prijavu nije ispravan.');
      },
      refreshToken: (_, __, { store, user }) => {
        store.update('ApplicationUser', { id: user.id }, { lastTokenRefresh: new Date().toISOString() });
        return tokenFor(store, user.id);
      },
      setPassword: (_, { password }, { store, user }) => {
        if (!password.trim()) refuse('Lozinka ne može biti prazna.');
        return !!store.update('ApplicationUser', { id: user.id }, { passwordHash: hashOf(user.id, password) });
      },
      updateMobileSettings: (_, { mobileSettings }, { store, user }) => {
        const changes = { ...withoutValue, ...mobileSettings, modifiedBy: user.userName, modifiedOn: new Date().toISOString() };
        return (
          store.update('MobileSettings', { userId: user.id }, changes) ??
          store.insert('MobileSettings', { ...changes, userId: user.id, createdOn: changes.modifiedOn })
        );
      },
      registerFirebaseNotificationTokenForUser: (_, { oldFirebaseToken, newFirebaseToken }, { store, user }) => {
        // A device belongs to the user who signed in on it last.
        store.remove('FCMToken', { token: [oldFirebaseToken, newFirebaseToken] });
        return !!store.insert('FCMToken', { userId: user.id, token: newFirebaseToken });
      },
      deleteFirebaseNotificationTokenForUser: (_, { firebaseToken }, { store, user }) =>
        !!firebaseToken && store.remove('FCMToken', { userId: user.id, token: { eq: firebaseToken } }) > 0,
    },
  },

  routes: {
    'GET /forgot-password': {
      open: true,
      answer: () => htmlPage('Zaboravljena lozinka', '<p>Ovo je ogledna tvrtka. Lozinka svakog korisnika je <b>demo</b>.</p>'),
    },
    'POST /api/UserManagement/changedetails': {
      forPortal: true,
      async answer({ request, store, user }) {
        const { email } = (await request.json()) as { email?: string };
        if (!isEmail(email ?? '')) return new Response(null, { status: 400 });
        store.update('ApplicationUser', { id: user.id }, { email, emailConfirmed: false });
        return new Response(null, { status: 204 });
      },
    },
    'POST /api/AccountEmail/send-verification': {
      forPortal: true,
      answer({ store, user, url }) {
        const token = signToken(store, { confirms: user.email, of: user.id }, 60 * 60);
        console.log(`E-mail to ${user.email}: confirm your address at ${url.origin}/api/AccountEmail/confirm?token=${token}`);
        return new Response(null, { status: 204 });
      },
    },
    'GET /api/AccountEmail/confirm': {
      open: true,
      answer({ store, url }) {
        const claims = readToken(store, url.searchParams.get('token') ?? '');
        const user = { id: String(claims?.of), email: { eq: String(claims?.confirms) } };
        const isConfirmed = claims?.confirms && store.update('ApplicationUser', user, { emailConfirmed: true });
        return new Response(isConfirmed ? 'Adresa je potvrđena.' : 'Poveznica više ne vrijedi.', { status: isConfirmed ? 200 : 410 });
      },
    },
  },

  examples: {
    GetAccountingUserToken: (store) => ({ userId: store.row('ApplicationUser', { userName: 'adria' })?.id }),
    deleteToken: (store) => {
      const userId = store.row('ApplicationUser', { userName: 'demo' })?.id;
      return { FirebaseToken: store.insert('FCMToken', { userId, token: 'a-phone' }).token };
    },
    Login: () => ({ userNameOrEmail: 'skladiste', password: 'demo' }),
    loginWithPermanentToken: (store) => ({ permanentToken: store.row('ApplicationUser', { userName: 'skladiste' })?.permanentToken }),
  },

  seed: seedSession,
};

/** The app names all settings at once: one that it leaves out has no value from then on. */
const withoutValue = {
  bluetoothPrinterAddress: null,
  bluetoothPrinterName: null,
  bluetoothPrinterType: null,
  bluetoothPrinterPaperWidth: null,
  useTabletMode: null,
  useDocumentTypeCodesInTitles: null,
  bluetoothPrinterBoldMode: null,
  bluetoothPrinterPrintSpeed: null,
  useWiderColumns: null,
  a4PrinterURL: null,
  language: null,
  thermalPrinterPrintVerticalPDF417: null,
};

export const isEmail = (text: string) => /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text);

const roleClaim = 'http://schemas.microsoft.com/ws/2008/06/identity/claims/role';

/** A token with what the app reads from it: the user, their company, and whether they may see more than their tickets. */
export function tokenFor(store: Store, userId: string | null | undefined): string | undefined {
  const user = userId ? store.row('ApplicationUser', { id: userId }) : undefined;
  if (!user) return undefined;
  if (user.isDeleted) refuse('Ovaj korisnik nije aktivan!');
  store.update('ApplicationUser', { id: user.id }, { lastLogin: new Date().toISOString() });
  return signToken(store, {
    sub: user.id,
    nameid: user.id,
    unique_name: user.userName,
    email: user.email,
    CompanySettingsId: user.companySettingsId,
    [roleClaim]: store.rows('ApplicationUserRole', { where: { userId: user.id } }).map(({ name }) => name),
    ...(user.accountKind && { AccountKind: user.accountKind }),
  });
}

function demandRole(store: Store, user: ApplicationUser, role: string) {
  if (!store.row('ApplicationUserRole', { userId: user.id, name: role })) refuse('Nemate pravo na ovu radnju.');
}

/** Changes with whatever the app loads when it signs in. */
function versionOf(store: Store, user: ApplicationUser): string {
  const own = { where: { userId: user.id } };
  const rows = [
    { ...user, lastLogin: null, lastTokenRefresh: null },
    store.rows('DocumentType', own),
    store.rows('DocumentTypePair', own),
    store.rows('DocumentTypeLink', own),
    store.rows('MobileSettings', own),
    store.rows('ApplicationUserRole', own),
  ];
  return createHash('sha256').update(JSON.stringify(rows)).digest('hex');
}
