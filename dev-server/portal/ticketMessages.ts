import type { PortalMessageDto, PortalUpload } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { writeXml } from '../core/xml.ts';

/** Adds a message to a ticket, which then waits for the other side. */
export function addMessage(store: Store, ticketId: number, message: Partial<PortalMessageDto>, files: PortalUpload[] = []) {
  const added = store.insert('PortalMessageDto', { ...message, ticketId });
  store.insertAll(
    'PortalAttachmentDto',
    files.map(({ id: uploadId, name, contentType }) => ({ ticketId, messageId: added.id, uploadId, name, contentType })),
  );
  const names = files.map(({ name }) => name).join(', ');
  const { direction, sentOn, plainText } = added;
  const isAnswer = direction === 'OUTBOUND';
  store.update(
    'PortalTicketSummaryDto',
    { id: ticketId },
    {
      status: isAnswer ? 'WAITING_FOR_CUSTOMER' : 'IN_PROGRESS',
      lastActivityOn: sentOn,
      preview: (plainText || names).replace(/\s+/g, ' ').slice(0, 160),
      ...(isAnswer && { answeredOn: sentOn }),
    },
  );
  return added;
}

/** Paragraphs and lines as they were typed. */
export const htmlOf = (text: string): string => text && `<p>${writeXml(text).replace(/\n\n+/g, '</p><p>').replace(/\n/g, '<br>')}</p>`;
