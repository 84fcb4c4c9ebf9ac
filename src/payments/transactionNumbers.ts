import { objectStore } from '../storage/small/objectStore.ts';

const numbers = objectStore('cardPayments');
const place = 'softpos7pay_sequence_number';

/** Each time another one: by its number a transaction is found again. The terminal takes nine digits. */
export async function takeTransactionNumber(): Promise<number> {
  const last: number | undefined = await numbers('readwrite', (store) => {
    const stored = store.get(place);
    stored.onsuccess = () => store.put(after(stored.result), place);
    return stored;
  });
  return after(last);
}

const after = (last = 0) => (last < 999_999_999 ? last + 1 : 1);
