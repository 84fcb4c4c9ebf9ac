import { objectStore } from './objectStore.ts';

/**
 * Tokens and the signed-in user, encrypted: all that belongs to one sign-in, under its mark. In a browser the key lies beside them and can't be
 * exported; in the shell the platform's own encrypted store takes this place.
 */
interface SecretStore {
  /** The secrets under this mark; nothing when another sign-in has taken its place. */
  read(mark: string): Promise<Secrets | undefined>;
  /** Forgets everything and keeps this instead, in one step. */
  replaceAll(mark: string, secrets: Secrets): Promise<void>;
  /** Changes some of them, unless another sign-in has taken the place of this one. */
  change(mark: string, changes: Secrets): Promise<void>;
  forget(): Promise<void>;
}

export type Secrets = Partial<Record<SecretKey, string>>;

type SecretKey =
  | 'token_v2'
  | 'plain_user_v1'
  | 'server'
  | 'accounting_session_stack_v1'
  | 'accounting_tokens_v1'
  | 'acts_as_tester'
  | 'main_user_token'
  | 'main_user_info'
  | 'main_user_server'
  | 'alternative_user_token'
  | 'alternative_user_info'
  | 'alternative_user_server';

interface SignIn {
  mark: string;
  key: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  sealed: ArrayBuffer;
}

const place = 'signIn';
const run = objectStore('secrets');

async function seal(mark: string, secrets: Secrets): Promise<SignIn> {
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const text = new TextEncoder().encode(JSON.stringify(secrets));
  return { mark, key, iv, sealed: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, text) };
}

export const secrets: SecretStore = {
  async read(mark) {
    const signIn: SignIn | undefined = await run('readonly', (store) => store.get(place));
    if (signIn?.mark !== mark) return;
    const text = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: signIn.iv }, signIn.key, signIn.sealed);
    return JSON.parse(new TextDecoder().decode(text));
  },

  async replaceAll(mark, values) {
    const signIn = await seal(mark, values);
    await run('readwrite', (store) => {
      store.clear();
      return store.put(signIn, place);
    });
  },

  async change(mark, changes) {
    const before = await secrets.read(mark);
    if (!before) return;
    const signIn = await seal(mark, { ...before, ...changes });
    await run('readwrite', (store) => {
      const kept: IDBRequest<SignIn | undefined> = store.get(place);
      // Another tab may have signed somebody in meanwhile.
      kept.onsuccess = () => kept.result?.mark === mark && store.put(signIn, place);
      return kept;
    });
  },

  forget: () => run('readwrite', (store) => store.clear()),
};
