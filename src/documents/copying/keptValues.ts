import type { DocumentType } from '../../session/user.ts';
import { readDay } from '../../text/companyDays.ts';
import { sum } from '../../text/round.ts';
import type { Draft } from '../drafts/draft.ts';
import { withAdDate, withAdDateDue } from '../drafts/draftHeader.ts';
import { articleCode, type DraftLine } from '../drafts/draftLine.ts';
import type { GoodsHeader } from './copyDocuments.ts';

/** The copy of a goods move that takes its place: it keeps what nobody changes, and the goods that the old one took are free for it. */
export function withKeptValues(
  { adDate, adDateDue, acContactPrsn, delivery }: GoodsHeader,
  copy: Draft,
  { adminItemQuantityMustBeInStock }: Pick<DocumentType, 'adminItemQuantityMustBeInStock'>,
  warehouse?: string,
): Draft {
  const draft: Draft = {
    ...copy,
    contact: acContactPrsn ?? undefined,
    acDelivery: delivery?.acDelivery ?? undefined,
    acDeliveryName: delivery?.acName ?? undefined,
    items: adminItemQuantityMustBeInStock ? copy.items.map(withItsGoodsInStock) : copy.items,
    replacedSerials: copy.items.flatMap((line) =>
      (line.serials?.serials ?? []).map(({ serialNumber, quantity }) => ({
        article: articleCode(line) ?? '',
        serialNumber,
        quantity,
        warehouse,
      })),
    ),
  };
  if (!adDate) return draft;
  const dated = withAdDate(draft, readDay(adDate));
  const due = adDateDue ? withAdDateDue(dated, readDay(adDateDue)) : dated;
  return { ...due, date: draft.date && due.adDate };
}

function withItsGoodsInStock(line: DraftLine): DraftLine {
  const { article, entered } = line;
  const [here, ...others] = article?.tHeStock ?? [];
  if (!article || !here) return line;
  return { ...line, article: { ...article, tHeStock: [{ ...here, anStock: sum([here.anStock, entered.quantity]) }, ...others] } };
}
