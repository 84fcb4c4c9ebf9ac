/*
 * Makes a list of named loaders, one for each ticket that can be tried. Making the list asks the
 * server nothing; the queries run when a loader is called. For a document type, newestTicket first
 * finds the key of the newest document, then fetches its printable form and hands it to the ticket
 * builder of its group. The port's tickets and the recapitulations come from the tables in
 * portTickets.ts.
 */
import { THeSetItemQuery } from '../../articles/stock.generated.ts';
import { functionalityGroup } from '../../documents/functionalities.ts';
import { THeMovePagedQuery } from '../../moves/moves.generated.ts';
import { THeOrderPagedQuery } from '../../orders/orders.generated.ts';
import { askForPrintable } from '../../printing/papers/corrections.ts';
import { THeOrderPDFQuery } from '../../printing/papers/printedOrder.generated.ts';
import { THfWoexPDFQuery } from '../../printing/papers/printedWoex.generated.ts';
import { sizesTicket, testTicket } from '../../printing/testTicket.ts';
import type { Ticket } from '../../printing/ticket.ts';
import { moveTicket } from '../../printing/tickets/moveTicket.ts';
import { orderTicket } from '../../printing/tickets/orderTicket.ts';
import type { TicketSettings } from '../../printing/tickets/parts.ts';
import { warehouseTicket } from '../../printing/tickets/warehouseTicket.ts';
import { woexTicket } from '../../printing/tickets/woexTicket.ts';
import { handledQuery } from '../../server/handled.ts';
import { type DocumentType, documentTypes, type User } from '../../session/user.ts';
import { THfWoexPagedQuery } from '../../woex/woex.generated.ts';
import { dayTickets, invoiceTickets, recapitulations } from './portTickets.ts';

/**
 * The name labels the button and is also its React key in TicketsSection.
 */
interface Choice {
  name: string;
  /** Nothing as long as there is no such document. */
  load: () => Promise<Ticket | undefined>;
}

/** Every ticket that the user's company prints, with the newest document of its type. */
export function newestTickets(user: User): Choice[] {
  const types = documentTypes(user);
  // Only the first type with a warehouse name counts, so there is at most one stock ticket,
  // however many types have a warehouse.
  const stocked = types.find(({ warehouseName }) => warehouseName);
  return [
    { name: 'Test', load: async () => testTicket(user.companySettings?.pantheonCompanyImage) },
    { name: 'Font sizes', load: async () => sizesTicket },
    ...types.flatMap((type) => ticketsOf({ type, user, signature: user.pantheonUser?.pantheonSignature })),
    ...(stocked ? [{ name: stocked.warehouseName ?? '', load: () => stockTicket(stocked) }] : []),
  ];
}

/**
 * A port's invoice type named "Račun" that shows daily income gives "Račun: issued", "Račun:
 * copy", "Račun: open day" and "Račun: concluded day". Another type gives its plain name if it
 * prints on creation, and "Račun: recapitulation" if it shows daily income.
 */
function ticketsOf(settings: TicketSettings & { user: User }): Choice[] {
  const { type } = settings;
  const name = type.acName ?? '-';
  const isOfPort = type.functionality === 'QOJ_INVOICE';
  // Spreading false or undefined adds no members, so each condition switches a whole table of
  // loaders on or off.
  const more = {
    ...(isOfPort && invoiceTickets),
    ...(type.adminShowDailyIncome && (isOfPort ? dayTickets : recapitulations)),
  };
  return [
    ...(type.documentOnCreateMakeBluetoothPrint && !isOfPort ? [{ name, load: () => newestTicket(settings) }] : []),
    ...Object.entries(more).map(([kind, load]) => ({ name: `${name}: ${kind}`, load: () => load(settings) })),
  ];
}

async function newestTicket(settings: TicketSettings): Promise<Ticket | undefined> {
  // Newest means the highest AC_KEY: one row is asked for, in descending order. The const
  // assertion keeps the sort field a literal type instead of widening it to string.
  const newest = { docTypes: settings.type.type, first: 1, sortField: 'AC_KEY', sortDescending: true } as const;
  // A type of a group without a case here falls through and gives undefined, which TicketsSection
  // reports as a document that doesn't exist yet.
  switch (functionalityGroup(settings.type)) {
    case 'Move': {
      const { tHeMovePagedParametrizedDto: page } = await handledQuery(THeMovePagedQuery, newest);
      // An empty page leaves the key undefined, and then the second query is not sent.
      const ackey = page?.nodes?.[0]?.acKey;
      return ackey ? moveTicket(await askForPrintable(ackey, handledQuery), settings) : undefined;
    }
    case 'Order': {
      const { tHeOrderPagedParametrizedDto: page } = await handledQuery(THeOrderPagedQuery, { ...newest, useDeliveryDeadline: false });
      const ackey = page?.nodes?.[0]?.acKey;
      return ackey ? orderTicket(await handledQuery(THeOrderPDFQuery, { ackey }), settings) : undefined;
    }
    case 'Woex': {
      const { tHfWoexPagedParametrized: page } = await handledQuery(THfWoexPagedQuery, newest);
      const ackey = page?.nodes?.[0]?.acKey;
      return ackey ? woexTicket(await handledQuery(THfWoexPDFQuery, { ackey }), settings) : undefined;
    }
  }
}

/**
 * Unlike the other loaders that ask the server, this one doesn't answer undefined: without items
 * it makes a ticket from an empty list.
 */
async function stockTicket(type: DocumentType): Promise<Ticket> {
  const acWarehouse = type.warehouseName ?? '';
  const { tHeSetItem } = await handledQuery(THeSetItemQuery, { acWarehouse, minStock: 0 });
  // The list is cut to ten items only after the answer has come, so the query itself is not
  // limited to them.
  return warehouseTicket(acWarehouse, { tHeSetItem: tHeSetItem?.slice(0, 10) ?? [] }, type);
}
