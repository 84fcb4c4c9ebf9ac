interface Kept<T> {
  outlivesSignOut: boolean;
  /** Only for the types. */
  value?: T;
}

const ofDevice = <T>(): Kept<T> => ({ outlivesSignOut: true });
const ofUser = <T>(): Kept<T> => ({ outlivesSignOut: false });

/** Small settings, in the clear. Tokens and the signed-in user belong into secrets.ts. */
const declared = {
  /** The mark of the sign-in that counts now, in every tab. Without it nobody is signed in, whatever else is still there. */
  signIn: ofDevice<string>(),
  environment: ofDevice<number>(),
  server: ofDevice<string>(),
  device_users: ofDevice<string[]>(),
  newsVersion: ofDevice<string>(),
  fcmToken: ofDevice<string>(),
  /** The user who gets this device's messages, as the server confirmed last. */
  fcmUser: ofDevice<string>(),
  'user-info-version-hash': ofUser<string>(),
  /** The day on which the user has read that the device's clock is wrong. */
  clockToldOn: ofDevice<string>(),
  /** When the companies' fiscal certificates end, as the server said. */
  fiscal_cert_not_after_utc: ofDevice<Record<string, string>>(),
  /** Settings that the user changed here and the server doesn't have yet. */
  unsentSettings: ofUser<Record<string, unknown>>(),
  /** The user's theme and language. index.html goes by them, before the program is there. */
  look: ofUser<{ darkTheme: boolean; language?: string }>(),
  /** Messages of the company to the user, the newest first. */
  vamo_phone_user_task_show_message_history_v1: ofUser<KeptMessage[]>(),
  /** When this device first looked for tasks. */
  last_checked_user_tasks: ofDevice<string>(),
  /** The purpose of an outside page that has still to send its ticket. */
  awaitedTicket: ofUser<AwaitedTicket>(),
  /**
   * The places of customers whose address was changed here, by their codes, each with the address to which it belongs on a second line. The server
   * still has the old place.
   */
  outdatedPlaces: ofDevice<Record<string, string | undefined>>(),
  /** A sign-in that waits for the code in the user's mail. */
  emailSignIn: ofUser<EmailSignIn>(),
};

export type Preferences = { [K in keyof typeof declared]: NonNullable<(typeof declared)[K]['value']> };

export interface KeptMessage {
  taskId: number;
  message: string;
  receivedAt: string;
}

interface EmailSignIn {
  email: string;
  challengeId: string;
  /** In milliseconds since 1970. */
  since: number;
}

interface AwaitedTicket {
  purpose: 'signIn' | 'linking';
  /** In milliseconds since 1970. */
  since: number;
  /** The identities that the user had linked before. */
  linked?: number[];
}

const prefix = 'preferences/';

export const preferences = {
  get<K extends keyof Preferences>(key: K): Preferences[K] | undefined {
    const text = localStorage.getItem(prefix + key);
    if (text === null) return;
    try {
      return JSON.parse(text);
    } catch {
      localStorage.removeItem(prefix + key);
    }
  },

  set<K extends keyof Preferences>(key: K, value: Preferences[K] | undefined) {
    if (value === undefined) localStorage.removeItem(prefix + key);
    else localStorage.setItem(prefix + key, JSON.stringify(value));
  },

  /** Forgets everything that doesn't outlive signing out. */
  forgetUser() {
    for (const key of Object.keys(localStorage)) {
      const name = key.slice(prefix.length) as keyof Preferences;
      if (key.startsWith(prefix) && !declared[name]?.outlivesSignOut) localStorage.removeItem(key);
    }
  },

  /** Calls back whenever another tab has changed it. */
  follow(key: keyof Preferences, changed: () => void) {
    addEventListener('storage', (event) => {
      if (event.key === null || event.key === prefix + key) changed();
    });
  },
};
