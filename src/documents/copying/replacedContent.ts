import { formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { byKey } from '../../text/texts.ts';
import type { ReplacedContent, ReplacedLine } from '../drafts/draft.ts';
import type { SourceLine } from './conversion.ts';
import type { GoodsHeader } from './copyDocuments.ts';

/** The states of a document, which change by themselves, and the values that follow from its lines. */
const uncounted = ['__typename', 'acVerifyStatus', 'acVerifiedPrices', 'adDateTimePrint', 'anValue', 'anDiscount', 'anForPay'];

export const contentOf = ({ header, lines }: { header: GoodsHeader; lines: readonly SourceLine[] }): ReplacedContent => ({
  header: Object.fromEntries(
    Object.entries({ ...header, acDelivery: header.delivery?.acDelivery })
      // The ERP may fill a text up with blanks, or say nothing in several ways. Records are only there to name a code.
      .map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value] as const)
      .filter(([name, value]) => value && typeof value !== 'object' && !uncounted.includes(name)),
  ),
  lines: lines.map(({ acIdent, acName, acUm, anQty, acNote, anPackQty, anPrice, anRebate1, anRebate2, anRebate3, ...line }) => ({
    acIdent: acIdent?.trim() ?? null,
    acName: acName?.trim() ?? null,
    acUm: acUm?.trim() ?? null,
    anQty,
    terms: [
      acNote?.trim() ?? '',
      ...[anPackQty, anPrice, anRebate1, anRebate2, anRebate3],
      ...(line.tHeMoveItemSerialNo?.map((serial) => `${serial?.acSerialNo?.trim()}: ${serial?.anQty}`).sort() ?? []),
    ],
  })),
});

/** Tells what is different now, by article: "Vijak M8: 2 → 7 KOM". */
export function changesSince(before: ReplacedContent, now: ReplacedContent): string[] {
  const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
  const [old, present] = [before, now].map(({ lines }) => groupBy(lines, ({ acIdent }) => acIdent)) as [Grouped, Grouped];
  const articles = [...new Map([...old, ...present]).values()].flatMap(([{ acIdent, acName, acUm }]) => {
    const [had, has] = [old.get(acIdent) ?? [], present.get(acIdent) ?? []];
    if (isSame(had, has)) return [];
    const [first, last] = [had, has].map((lines) => formatNumber(sum(lines.map(({ anQty }) => anQty)), { decimalDigits: 0, exact: true }));
    const quantity = first === last ? '' : `: ${first} → ${last} ${acUm ?? ''}`;
    return `${acName ?? acIdent}${quantity.trimEnd()}`;
  });
  return isSame(before.header, now.header) ? articles : [byKey('document_header'), ...articles];
}

type Grouped = ReturnType<typeof groupBy<ReplacedLine, string | null>>;
