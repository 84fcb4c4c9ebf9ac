import { rememberKey } from '../../offline/documentNumbers.ts';
import { reportError } from '../../reports/reports.ts';
import { failureText, isSilence } from '../../server/failure.ts';
import { inTime } from '../../server/inTime.ts';
import type { DocumentType } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { withOverlay } from '../../ui/overlay.ts';
import type { ConcludedKind, SavedDocument } from './concludedKinds.ts';

/** In milliseconds: so long the user waits for what the server says of a document that it has saved. */
const patience = 15_000;

/** A document that was just saved, as the server has it. */
export async function fetchSaved(type: DocumentType, kind: ConcludedKind, acKey: string): Promise<SavedDocument> {
  await rememberKey(localData().db, type, acKey).catch(reportError);
  const unread = { acKey, docType: type.type };
  try {
    return (await withOverlay(() => inTime(kind.fetch(acKey), patience))) ?? unread;
  } catch (error) {
    reportError(error);
    return { ...unread, failure: isSilence(error) ? undefined : failureText(error) };
  }
}
