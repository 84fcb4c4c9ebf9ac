import { keepSignature } from '../../documents/concluding/signing.ts';
import type { A4Paper } from '../../pdf/a4.ts';
import { forgetSignature, getSignature, getSignedPaper, storeSignature } from '../../storage/drafts/signatures.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';

/** All that stands on a paper; the papers here are without a signature. */
const wordingOf = ({ content }: A4Paper) => JSON.stringify(content);

export const areSamePapers = (one: A4Paper, other: A4Paper) => wordingOf(one) === wordingOf(other);

/**
 * The signature that the customer has given already. One that was given in advance holds for whatever the paper says. One from a try that failed
 * holds only for what the customer has read: when that has changed, they sign anew, and the user reads why.
 */
export async function earlierSignature(place: string, paper: A4Paper): Promise<Uint8Array | undefined> {
  const { db } = localData();
  const signed = await getSignedPaper(db, place);
  if (!signed || signed === wordingOf(paper)) return getSignature(db, place);
  await tellChangedPaper(place);
}

/** Tells that the customer has seen something else than what stands on the paper by now. What they have signed on the other one is forgotten. */
export async function tellChangedPaper(place: string): Promise<void> {
  const { db } = localData();
  if (await getSignedPaper(db, place)) await forgetSignature(db, place);
  await showInfo(byKey('shown_paper_has_changed'));
}

/** Keeps what the customer has signed before anything is sent: after a failed try they may have gone. */
export const keepForNextTry = (place: string, signature: Uint8Array, paper: A4Paper) =>
  keepSignature(() => storeSignature(localData().db, place, signature, wordingOf(paper)));
