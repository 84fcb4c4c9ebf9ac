import type { SourceContent } from '../drafts/draft.ts';
import { type SourceLine, withQuantity } from './conversion.ts';
import type { GoodsHeader, SourceDocument } from './copyDocuments.ts';

// What a document looked like to the one that is made of it, to tell later what has changed there. What the new one doesn't take over doesn't count.

/** A document as far as that can be told of it. */
export type SourceTerms = Pick<SourceDocument, 'kind' | 'header' | 'hasNoTerms' | 'presetQuantity'> & {
  lines: readonly (Omit<SourceLine, 'acIdentNavigation'> & { anQtyDispDoc?: number })[];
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
export const partners = ['acConsignee', 'acPrsn3', 'acReceiver'];

export function contentOf(
  { kind, header, lines, hasNoTerms, presetQuantity }: SourceTerms,
  { updateExisting, negateValues, modifierChar }: Taking,
): SourceContent {
  const { delivery, hasEnded, ...values }: GoodsHeader = header;
  const takesSerials = updateExisting || negateValues;
  const taken = lines.map((line) => withQuantity(line, line.anQty, presetQuantity));
  const counts = (name: string) => (updateExisting ? !uncounted.includes(name) : [...partners, 'acNote'].includes(name));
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
