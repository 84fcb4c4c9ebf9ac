/*
 * Offers the choices of newestTickets as buttons and draws the loaded ticket once for each paper.
 * A tap loads a ticket into state, the drawings derive from it, and the print button that then
 * appears hands the same ticket to printTicket. Without a user there are no choices, and nothing
 * is loaded before a tap.
 */
import Button from '@mui/material/Button';
import { useMemo, useState } from 'react';
import { charactersInLine, type Paper } from '../../printing/columns.ts';
import { printTicket } from '../../printing/printTicket.ts';
import { TicketDrawing } from '../../printing/TicketDrawing.tsx';
import { operationsOf, type Ticket } from '../../printing/ticket.ts';
import { useUser } from '../../session/session.ts';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { HeaderText } from '../../ui/rows/textBlocks.tsx';
import { newestTickets } from './newestTickets.ts';

const papers = Object.keys(charactersInLine) as Paper[];

export default function TicketsSection() {
  const user = useUser();
  const [ticket, setTicket] = useState<Ticket>();
  // A ticket is a function of the paper, so each paper gets its own operations. They are worked
  // out again only when another ticket is set.
  const drawn = useMemo(() => ticket && papers.map((paper) => ({ paper, ticket: operationsOf(ticket(paper)) })), [ticket]);
  return (
    <>
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>
        {user &&
          newestTickets(user).map(({ name, load }) => (
            <Button
              key={name}
              variant="outlined"
              onClick={async () => {
                const loaded = await load();
                // React calls a function given to a setter as an updater. The ticket is a function
                // itself, so it is wrapped: passed directly, it would be run and its result
                // stored. When nothing was loaded, the earlier ticket stays drawn.
                if (loaded) setTicket(() => loaded);
                else showToast('There is no such document yet');
              }}
            >
              {name}
            </Button>
          ))}
        {ticket && (
          <Button variant="contained" onClick={() => printTicket(ticket)}>
            Print
          </Button>
        )}
      </div>
      {drawn?.map((drawing) => (
        <section key={drawing.paper} style={{ overflowX: 'auto' }}>
          <HeaderText text={drawing.paper} />
          <TicketDrawing {...drawing} />
        </section>
      ))}
    </>
  );
}
