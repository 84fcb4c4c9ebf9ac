import { type Domain, refuse } from '../core/domain.ts';
import type { ApplicationUser, PortalTicketStatusFilter, PortalTicketSummaryDto } from '../core/rows.generated.ts';
import type { Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { fileAnswer } from '../files/fileAnswer.ts';
import { contactsOf } from './portal.ts';
import { receiveUpload, takeUploads } from './portalFiles.ts';
import { addMessage, htmlOf } from './ticketMessages.ts';
import { seedTickets, supporter } from './ticketSeeds.ts';

/** The tickets in which customers write to support, and support answers. */
export const tickets: Domain = {
  tables: {
    PortalLinkedContactDto: { indexes: ['email'] },
    PortalTicketSummaryDto: { indexes: ['lastActivityOn'] },
    PortalMessageDto: { relations: { attachments: { id: 'messageId' } }, indexes: ['ticketId'] },
    PortalReading: { indexes: ['ticketId, userId'] },
    PortalUpload: { indexes: ['id'] },
  },

  forPortal: ['portalTickets', 'portalTicket', 'portalMessageOriginal', 'portalCreateTicket', 'portalReply'],

  resolvers: {
    BaseQuery: {
      portalTickets: (_, { status, skip, take }, { store, user }) => {
        const where = { and: [visibleTo(store, user), inStatus[status]] };
        const page = { first: Math.min(take, 100), after: String(skip) };
        return {
          total: store.count('PortalTicketSummaryDto', { where }),
          items: store.rows('PortalTicketSummaryDto', { where, order: { lastActivityOn: 'DESC' }, ...page }),
        };
      },

      portalTicket: (_, { id }, { store, user }) => {
        const ticket = ticketFor(store, user, id);
        if (!ticket) return null;
        store.put('PortalReading', { ticketId: id, userId: user.id }, { readOn: new Date().toISOString() });
        return { ticket, messages: store.rows('PortalMessageDto', { where: { ticketId: id }, order: { sentOn: 'ASC' } }) };
      },

      // A message that was written in the portal itself has no other form.
      portalMessageOriginal: (_, { ticketId, messageId: id }, { store, user }) =>
        ticketFor(store, user, ticketId) &&
        store.row('PortalMessageDto', { id, ticketId }) &&
        (store.row('PortalMessageOriginalDto', { id }) ?? store.row('PortalMessageDto', { id })),
    },

    BaseMutation: {
      portalCreateTicket: (_, { subject, text, contactId, uploadIds }, { store, user }) => {
        const contacts = contactsOf(store, user);
        const sender = contacts.find((contact) => !contactId || contact.contactId === contactId) ?? refuseSender();
        if (!subject.trim()) refuse('Upišite naslov upita.');
        const { id } = store.insert('PortalTicketSummaryDto', {
          title: subject.trim(),
          contactId: sender.contactId,
          contactName: sender.displayName,
          companyName: sender.companyName,
          createdOn: new Date().toISOString(),
        });
        return write(store, user, id, sender.displayName, text, uploadIds);
      },

      portalReply: (_, { ticketId, text, uploadIds }, { store, user }) => {
        const contacts = contactsOf(store, user);
        if (!contacts.length) refuseSender();
        const ticket = ticketFor(store, user, ticketId) ?? refuse('Upit ne postoji.', 'PORTAL_TICKET_NOT_FOUND');
        const sender = contacts.find(({ companyName }) => companyName === ticket.companyName);
        return write(store, user, ticketId, sender?.displayName, text, uploadIds);
      },
    },

    PortalTicketSummaryDto: {
      unread: ({ id, answeredOn }, _, { store, user }) =>
        answeredOn !== null && !store.row('PortalReading', { ticketId: id, userId: user.id, readOn: { gte: answeredOn } }),
    },
  },

  routes: {
    'POST /api/portal/uploads': { forPortal: true, answer: receiveUpload },
    'DELETE /api/portal/uploads/:id': {
      forPortal: true,
      answer: ({ store, user, parameters: { id = '' } }) =>
        new Response(null, { status: store.remove('PortalUpload', { id, userId: user.id, isSent: false }) ? 204 : 404 }),
    },
    // For trying out: support answers the user's newest ticket. The answer is the message that the user's device would get.
    'POST /api/outside/answer': {
      forPortal: true,
      answer: ({ store, user }) => {
        const [ticket] = store.rows('PortalTicketSummaryDto', {
          where: visibleTo(store, user),
          order: { lastActivityOn: 'DESC' },
          first: 1,
        });
        if (!ticket) return new Response(null, { status: 404 });
        const plainText = 'Hvala na strpljenju. Provjerili smo i sada bi trebalo raditi. Javite nam je li u redu.';
        const message = { direction: 'OUTBOUND', authorDisplayName: supporter, plainText, safeHtml: htmlOf(plainText) } as const;
        addMessage(store, ticket.id, { ...message, sentOn: new Date().toISOString() });
        const data = { type: 'SupportTicketMessage', ticketId: String(ticket.id), userId: user.id };
        return Response.json({ title: ticket.title, body: plainText, data });
      },
    },
    'GET /api/portal/attachments/:ticketId/:id': {
      forPortal: true,
      answer: ({ store, user, parameters }) => {
        const ticketId = Number(parameters.ticketId);
        const attachment = ticketFor(store, user, ticketId) && store.row('PortalAttachmentDto', { id: Number(parameters.id), ticketId });
        const file = attachment && store.row('PortalUpload', { id: attachment.uploadId });
        return fileAnswer(file?.content, file?.contentType);
      },
    },
  },

  examples: {
    PortalTicket: (store) => ({ id: someMessage(store)?.ticketId }),
    PortalMessageOriginal: (store) => ({ ticketId: someMessage(store)?.ticketId, messageId: someMessage(store)?.id }),
    PortalReply: (store) => ({ ticketId: someMessage(store)?.ticketId, text: 'Hvala, sada radi.' }),
  },

  seed: seedTickets,
};

const someMessage = (store: Store) => store.row('PortalMessageDto', { authorDisplayName: 'Ana Kovačević' });

const inStatus: Record<PortalTicketStatusFilter, Where> = {
  OPEN: { status: ['IN_PROGRESS', 'WAITING_FOR_CUSTOMER'] },
  CLOSED: { status: 'RESOLVED' },
  ALL: {},
};

/** Users see their own tickets, and those of their company when they answer for it. */
function visibleTo(store: Store, user: ApplicationUser): Where {
  const contacts = contactsOf(store, user);
  const companies = contacts.filter(({ seesCompany }) => seesCompany).map(({ companyName }) => companyName);
  return { or: [{ contactId: contacts.map(({ contactId }) => contactId) }, { companyName: companies }] };
}

const ticketFor = (store: Store, user: ApplicationUser, id: number): PortalTicketSummaryDto | undefined =>
  store.row('PortalTicketSummaryDto', { and: [{ id }, visibleTo(store, user)] });

const refuseSender = () => refuse('Vaša adresa e-pošte nije povezana ni s jednim kontaktom.', 'PORTAL_NO_SENDER');

function write(
  store: Store,
  user: ApplicationUser,
  ticketId: number,
  authorDisplayName: string | null | undefined,
  text: string,
  uploadIds: (string | null)[] | null | undefined,
) {
  const files = takeUploads(store, user, uploadIds);
  const plainText = text.trim();
  if (!plainText && !files.length) refuse('Poruka je prazna.');
  const sentOn = new Date().toISOString();
  const message = { direction: 'INBOUND', authorDisplayName, sentOn, plainText, safeHtml: htmlOf(plainText) } as const;
  return { ticketId, messageId: addMessage(store, ticketId, message, files).id };
}
