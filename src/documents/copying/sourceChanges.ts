import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { suffix } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { customerTitle, showsPrices } from '../documentTypes.ts';
import type { ContentLine, Draft, SourceContent } from '../drafts/draft.ts';
import { lineId, sourcesOf } from '../drafts/draftLine.ts';
import { expectedCodes } from '../drafts/shadowLines.ts';
import { linesFromOrder } from './conversion.ts';
import { partners, type SourceTerms } from './sourceContent.ts';

// What has changed in a document since another one was begun of it. What the user has entered there in the meantime is no news any more.

/** The document that is made of others, and these as they are now. */
interface Making {
  draft: Draft;
  type: DocumentType;
  found: readonly SourceTerms[];
}

/** What the document hasn't got yet, by article: "Vijak M8: 2 → 7 KOM · Cijena 10,00 → 12,00". */
export function changesSince(before: SourceContent, now: SourceContent, making: Making): string[] {
  const [old, present, own] = [before.lines, now.lines, ownLines(now, making)].map((lines) => groupBy(lines, ({ acIdent }) => acIdent)) as [
    Grouped,
    Grouped,
    Grouped,
  ];
  const articles = [...new Map([...old, ...present]).values()].flatMap(([{ acIdent, acName, acUm }]) => {
    const [had, has, taken] = [old.get(acIdent) ?? [], present.get(acIdent) ?? [], own.get(acIdent) ?? []];
    const sides = [had, has, taken] as const;
    if (isSame(had, has)) return [];
    const told = [
      news('', sides, quantityIn, acUm),
      ...(showsPrices(making.type) && had.length && has.length
        ? priceNames.map((name, index) => news(byKey(name), sides, (lines) => pricesIn(lines, index)))
        : []),
      news(`${byKey('note')}:`, sides, notesIn),
    ].filter(Boolean);
    // Packages and serial numbers go with the quantity.
    const isOther = quantityIn(had) === quantityIn(has) && !isSame(had.map(rest), has.map(rest)) && !isSame(taken.map(rest), has.map(rest));
    return told.length || isOther ? [acName ?? acIdent, told.join(' · ')].filter(Boolean).join(': ') : [];
  });
  return [...changesInHeader(before, now, making), ...articles];
}

type Grouped = ReturnType<typeof groupBy<ContentLine, string | null>>;
/** As it was, as it is, and as the new document has it. */
type Sides<T> = readonly [T, T, T];

/** The lines that a draft has of one of its sources. A line can be made of several: the others' part of it doesn't count, but what an order has sent before. */
function ownLines({ acKey }: SourceContent, { draft, type, found }: Making): ContentLine[] {
  const codeOf = expectedCodes(draft);
  const sign = draft.negateValues ? -1 : 1;
  const isWhole = draft.updateExisting || draft.negateValues;
  const items = draft.items.filter(({ entered: { originPantheonDetails: sources } }) =>
    sources?.length ? sources.some((source) => source.acKey === acKey) : true,
  );
  const named = new Set(items.flatMap(sourcesOf));
  const unnamed = { acName: null, acUm: null, prices: [], others: [] };
  const counted = found
    .flatMap(({ lines }) => lines)
    .flatMap((line) => {
      const [{ anQty: taken } = { anQty: 0 }] = linesFromOrder([{ anQtyDispDoc: 0, ...line }], undefined, type);
      const acIdent = line.acIdent?.trim() ?? null;
      if (line.acKey === acKey) return { ...unnamed, acIdent, anQty: line.anQty - taken };
      return named.has(lineId(line)) ? { ...unnamed, acIdent, anQty: -taken } : [];
    });
  const own = items.map((line): ContentLine => {
    const { quantity, packQuantity, price, rebate1, rebate2, rebate3, note } = line.entered;
    const serials = isWhole
      ? (line.serials?.serials.map((serial) => `${serial.serialNumber.trim()}: ${sign * serial.quantity}`).sort() ?? [])
      : [];
    const others = [note?.trim() ?? '', sign * packQuantity, ...serials];
    return { ...unnamed, acIdent: codeOf(line) ?? null, anQty: sign * quantity, prices: [price, rebate1, rebate2, rebate3], others };
  });
  return [...own, ...counted.filter(({ anQty }) => anQty)];
}

function changesInHeader({ header: old }: SourceContent, { header, acKey }: SourceContent, { draft, type }: Making): string[] {
  const { customer, warehouse, note, fromDocAcKey } = draft;
  const changed = [...new Set([...Object.keys(old), ...Object.keys(header)])].filter((name) => old[name] !== header[name]);
  const known = [customer?.acSubject, customer?.acPayer, warehouse?.acSubject].map((code) => code?.trim());
  const change = (name: string) => `${old[name] ?? '–'} → ${header[name] ?? '–'}`;
  // Several roles can have gone to the same one.
  const others = new Map(partners.filter((name) => changed.includes(name)).map((name) => [header[name], change(name)]));
  for (const code of known) others.delete(code);
  // Of several documents, the last one's note is taken over.
  const isNoteNews = changed.includes('acNote') && acKey === fromDocAcKey && (note?.trim() || undefined) !== header.acNote;
  return [
    ...[...others.values()].map((text) => `${customerTitle(type)}: ${text}`),
    ...(isNoteNews ? [`${byKey('note')}: ${change('acNote')}`] : []),
    ...(changed.some((name) => name !== 'acNote' && !partners.includes(name)) ? [byKey('document_header')] : []),
  ];
}

const priceNames = ['price', 'rebate_1', 'rebate_2', 'rebate_3'] as const satisfies TextKey[];

/** In whichever order the server tells them. */
const isSame = (one: readonly unknown[], other: readonly unknown[]) => {
  const [first, second] = [one, other].map((each) => each.map((value) => JSON.stringify(value)).sort());
  return JSON.stringify(first) === JSON.stringify(second);
};

function news(name: string, sides: Sides<ContentLine[]>, textOf: (lines: readonly ContentLine[]) => string, unit?: string | null): string {
  const [had, has, own] = sides.map(textOf);
  return had === has || own === has ? '' : suffix(`${name} ${had || '–'} → ${has || '–'}`.trim(), unit);
}

const written = (value: number, decimalDigits: number) => formatNumber(value, { decimalDigits, exact: true });

const quantityIn = (lines: readonly ContentLine[]) => written(sum(lines.map(({ anQty }) => anQty)), 0);

/** An article can stand in several lines, with a price in each. */
const pricesIn = (lines: readonly ContentLine[], index: number) =>
  [...new Set(lines.flatMap(({ prices }) => (prices.length ? written(prices[index] ?? 0, index ? 0 : 2) : [])))].sort().join(' / ');

const notesIn = (lines: readonly ContentLine[]) => [...new Set(lines.flatMap(({ others: [note] }) => note || []))].sort().join(' / ');

const rest = ({ others: [, ...values] }: ContentLine) => values;
