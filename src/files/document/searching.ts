import type { TMnDocumentWithStatusFilterInput } from '../../server/types.generated.ts';
import { twoMeanings } from '../../text/typed.ts';

/** The text in a field; nothing for blanks, and for "none", which some programs write instead. */
export function enteredIn(value: string | null | undefined): string | undefined {
  const text = value?.trim();
  return text && text.toLowerCase() !== 'none' ? text : undefined;
}

/** Whether a mark is set, by whichever program. */
export const isMarked = (value: string | null | undefined) =>
  ['t', 'true', '1', 'da', 'yes'].includes(enteredIn(value)?.toLowerCase() ?? '');

/** The condition for documents in whose field, such as "acDoc1", this text stands; nothing without a text. */
export function fieldContains(acVarName: string, wanted: string | undefined): TMnDocumentWithStatusFilterInput | undefined {
  const text = enteredIn(wanted);
  if (!text) return;
  const field = { anClassificationMetaQ: { acVarName: { eq: acVarName } }, acValue: { contains: text } };
  return { document: { tMnDocumentMetaData: { some: field } } };
}

/**
 * The condition for documents with this total. It is stored as 12.5 or as 12.50: without the zeros at its end both are found. "1.250" can be either of
 * two amounts, but nobody writes three zeros to say that there are no cents.
 */
export function totalContains(wanted: string | undefined): TMnDocumentWithStatusFilterInput | undefined {
  const entered = enteredIn(wanted) ?? '';
  const total = withoutGroups(entered);
  const withCents = fieldContains('anXMLTotal', total.includes('.') ? total.replace(/\.?0*$/, '') : total);
  const whole = twoMeanings(entered) && fieldContains('anXMLTotal', total.replace('.', ''));
  if (!whole || !withCents) return withCents;
  return total.endsWith('.000') ? whole : { or: [whole, withCents] };
}

/**
 * An amount as it is stored, without its minus: 6.048,00 and 6,048.00 as "6048.00". A single point or comma stands before the decimals, several of one
 * kind only between groups.
 */
function withoutGroups(amount: string): string {
  if (!/^[-−\d.,\s]+$/.test(amount)) return amount;
  const last = Math.max(amount.lastIndexOf('.'), amount.lastIndexOf(','));
  const hasDecimals = last >= 0 && amount.indexOf(amount.charAt(last)) === last;
  const digits = (text: string) => text.replace(/\D/g, '');
  return hasDecimals ? `${digits(amount.slice(0, last))}.${digits(amount.slice(last))}` : digits(amount);
}

/** The condition for documents that no program has marked as paid. */
export const isUnpaid: TMnDocumentWithStatusFilterInput = {
  document: {
    tMnDocumentMetaData: {
      none: {
        anClassificationMetaQ: { acVarName: { in: ['acPaid', 'abPaid'] } },
        acValue: { in: ['T', '1', 'true', 'da', 'yes'] },
      },
    },
  },
};
