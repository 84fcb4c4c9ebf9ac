import type { TMnDocumentWithStatusFilterInput } from '../../server/types.generated.ts';
import { toNumber, twoMeanings } from '../../text/typed.ts';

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
  const amount = entered.replaceAll(/\s|^[-−]/g, '');
  const asEntered = fieldContains('anXMLTotal', String(toNumber(amount) ?? entered));
  const asWhole = fieldContains('anXMLTotal', twoMeanings(amount)?.[0]);
  if (!asWhole || !asEntered) return asEntered;
  return amount.endsWith('.000') ? asWhole : { or: [asWhole, asEntered] };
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
