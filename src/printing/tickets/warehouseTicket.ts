import { available } from '../../articles/availability.ts';
import { formatQuantity } from '../../documents/formatQuantity.ts';
import type { THeSetItemQuery } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';
import { existing } from '../papers/existing.ts';
import { onPaper } from '../papers/onPaper.ts';
import { feed, line, rule, spacedRow, type Ticket, title } from '../ticket.ts';

/** All that lies in a warehouse. */
export const warehouseTicket =
  (warehouse: string, { tHeSetItem: articles }: THeSetItemQuery, type: DocumentType): Ticket =>
  () => [
    title(onPaper('warehouse_state')),
    line(warehouse),
    line(onPaper('name')),
    spacedRow(onPaper('code'), onPaper('available'), onPaper('price')),
    rule,
    withoutNulls(existing(articles)).map((article) => [
      line(article.acName?.trim() ?? ''),
      spacedRow(article.acIdent, formatQuantity(available(article, undefined), type), formatNumber(article.anRtPrice)),
    ]),
    rule,
    feed(3),
  ];
