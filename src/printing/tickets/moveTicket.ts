import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { Ticket } from '../ticket.ts';
import { narrowInvoice } from './narrowInvoice.ts';
import type { TicketSettings } from './parts.ts';
import { simpleMoveTicket } from './simpleMoveTicket.ts';
import { wideInvoice } from './wideInvoice.ts';

/** The receipt of a saved goods move. */
export function moveTicket(saved: THeMovePDFQuery, settings: TicketSettings): Ticket {
  if (isSimple(saved, settings)) return simpleMoveTicket(saved, settings);
  return (paper) => (paper === '112 mm' ? wideInvoice : narrowInvoice)(saved, settings)(paper);
}

function isSimple({ singleTHeMove: move }: THeMovePDFQuery, { type, user }: TicketSettings) {
  // One company gives a whole invoice to those who pay in this way.
  const wantsInvoice = user.companySettings?.connectionName?.toLowerCase().includes('ferns') && move?.acPayMethod?.trim() === '05';
  return type.printTicketNameOverride === 'very_simple_move_ticket' && !wantsInvoice;
}
