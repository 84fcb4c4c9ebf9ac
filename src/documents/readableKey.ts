import { currentUser } from '../session/session.ts';
import { asReadableKey } from '../text/documentKey.ts';

/** A document's key as the signed-in user reads it: 24-300-000123. */
export const readableKey = (acKey: string | null | undefined) => asReadableKey(acKey, currentUser()?.companySettings);
