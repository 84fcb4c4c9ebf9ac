import { formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import type { ContentLine, SourceContent } from '../drafts/draft.ts';
import { type SourceLine, withQuantity } from './conversion.ts';
import type { GoodsHeader, SourceDocument } from './copyDocuments.ts';

// What a document looked like to the one that is made of it, to tell later what has changed there. What the new one doesn't take over doesn't count.

/** A document as far as that can be told of it. */
export type SourceTerms = Pick<SourceDocument, 'kind' | 'header' | 'hasNoTerms' | 'presetQuantity'> & {
  lines: readonly Omit<SourceLine, 'acIdentNavigation'>[];
};

interface Taking {
  /** The new document takes the source's place, with all that its header says. */
  updateExisting?: boolean;
  /** It takes back what the source did. */
  negateValues?: boolean;
  /** Which of its goods are meant. */
  modifierChar?: string;
}

/** The states of a document, which change by themselves, and the values that follow from its lines. */
const uncounted = ['__typename', 'acVerifyStatus', 'acVerifiedPrices', 'adDateTimePrint', 'anValue', 'anDiscount', 'anForPay'];
/** Those whom a document concerns. */
const partners = ['acReceiver', 'acConsignee', 'acPrsn3'];

export function contentOf(
  { kind, header, lines, hasNoTerms, presetQuantity }: SourceTerms,
  { updateExisting, negateValues, modifierChar }: Taking,
): SourceContent {
  const { delivery, hasEnded, ...values }: GoodsHeader = header;
  const takesSerials = updateExisting || negateValues;
  const taken = lines.map((line) => withQuantity(line, line.anQty, presetQuantity));
  const counts = (name: string) => (updateExisting ? !uncounted.includes(name) : partners.includes(name));
  return {
    kind,
    acKey: header.acKey ?? '',
    modifierChar,
    hasEnded,
    hasNoTerms,
    presetQuantity,
    header: Object.fromEntries(
      Object.entries({ ...values, acDelivery: delivery?.acDelivery })
        // The ERP may fill a text up with blanks, or say nothing in several ways. Records are only there to name a code.
        .map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value] as const)
        .filter(([name, value]) => value && typeof value !== 'object' && counts(name)),
    ),
    lines: taken.map(({ acIdent, acName, acUm, acNote, anQty, anPackQty, anPrice, anRebate1, anRebate2, anRebate3, ...line }) => ({
      acIdent: acIdent?.trim() ?? null,
      acName: acName?.trim() ?? null,
      acUm: acUm?.trim() ?? null,
      anQty,
      prices: hasNoTerms ? [] : [anPrice, anRebate1, anRebate2, anRebate3],
      others: [
        acNote?.trim() ?? '',
        anPackQty,
        ...((takesSerials && line.tHeMoveItemSerialNo?.map((serial) => `${serial?.acSerialNo?.trim()}: ${serial?.anQty}`).sort()) || []),
      ],
    })),
  };
}

/** Tells what is different now, by article: "Vijak M8: 2 → 7 KOM · Cijena 10,00 → 12,00". `showsPrices`: the user may see them. */
export function changesSince(before: SourceContent, now: SourceContent, { showsPrices }: { showsPrices: boolean }): string[] {
  const [old, present] = [before, now].map(({ lines }) => groupBy(lines, ({ acIdent }) => acIdent)) as [Grouped, Grouped];
  const articles = [...new Map([...old, ...present]).values()].flatMap(([{ acIdent, acName, acUm }]) => {
    const [had, has] = [old.get(acIdent) ?? [], present.get(acIdent) ?? []];
    if (isSame(had, has)) return [];
    const quantities = [had, has].map((lines) => written(sum(lines.map(({ anQty }) => anQty)), 0));
    const told = [
      change(quantities, acUm ?? ''),
      ...(showsPrices && had.length && has.length ? priceNames.map((name, index) => priceChange(byKey(name), index, had, has)) : []),
    ].filter(Boolean);
    return [acName ?? acIdent, told.join(' · ')].filter(Boolean).join(': ');
  });
  return isSame([before.header], [now.header]) ? articles : [byKey('document_header'), ...articles];
}

type Grouped = ReturnType<typeof groupBy<ContentLine, string | null>>;

const priceNames = ['price', 'rebate_1', 'rebate_2', 'rebate_3'] as const satisfies TextKey[];

/** In whichever order the server tells them. */
const isSame = (one: readonly object[], other: readonly object[]) => {
  const [first, second] = [one, other].map((each) => each.map((value) => JSON.stringify(value)).sort());
  return JSON.stringify(first) === JSON.stringify(second);
};

const written = (value: number, decimalDigits: number) => formatNumber(value, { decimalDigits, exact: true });

const change = ([before, now]: string[], unit = '') => (before === now ? '' : `${before} → ${now} ${unit}`.trimEnd());

/** An article can stand in several lines, with a price in each. */
function priceChange(name: string, index: number, ...sides: ContentLine[][]) {
  const texts = sides.map((lines) =>
    [...new Set(lines.map(({ prices }) => written(prices[index] ?? 0, index ? 0 : 2)))].sort().join(' / '),
  );
  return change(texts) && `${name} ${change(texts)}`;
}
