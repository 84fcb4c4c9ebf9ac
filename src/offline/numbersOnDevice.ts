import { currentSession } from '../session/session.ts';
import { ownServer } from '../storage/localData.ts';
import { ifAnswered, objectStore } from '../storage/small/objectStore.ts';

// The numbers that bills have got on this device, whoever sold there. Nobody can read the data of another user, so what the next one has to know
// of them lies here, for each company.

/** Of one type and year, as in "3100-26". */
type BySeries<T> = Record<string, T>;

export interface NumbersHere {
  /** The server's last keys, as the last one who asked has heard them. */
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

/** Of the signed-in user's company. A browser that keeps nothing there holds up no sale. */
export async function numbersHere(): Promise<NumbersHere> {
  const company = companyHere();
  const known = company && (await ifAnswered(run<NumbersHere | undefined>('readonly', (store) => store.get(company))));
  return known || none;
}

/** Once this is done, it is there also after a crash. */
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
