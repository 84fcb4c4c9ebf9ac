import { showNotification } from '../device/messages/notifications.ts';
import type { PushData, PushMessage } from '../device/messages/push.ts';
import { refreshTickets } from '../portal/answers.ts';
import { alternativeAccount, switchToAlternativeUser } from '../session/acting/acting.ts';
import { currentSession, currentUser } from '../session/session.ts';
import { jwtUserId } from '../session/token.ts';
import { type DocumentType, documentTypes, type User } from '../session/user.ts';
import { concat } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showInfo, showSnackBar } from '../ui/dialogs/messages.tsx';
import { open } from '../ui/navigation.tsx';

/** The thing that a message is about. */
type Subject = { page: 'officeDocument'; anQid: number; type: DocumentType } | { page: 'ticket'; id: number } | { page: 'tasks' };

/** Reads what a message is about; nothing if this user can't open it, or if this version of the app doesn't know the kind. */
export function subjectOf({ type: kind, docTypeId, anQId, ticketId }: PushData, user: User | undefined): Subject | undefined {
  if (kind === 'VamoPhoneUserTask') return { page: 'tasks' };
  if (kind === 'SupportTicketMessage') {
    const id = idIn(ticketId);
    return id ? { page: 'ticket', id } : undefined;
  }
  if (kind !== 'DMSDocument') return;
  const type = documentTypes(user).find(({ id }) => id === idIn(docTypeId));
  const anQid = idIn(anQId);
  return type && anQid ? { page: 'officeDocument', anQid, type } : undefined;
}

const idIn = (text: string | undefined) => (/^\d+$/.test(text ?? '') ? Number(text) : undefined);

/**
 * Shows a message while the user is looking at the app: then the system doesn't do it by itself. Some are only for the app and have no
 * words.
 */
export function showMessage({ data, ...notice }: PushMessage) {
  if (data.type === 'SupportTicketMessage') void refreshTickets();
  const text = concat([notice.title, notice.body], '\n');
  const tapped = () => openMessage(data);
  if (!text || showNotification(notice, tapped)) return;
  showSnackBar(text, { duration: 10_000, action: { label: byKey('show'), run: tapped } });
}

/** Does the tasks that a message announces. The start hands it over: it is work of a domain above. */
let doTasks = async () => {};

export function provideTasks(work: () => Promise<void>) {
  doTasks = work;
}

/** Opens what a message is about, after the user has tapped it. */
export async function openMessage(data: PushData) {
  if (!(await isForSignedInUser(data.userId))) return;
  const subject = subjectOf(data, currentUser());
  if (subject?.page === 'ticket') await open('ticket', { id: subject.id });
  // An account that has nothing but tickets gets nowhere else.
  else if (currentSession()?.isTicketOnly) return;
  else if (subject?.page === 'tasks') await doTasks();
  else if (subject) await open('archiveDocument', { type: subject.type, document: subject.anQid });
}

/** Whether a message is for the signed-in user. If it is for their other account, they may switch to it now. */
async function isForSignedInUser(userId: string | undefined): Promise<boolean> {
  // Messages can still come after the user has signed out.
  if (!currentSession()) return false;
  const isTheirs = () => !userId || jwtUserId(currentSession()?.token) === userId;
  if (isTheirs()) return true;
  if (alternativeAccount() !== userId) {
    await showInfo(byKey('notification_for_somebody_else'));
    return false;
  }
  // The user has been told of a failure.
  if (await confirm(byKey('notification_for_other_account_confirm'))) await switchToAlternativeUser().catch(() => undefined);
  return isTheirs();
}
