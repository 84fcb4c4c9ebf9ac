import { sql } from 'kysely';
import type { Db } from '../storage/queries.ts';
import { secondsNow } from '../storage/seconds.ts';
import { readJson } from '../text/json.ts';

interface StoredPallet {
  shortCode?: string;
}

interface PackedSerial {
  relatedPallet?: StoredPallet | null;
}

/** A draft as it is stored, as far as its pallets go: its own, and those on which single serial numbers were packed. */
interface StoredDraft {
  uid?: string | null;
  /** Finished, and waiting for the server. */
  isUnsavedButFinalized?: boolean | null;
  pallet?: StoredPallet | null;
  items?: [number: unknown, article: unknown, entered: unknown, { serials?: Record<string, PackedSerial> } | null][];
}

/** The drafts on this device that use a pallet code, also those in the bin. It may stand in one document only, whose uid is `except`. */
export async function draftsWithPallet(db: Db, code: string, { except }: { except: string }) {
  const mentioning = await db
    .selectFrom('keyValueStorage')
    .select(['id', sql<string>`cast(value as text)`.as('text')])
    .where(sql<boolean>`instr(cast(value as text), ${JSON.stringify(code)})`)
    .execute();
  return mentioning.flatMap(({ id, text }) => {
    const draft = asDraft(text);
    if (!draft?.uid || draft.uid === except) return [];
    const pallets = [draft.pallet, ...serialsOf(draft).map(({ relatedPallet }) => relatedPallet)];
    return pallets.some((pallet) => pallet?.shortCode === code) ? [{ id, draft }] : [];
  });
}

/**
 * Takes a pallet code away from the drafts on this device, or from none when something fails. What is finished keeps it: so it left the
 * house.
 */
export const clearPalletFromDrafts = (db: Db, code: string, { except }: { except: string }): Promise<void> =>
  db.transaction().execute(async (transaction) => {
    for (const { id, draft } of await draftsWithPallet(transaction, code, { except })) {
      if (draft.isUnsavedButFinalized) continue;
      removePallet(draft, code);
      const value = new TextEncoder().encode(JSON.stringify(draft));
      await transaction.updateTable('keyValueStorage').set({ value, updatedAt: secondsNow() }).where('id', '=', id).execute();
    }
  });

/** Forgets the pallet that was started last. */
export const clearLastPallet = (db: Db) => db.deleteFrom('keyValueStorage').where('context', '=', 'last_pallet').execute();

/** Not everything that the device keeps is a draft. */
const asDraft = (text: string): StoredDraft | undefined => readJson(text);

const serialsOf = ({ items }: StoredDraft) => items?.flatMap((line) => Object.values(line[3]?.serials ?? {})) ?? [];

function removePallet(draft: StoredDraft, code: string) {
  const isIt = (pallet?: StoredPallet | null) => pallet?.shortCode?.trim() === code.trim();
  if (isIt(draft.pallet)) delete draft.pallet;
  for (const serial of serialsOf(draft)) if (isIt(serial.relatedPallet)) delete serial.relatedPallet;
}
