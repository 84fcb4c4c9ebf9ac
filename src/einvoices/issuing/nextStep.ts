import type { EInvoiceDispatchFragment } from '../einvoices.generated.ts';
import type { InvoiceRow } from './queue.ts';

/** The state of an invoice, on this device and on the server. */
export interface Standing {
  row: Pick<InvoiceRow, 'createAttempted' | 'sha256' | 'signedWorkflowConfirmed' | 'acknowledged'>;
  /** The server's record of it: null when it has none, nothing when it wasn't asked yet. */
  dispatch: EInvoiceDispatchFragment | null | undefined;
  hasDraft: boolean;
  wantsSignature: boolean;
  /** The user has just asked for it: nobody else may send it. */
  isConcluded: boolean;
  /** The user waits, and it was sent so shortly before that the server may be about to answer. */
  isWorthWaiting: boolean;
  /** The server may still be busy with it, or not know its record yet: it isn't sent a second time. */
  isHeldBack: boolean;
  /** The server has refused it in this run. */
  isRefused: boolean;
  /** Steps that were done in this run, and aren't done twice. */
  tried: ReadonlySet<IssuingStep>;
}

export type IssuingStep =
  | 'send'
  | 'lookUp'
  | 'lookAgain'
  | 'makePdf'
  | 'removeDraft'
  | 'sendSignedCopy'
  | 'upload'
  | 'free'
  | 'finish'
  /** Only the user can go on: by concluding it again, or by having it signed. */
  | 'concludeAgain'
  | 'sign'
  /** The server may still get it: it can only be sent again once that is out of the question. */
  | 'awaitArrival'
  /** The server hasn't booked it yet. */
  | 'awaitCommit'
  /** It has all that it needs. */
  | 'awaitEnd';

/** The next step on the way to one document, one PDF and one signed copy, whatever has failed before. */
export function nextStep(standing: Standing): IssuingStep {
  const { row, dispatch, hasDraft, wantsSignature, isConcluded, isWorthWaiting, tried } = standing;
  const maySend = isConcluded && hasDraft && !tried.has('send');
  if (!row.createAttempted && !hasDraft) return 'finish';
  if (!row.createAttempted) return maySend ? 'send' : 'concludeAgain';
  if (dispatch === undefined) return 'lookUp';
  if (!dispatch && standing.isRefused) return 'free';
  if (!dispatch && maySend) return isWorthWaiting ? 'lookAgain' : standing.isHeldBack ? 'awaitArrival' : 'send';
  if (!dispatch) return 'concludeAgain';
  if (dispatch.state === 'NOT_ISSUED') return hasDraft ? 'free' : 'finish';
  const isBooked = dispatch.acKey && dispatch.state !== 'AWAITING_COMMIT' && dispatch.stage !== 'COMMIT';
  if (!isBooked) return isWorthWaiting ? 'lookAgain' : 'awaitCommit';

  // The PDF may have come from a device that is no longer in use.
  const hasPdf = !!row.sha256 || !!dispatch.artifactId;
  if (!hasPdf) return wantsSignature ? 'sign' : 'makePdf';
  if (hasDraft) return 'removeDraft';
  const lacksCopy = wantsSignature && !!row.sha256 && !row.signedWorkflowConfirmed;
  if (lacksCopy && !tried.has('sendSignedCopy')) return 'sendSignedCopy';
  if (row.sha256 && !row.acknowledged) return 'upload';
  return dispatch.state === 'COMPLETED' && !lacksCopy ? 'finish' : 'awaitEnd';
}
