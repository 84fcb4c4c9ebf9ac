import type { OperationName } from '../../server/operation.ts';
import { shortPatience } from '../../server/silence.ts';
import { type CapturedSession, captureSession, type Origin } from '../../session/captured.ts';
import { SaveEInvoicePdfArtifactMutation } from '../einvoices.generated.ts';

export type Ask = CapturedSession['send'];

const capture = (origin: Origin): CapturedSession | undefined => {
  const session = captureSession();
  const names = ['originalUserId', 'companySettingsId', 'environmentKey'] as const;
  return session && names.every((name) => session.identity[name] === origin[name]) ? session : undefined;
};

/** Whether the same person still works for the same company on the same server. The token may be another one. */
export const isStill = (origin: Origin): boolean => !!capture(origin);

/**
 * Asks the server in the name of the user who has begun the work, or not at all. An answer doesn't count when the token was renewed meanwhile; then
 * the question is asked again, if it can do no harm. What nobody awaits doesn't hold up the next invoice while the server is silent.
 */
export function askAs(origin: Origin, { isAwaited = true } = {}): Ask {
  const ask: Ask = async (operation, variables, how) => {
    const patience = isAwaited || operation.kind === 'mutation' ? undefined : shortPatience;
    const session = capture(origin);
    if (!session) throw new Error('EINVOICE_ORIGIN_CHANGED');
    return session.send(operation, variables, { patience, ...how }).catch((error: Error) => {
      const isHeardInVain = error.message === 'EINVOICE_ORIGIN_CHANGED' && isStill(origin);
      if (isHeardInVain && isHarmless(operation)) return ask(operation, variables, how);
      throw error;
    });
  };
  return ask;
}

/** The first PDF of an invoice is the one that counts. */
const isHarmless = ({ kind, name }: OperationName) => kind === 'query' || name === SaveEInvoicePdfArtifactMutation.name;
