import { useAnswers } from '../server/answers.ts';
import { PortalTicketQuery, PortalTicketsQuery } from './tickets.generated.ts';

/** Something was written, or has come: whatever shows tickets asks again. */
export async function refreshTickets() {
  const { client } = useAnswers.getState();
  await Promise.all([PortalTicketsQuery, PortalTicketQuery].map(({ name }) => client.invalidateQueries({ queryKey: [name] })));
}
