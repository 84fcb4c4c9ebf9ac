import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { Paper } from './columns.ts';
import { TicketDrawing } from './TicketDrawing.tsx';
import type { TicketOperation } from './ticket.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    ticketOnScreen: PageProps<TicketOnScreenProps>;
  }
}

interface TicketOnScreenProps {
  ticket: readonly TicketOperation[];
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
