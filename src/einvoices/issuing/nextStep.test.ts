import { expect, test } from 'vitest';
import type { EInvoiceDispatchFragment } from '../einvoices.generated.ts';
import { type IssuingStep, nextStep, type Standing } from './nextStep.ts';

const dispatch = (state: EInvoiceDispatchFragment['state'], stage: EInvoiceDispatchFragment['stage'], more = {}) =>
  ({ acKey: '2630000000001', artifactId: null, state, stage, ...more }) as EInvoiceDispatchFragment;
const awaitingCommit = dispatch('AWAITING_COMMIT', 'COMMIT', { acKey: null });
const committed = dispatch('AWAITING_PDF', 'PDF');
const processing = dispatch('PROCESSING', 'XML', { artifactId: 'a' });
const completed = dispatch('COMPLETED', 'FISCALIZATION', { artifactId: 'a' });
const notIssued = dispatch('NOT_ISSUED', 'COMMIT', { acKey: null });

const unsent: Standing['row'] = { createAttempted: 0, sha256: null, signedWorkflowConfirmed: 0, acknowledged: 0 };
const sent = { ...unsent, createAttempted: 1 } as const;
const kept = { ...sent, sha256: 'f0' } as const;
const uploaded = { ...kept, acknowledged: 1 } as const;
const arrived = { ...uploaded, signedWorkflowConfirmed: 1 } as const;

const isConcluded = true;
const hasDraft = true;
const wantsSignature = true;
const tried = (...steps: IssuingStep[]) => ({ tried: new Set(steps) });

test.each<[string, Standing['row'], Standing['dispatch'], Partial<Standing>, IssuingStep]>([
  ['nothing was sent, and nobody concludes it', unsent, undefined, { hasDraft }, 'concludeAgain'],
  ['nothing was sent, and its draft is gone', unsent, undefined, {}, 'finish'],
  ['it is concluded', unsent, undefined, { hasDraft, isConcluded }, 'send'],
  ['it was sent', sent, undefined, { hasDraft, isConcluded, ...tried('send') }, 'lookUp'],
  ['it never arrived, and nobody concludes it', sent, null, { hasDraft }, 'concludeAgain'],
  ['it never arrived, and is concluded again', sent, null, { hasDraft, isConcluded }, 'send'],
  ['it was sent a moment ago, perhaps by an app that was killed', sent, null, { hasDraft, isConcluded, isWorthWaiting: true }, 'lookAgain'],
  ['it was sent a minute ago', sent, null, { hasDraft, isConcluded, isHeldBack: true }, 'awaitArrival'],
  ['it got lost on its way', sent, null, { hasDraft, isConcluded, ...tried('send') }, 'concludeAgain'],
  ['the server refused it', sent, null, { hasDraft, isConcluded, isRefused: true, ...tried('send') }, 'free'],
  ['the server refused it and issues it all the same', sent, committed, { hasDraft, isConcluded, isRefused: true }, 'makePdf'],
  ['it is not issued', sent, notIssued, { hasDraft }, 'free'],
  ['it is not issued after all', uploaded, notIssued, {}, 'finish'],
  ['it is not booked yet', sent, awaitingCommit, { hasDraft, isConcluded }, 'awaitCommit'],
  ['it will be booked in a moment', sent, awaitingCommit, { hasDraft, isConcluded, isWorthWaiting: true }, 'lookAgain'],
  ['it is booked', sent, committed, { hasDraft }, 'makePdf'],
  ['it is booked and has to be signed', sent, committed, { hasDraft, wantsSignature }, 'sign'],
  ['its PDF is kept', kept, committed, { hasDraft, wantsSignature }, 'removeDraft'],
  ['another device has sent its PDF', sent, processing, { hasDraft, wantsSignature }, 'removeDraft'],
  ['another device goes on with it', sent, processing, { wantsSignature }, 'awaitEnd'],
  ['the server lacks the PDF', kept, committed, {}, 'upload'],
  ['the server lacks the signed copy', kept, committed, { wantsSignature }, 'sendSignedCopy'],
  ['the signed copy does not arrive', kept, committed, { wantsSignature, ...tried('sendSignedCopy') }, 'upload'],
  ['only the signed copy is missing', uploaded, completed, { wantsSignature, ...tried('sendSignedCopy') }, 'awaitEnd'],
  ['it is on its way to the buyer', uploaded, processing, {}, 'awaitEnd'],
  ['the buyer has it', uploaded, completed, {}, 'finish'],
  ['the buyer has it, signed', arrived, completed, { wantsSignature }, 'finish'],
])('%s', (_, row, known, more, step) => {
  const usual = {
    hasDraft: false,
    wantsSignature: false,
    isConcluded: false,
    isWorthWaiting: false,
    isRefused: false,
    isHeldBack: false,
    ...tried(),
  };
  expect(nextStep({ ...usual, ...more, row, dispatch: known })).toBe(step);
});
