import { sql } from 'kysely';
import { isMadeOf, type MadeHere, madeByOthers } from '../../offline/numbersOnDevice.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import type { LinkedMoveFragment } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { formatDateTime } from '../../text/format.ts';
import { readJson } from '../../text/json.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { concat } from '../../text/strings.ts';
import type { DraftBase } from '../drafts/draft.ts';
import { DocumentsLinkedToTHeMoveQuery } from './linkedDocuments.generated.ts';

/** A goods move that was made of another one. */
export interface MadeDocument extends LinkedMoveFragment {
  /** Whether its goods go the other way. */
  takesBack: boolean;
}

/** The goods moves that were made of this one, as the server knows them. Nothing when it doesn't know the document. `patience` in milliseconds. */
export async function documentsMadeOf(acKey: string, { patience }: { patience: number }): Promise<MadeDocument[] | undefined> {
  const { singleTHeMove: source } = await handledQuery(DocumentsLinkedToTHeMoveQuery, { acKey }, { ...toldByCaller, patience });
  if (!source) return;
  const linked = withoutNulls(source.tHeMoveItem).flatMap((line) =>
    withoutNulls([...(line.tHeLinkMoveItemMoveItemAs ?? []), ...(line.tHeLinkMoveItemMoveItemANavigations ?? [])]).flatMap(
      ({ aNavigation: other }) => (other?.acKeyNavigation ? { ...other.acKeyNavigation, takesBack: line.anQty * other.anQty < 0 } : []),
    ),
  );
  // An older document is one of which this one was made itself.
  const isLater = ({ adTimeIns: time }: MadeDocument) => !time || !source.adTimeIns || time >= source.adTimeIns;
  const made = linked.filter((move) => move.acKey !== acKey && isLater(move));
  return [...groupBy(made, (move) => move.acKey).values()].map(([first, ...others]) => others.find(({ takesBack }) => takesBack) ?? first);
}

/**
 * The drafts of this device that were made of a document and can't be deleted, but for the one with this `uid`. Those of other users count as soon as
 * they wait for the server.
 */
export async function keptDraftsMadeOf(acKey: string, uid: string | undefined): Promise<MadeHere[]> {
  const { db, userId } = localData();
  const entries = await selectEntries(db, { context: 'generic_documents' })
    .where('isDeletable', '=', 0)
    .where(sql<boolean>`instr(value, ${acKey}) > 0`)
    .execute();
  const drafts: DraftBase[] = entries.flatMap(({ key, text }) => (key === uid ? [] : (readJson(text) ?? [])));
  return [...drafts.filter((draft) => isMadeOf(draft, acKey)), ...(await madeByOthers(acKey, userId))];
}

/** Which document it is, and who made it when. */
export const described = ({ acKey, adTimeIns, anClerkNavigation: clerk }: LinkedMoveFragment) =>
  concat([asAcKey(acKey, currentUser()?.companySettings), formatDateTime(adTimeIns), concat([clerk?.acName, clerk?.acSurname])], ' · ');
