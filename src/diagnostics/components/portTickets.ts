/*
 * Holds tables of loaders, keyed by the words that newestTickets puts after the name of a document
 * type. A loader gets the type and the user, asks the server and passes the answer to a ticket
 * builder. Most give undefined when the server has no such document; the issued ticket is composed
 * from a draft instead, so it needs no invoice to exist.
 */
import { copyTicket, issuedTicket } from '../../berths/berthTicket.ts';
import { VOPSetItemsQuery } from '../../berths/codebooks.generated.ts';
import { QOJInvoiceListPagedQuery, QOJInvoicePDFQuery } from '../../berths/invoices.generated.ts';
import { invoiceInput, issuedInvoice } from '../../berths/issuedInvoice.ts';
import { defaultPeriod } from '../../documents/defaultPeriod.ts';
import type { BerthDraft } from '../../documents/drafts/berthDraft.ts';
import { THeCashRegItemQuery, THeMoveDailyIncomeQuery, VOPCashRegsPagedQuery } from '../../income/cashRegisters.generated.ts';
import { concludedDayTicket, openDayTicket, recapitulationTicket, takingsOfConcluded } from '../../income/incomeTickets.ts';
import { DailyRecapQuery } from '../../income/recapitulation.generated.ts';
import type { Ticket } from '../../printing/ticket.ts';
import { handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType, User } from '../../session/user.ts';

interface Settings {
  type: DocumentType;
  user: User;
}

/**
 * The tables share this signature so that newestTickets can merge them and call each entry in the
 * same way.
 */
type Load = (settings: Settings) => Promise<Ticket | undefined>;

/** The tickets of a port's invoices, by what is said after the name of their type. */
export const invoiceTickets: Record<string, Load> = {
  /** As a guest gets it, with the first services of the price list. */
  async issued({ type, user }) {
    const { vOPSetItems } = await handledQuery(VOPSetItemsQuery, {});
    const unreduced = { anPrice: 0, anRebate: 0, rebate1: 0, rebate2: 0, rebate3: 0 };
    // Each item gets the same stay, with its price and all its rebates at zero.
    const stay = { ...unreduced, quantity: 12, numberOfDays: 1, boatLength: 12 };
    // Nulls are dropped before the cut, so they don't use up any of the five places. A shorter
    // price list gives fewer items, numbered from 1.
    const services = withoutNulls(vOPSetItems).slice(0, 5);
    const items = services.map((service, index) => ({ number: index + 1, service, entered: { ...stay, acIdent: service.acIdent } }));
    const draft: BerthDraft = { items, vesselName: 'Burin', berth: 'R-7', location: { acSubject: services[0]?.acdept ?? '' } };
    // One moment serves both the input and the issued invoice, so the two can't tell different
    // times.
    const printTime = new Date();
    return issuedTicket(issuedInvoice(draft, invoiceInput(draft, { type, printTime }), { type, number: 1, printTime, user }), {
      type,
      user,
    });
  },
  async copy({ type, user }) {
    // A period wide enough to leave no invoice of this century out. Months count from 0, so both
    // ends are the first of January, at local midnight before the conversion to UTC.
    const always = { fromDate: new Date(2000, 0, 1).toISOString(), toDate: new Date(2100, 0, 1).toISOString() };
    const { qOJInvoiceListItems: page } = await handledQuery(QOJInvoiceListPagedQuery, { docTypes: [type.type], first: 1, ...always });
    // The list query tells only the key. The printable invoice takes a second query, which is
    // skipped when the page is empty.
    const ackey = page?.nodes?.[0]?.acKey;
    return ackey ? copyTicket(await handledQuery(QOJInvoicePDFQuery, { ackey }), { type, user }) : undefined;
  },
};

/** Tickets that tell a day's takings from a port's invoices. */
export const dayTickets: Record<string, Load> = {
  async 'open day'({ type, user }) {
    // Asked by document type alone, whereas the concluded day below is also narrowed to the user's
    // own worker.
    const { tHeMoveDailyIncomeSummary: day } = await handledQuery(THeMoveDailyIncomeQuery, { acDocType: type.type ?? '' });
    return day ? openDayTicket(day, type, user) : undefined;
  },
  async 'concluded day'({ type, user }) {
    const subject = user.pantheonUser?.pantheonAcWorker ?? '';
    const { vOpCashReg } = await handledQuery(VOPCashRegsPagedQuery, { acDocType: type.type ?? '', subject, first: 1 });
    const day = vOpCashReg?.nodes?.[0];
    // The takings are not in the record of the cash register, so its key is used to fetch its
    // items. The builder needs both.
    return day
      ? concludedDayTicket(day, takingsOfConcluded(await handledQuery(THeCashRegItemQuery, { acKey: day.ackey ?? '' })), user)
      : undefined;
  },
};

/** Tickets that tell a day's takings from other documents. */
export const recapitulations: Record<string, Load> = {
  async recapitulation({ type, user }) {
    // The bounds of today are worked out on the device's clock at the time of the tap and sent as
    // UTC, so local midnight may fall on the day before in the text.
    const { from, until } = defaultPeriod('TODAY', new Date());
    const period = { from: from?.toISOString() ?? '', to: until?.toISOString() ?? '' };
    const { dailyRecap } = await handledQuery(DailyRecapQuery, { docType: type.type ?? '', ...period });
    return dailyRecap ? recapitulationTicket(dailyRecap, user) : undefined;
  },
};
