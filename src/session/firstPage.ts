import { startWith } from '../ui/navigation.tsx';
import { currentSession, currentUser } from './session.ts';
import { offerUnsaved } from './unsavedWork.ts';
import { seesOnlyAnalysis } from './user.ts';

/** Opens the page on which this user starts. False when it could not be loaded. */
export async function showFirstPage(how: { afterSignIn?: boolean } = {}): Promise<boolean> {
  const isThere = await startWithFirst(how);
  if (isThere) void offerUnsaved();
  return isThere;
}

function startWithFirst({ afterSignIn = false }): Promise<boolean> {
  const session = currentSession();
  if (!session) return startWith('login');
  if (session.isTicketOnly) return startWith('tickets', { ticketOnlyShell: true });
  if (seesOnlyAnalysis(currentUser())) return startWith('analysisHome', { afterSignIn });
  return startWith('home', { afterSignIn });
}
