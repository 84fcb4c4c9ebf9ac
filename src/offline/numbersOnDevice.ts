import { currentSession } from '../session/session.ts';
import { ownServer } from '../storage/localData.ts';
import { ifAnswered, objectStore } from '../storage/small/objectStore.ts';

// The numbers that bills have got on this device, for each company. They lie here because no user can read another one's data, and the next one has
// to go on after them.

/** One value for each series of numbers, such as "3100-26". */
type BySeries<T> = Record<string, T>;

export interface NumbersHere {
  /** The server's last keys, by its latest answers to any user. */
  lastKeys: BySeries<string>;
  /** The highest numbers on bills that still wait for the server, by user. */
  taken: Record<string, BySeries<number>>;
}

const run = objectStore('documentNumbers');

const none: NumbersHere = { lastKeys: {}, taken: {} };

/** Two companies may have the same number, each on a server of its own. */
function companyHere(): string | undefined {
  const { server, user } = currentSession() ?? {};
  const id = user?.companySettings?.id;
  return server && id !== undefined ? `${ownServer(server.basePath)}|${id}` : undefined;
}

/** The numbers of the signed-in user's company. */
export async function numbersHere(): Promise<NumbersHere> {
  const company = companyHere();
  const known = company && (await ifAnswered(run<NumbersHere | undefined>('readonly', (store) => store.get(company))));
  return known || none;
}

/** Changes the numbers of the signed-in user's company. Once this is done, they are there also after a crash. */
export async function changeNumbersHere(change: (known: NumbersHere) => NumbersHere): Promise<void> {
  const company = companyHere();
  if (!company) return;
  const changed = run('readwrite', (store) => {
    const stored: IDBRequest<NumbersHere | undefined> = store.get(company);
    stored.onsuccess = () => store.put(change(stored.result ?? none), company);
    return stored;
  });
  await ifAnswered(changed);
}
