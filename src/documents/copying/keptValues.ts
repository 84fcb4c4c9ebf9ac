import { contactName, contactsOwner } from '../../customers/customer.ts';
import type { DocumentType } from '../../session/user.ts';
import { readDay } from '../../text/companyDays.ts';
import type { Draft, ReservedGoods } from '../drafts/draft.ts';
import { withAdDate, withAdDateDue } from '../drafts/draftHeader.ts';
import { articleCode } from '../drafts/draftLine.ts';
import type { GoodsHeader } from './copyDocuments.ts';

/** The copy of a goods move that takes its place: it keeps what nobody changes, and the goods that the old one took are free for it. */
export function withKeptValues(
  { adDate, adDateDue, acContactPrsn, delivery, reserved = [] }: GoodsHeader,
  copy: Draft,
  { adminItemQuantityMustBeInStock }: Pick<DocumentType, 'adminItemQuantityMustBeInStock'>,
  warehouse?: string,
): Draft {
  const people = copy.customer?.tHeSetSubjContactAcSubjectNavigations;
  const isOneOfThem = people?.some((person) => person && contactName(person) === acContactPrsn?.trim());
  const draft: Draft = {
    ...copy,
    contact: acContactPrsn ?? undefined,
    contactOf: isOneOfThem ? contactsOwner(copy.customer) : undefined,
    acDelivery: delivery?.acDelivery ?? undefined,
    acDeliveryName: delivery?.acName ?? undefined,
    reserved: adminItemQuantityMustBeInStock ? [...goodsOf(copy, warehouse), ...reserved] : undefined,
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

const goodsOf = ({ items }: Draft, warehouse: string | undefined): ReservedGoods[] =>
  items.flatMap((line) => {
    const { quantity } = line.entered;
    return quantity > 0 ? { article: articleCode(line) ?? '', warehouse, quantity, isTaken: true } : [];
  });
