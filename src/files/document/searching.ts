import type { TMnDocumentWithStatusFilterInput } from '../../server/types.generated.ts';

/** What somebody entered in a field; nothing for blanks, and for "none", which some programs write instead. */
export function enteredIn(value: string | null | undefined): string | undefined {
  const text = value?.trim();
  return text && text.toLowerCase() !== 'none' ? text : undefined;
}

/** Whether a mark is set, by whichever program. */
export const isMarked = (value: string | null | undefined) =>
  ['t', 'true', '1', 'da', 'yes'].includes(enteredIn(value)?.toLowerCase() ?? '');

interface Wanted {
  invoiceNumber?: string;
  total?: string;
  onlyUnpaid?: boolean;
}

/** The condition for documents by what stands in their fields; nothing when all are wanted. */
export function whereFields({ invoiceNumber, total, onlyUnpaid }: Wanted): TMnDocumentWithStatusFilterInput | undefined {
  const conditions = [contains('acDoc1', enteredIn(invoiceNumber)), contains('anXMLTotal', amountIn(total)), onlyUnpaid && unpaid];
  const all = conditions.filter((condition) => !!condition);
  return all.length > 1 ? { and: all } : all[0];
}

/** An amount is stored as 12.5 or as 12.50: without the zeros at its end both are found. */
function amountIn(total: string | undefined) {
  const amount = enteredIn(total)?.replaceAll(',', '.');
  return amount?.includes('.') ? amount.replace(/\.?0*$/, '') : amount;
}

const contains = (acVarName: string, text: string | undefined): TMnDocumentWithStatusFilterInput | undefined =>
  text
    ? {
        document: {
          tMnDocumentMetaData: { some: { anClassificationMetaQ: { acVarName: { eq: acVarName } }, acValue: { contains: text } } },
        },
      }
    : undefined;

const unpaid: TMnDocumentWithStatusFilterInput = {
  document: {
    tMnDocumentMetaData: {
      none: {
        anClassificationMetaQ: { acVarName: { in: ['acPaid', 'abPaid'] } },
        acValue: { in: ['T', '1', 'true', 'da', 'yes'] },
      },
    },
  },
};
