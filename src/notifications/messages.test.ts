/*
 * Checks what subjectOf makes of a message's data for a user whose one document type is 7, and
 * that openMessage shows no dialog without a session.
 */
import { expect, test, vi } from 'vitest';
import type { User } from '../session/user.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { openMessage, subjectOf } from './messages.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn() }));

const invoices = { id: 7 };
const user = { documentTypes: [invoices] } as unknown as User;

// Type 8 isn't among the user's types, "twelve" fails the digits-only test, and ticket "0" becomes
// the number 0, which counts as no id. A kind that isn't known gives nothing even with a valid
// ticket id.
test.each([
  [
    { type: 'DMSDocument', docTypeId: '7', anQId: '12' },
    { page: 'officeDocument', anQid: 12, type: invoices },
  ],
  [{ type: 'DMSDocument', docTypeId: '8', anQId: '12' }, undefined],
  [{ type: 'DMSDocument', docTypeId: '7', anQId: 'twelve' }, undefined],
  [{ type: 'DMSDocument', anQId: '12' }, undefined],
  [
    { type: 'SupportTicketMessage', ticketId: '42' },
    { page: 'ticket', id: 42 },
  ],
  [{ type: 'SupportTicketMessage', ticketId: '0' }, undefined],
  [{ type: 'VamoPhoneUserTask' }, { page: 'tasks' }],
  [{ type: 'SomethingNewer', ticketId: '42' }, undefined],
])('the message %j is about %j', (data, subject) => expect(subjectOf(data, user)).toEqual(subject));

test('after the user has signed out, a tapped message opens nothing', async () => {
  await openMessage({ type: 'SupportTicketMessage', ticketId: '42' });
  expect(showInfo).not.toHaveBeenCalled();
});
