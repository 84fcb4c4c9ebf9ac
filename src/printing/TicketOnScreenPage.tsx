import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { TicketDrawing } from './TicketDrawing.tsx';
import type { Operation, Paper } from './ticket.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    ticketOnScreen: PageProps<TicketOnScreenProps>;
  }
}

export interface TicketOnScreenProps {
  ticket: readonly Operation[];
  paper: Paper;
}

/** Shows a ticket to people without a printer. */
export default function TicketOnScreenPage(props: TicketOnScreenProps) {
  return (
    <PageFrame title={byKey('print_to_screen')} data-testid="ticket_on_screen">
      <TicketDrawing {...props} />
    </PageFrame>
  );
}
