/*
 * Prints a numbered list of goods with price, rebate, quantity and amount, and the document's sum
 * below. The layout is the same for every paper, as the ticket ignores the width it is called
 * with.
 */
import { sumTitle } from '../../documents/documentTypes.ts';
import { formatQuantity } from '../../documents/formatQuantity.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { formatNumber } from '../../text/format.ts';
import { onPaper } from '../papers/onPaper.ts';
import { printedMove } from '../papers/printedMove.ts';
import { enlarged, feed, line, row, rule, spacedRow, type Ticket } from '../ticket.ts';
import { correction, labelled, type TicketSettings } from './parts.ts';

/** A bare list of what was sold, for companies that give an invoice later. */
export const simpleMoveTicket =
  (saved: THeMovePDFQuery, { type, user }: TicketSettings): Ticket =>
  () => {
    // `printed` is kept whole because `correction` needs it too, not just the three parts read
    // from it below.
    const printed = printedMove(saved, user.companySettings);
    const { move, lines, internalNumber } = printed;
    // A line's amount leaves out VAT but keeps the deposit: 90.2 - 18 = 72.2 for two boxes at 40
    // less a tenth. The sum at the end is the move's own `anForPay`, not added up from the lines.
    return [
      line(labelled('document', internalNumber)),
      correction(printed, type),
      rule,
      lines.map((goods, index) => [
        line(`${index + 1}. ${goods.acName?.trim() ?? ''}`),
        spacedRow(
          formatNumber(goods.anPrice),
          `${formatNumber(goods.anRebate)}%`,
          formatQuantity(goods.anQty, type),
          formatNumber(goods.anPvforPay - goods.anPvvat),
        ),
        goods.acIdentNavigation?.acCode?.trim() && line(goods.acIdentNavigation.acCode),
      ]),
      rule,
      enlarged({ height: 1 }, row(onPaper(sumTitle(type)), formatNumber(move.anForPay))),
      rule,
      feed(3),
    ];
  };
