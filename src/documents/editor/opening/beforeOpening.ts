import { certificateProblem } from '../../../fiscal/certificate.ts';
import { clockProblem } from '../../../fiscal/clockProblem.ts';
import { defersCertificate, missingForFiscalBills } from '../../../fiscal/missingForBills.ts';
import { nextNumber, numberProblem } from '../../../offline/documentNumbers.ts';
import { sendWaiting } from '../../../offline/queue.ts';
import { prepareCardPayments } from '../../../payments/token.ts';
import { reportError } from '../../../reports/reports.ts';
import { customersPatience } from '../../../server/silence.ts';
import { currentUser } from '../../../session/session.ts';
import type { DocumentType } from '../../../session/user.ts';
import { byKey } from '../../../text/texts.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import { stayingHere } from '../../../ui/navigation.tsx';
import { withOverlay } from '../../../ui/overlay.ts';

/** A new document can be begun. `documentCounter` is the number that it will have, as far as one knows it now. */
export interface Readiness {
  documentCounter?: number;
}

/** Finds the number of a new document, and checks that it can be issued. Nothing when it can't be, and the user knows why. */
export async function readyFor(type: DocumentType): Promise<Readiness | undefined> {
  const isHere = stayingHere();
  void prepareCardPayments();
  if (!type.mustFiscalize) return {};
  // All at once: the next customer stands at the counter. What waits has its numbers already.
  const sent = sendWaiting({ patience: customersPatience }).catch(reportError);
  const number = nextNumber(type).finally(() => sent);
  const problem =
    (await withOverlay(() => fiscalProblem(type))) ?? numberProblem(await withOverlay(() => number)) ?? (await clockProblem());
  if (!problem) return { documentCounter: await number };
  if (isHere()) await showError(problem);
}

async function fiscalProblem(type: DocumentType): Promise<string | undefined> {
  const user = currentUser();
  const missing = missingForFiscalBills(type, user);
  if (missing) return byKey(missing);
  return defersCertificate(type, user?.companySettings) ? undefined : certificateProblem(user);
}
