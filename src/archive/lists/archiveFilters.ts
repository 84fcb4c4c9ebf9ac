import { picksInto } from '../../documents/lists/filters.ts';
import { type Classification, isApproved, isQueue } from '../../files/document/document.ts';
import { pickClassification } from '../../files/pickClassification.ts';
import { readStatuses } from '../../files/statuses.ts';
import type { GetTMnDocumentsQueryVariables } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import type { Filters } from '../../ui/lists/filters.ts';

type Variables = GetTMnDocumentsQueryVariables;
type Where = NonNullable<Variables['where']>;

/** What narrows the list of a type's documents. */
export interface ArchiveValues {
  assignedToMe?: boolean;
  classification?: Pick<Classification, 'anQid' | 'acType'>;
  invoiceNumber?: string;
  total?: string;
  unpaid?: true;
}

/** Which documents of the type the user sees at all, and in which order. Those that wait for approval begin with the oldest. */
export const archiveLimits = (type: DocumentType): Variables => ({
  documentTypeId: type.id,
  sortDirection: isApproved(type) ? 'ASC' : 'DESC',
  dmsAcStatusIn: readStatuses(type.dmsAcStatusIn),
});

/** Whoever works through a queue sees all that is in it. */
export function archiveFilters(type: DocumentType): Filters<ArchiveValues, Partial<Variables>> {
  const isForced = type.showOnlyDMSDocumentsAssignedToMe === true;
  return {
    assignedToMe: {
      label: isQueue(type) ? undefined : byKey('showOnlyDMSDocumentsAssignedToMe'),
      default: isQueue(type) ? undefined : isForced,
      locked: isForced,
      choose: ({ assignedToMe }) => ({ assignedToMe: !assignedToMe }),
      condition: (value) => ({ showOnlyDMSDocumentsAssignedToMe: value }),
    },
    classification: {
      label: byKey('document_classification'),
      text: (value) => value?.acType,
      choose: picksInto('classification', () => pickClassification(type.showAllDMSDocumentsForURAClassifications ? 'URA_' : '')),
      condition: (value) => ({ nClassificationQId: value?.anQid }),
    },
    invoiceNumber: { label: byKey('invoice_number'), text: (value) => value, choose: typed('invoiceNumber', 'invoice_number') },
    total: { label: byKey('total_gross'), text: (value) => value, choose: typed('total', 'total_gross') },
    unpaid: {
      label: byKey('showOnlyUnpaidDMSDocuments'),
      choose: ({ unpaid }) => ({ unpaid: unpaid ? undefined : true }),
      condition: (_, values) => ({ where: whereOf(values) }),
    },
  };
}

const typed =
  <Name extends 'invoiceNumber' | 'total'>(name: Name, label: 'invoice_number' | 'total_gross') =>
  async (values: ArchiveValues) => {
    const text = await showManualInputDialog(byKey(label), { baseValue: values[name], lines: 1 });
    return text === undefined ? undefined : { [name]: said(text) };
  };

/** What a field says, if anything: some programs write "none". */
export function said(value: string | null | undefined): string | undefined {
  const text = value?.trim();
  return text && text.toLowerCase() !== 'none' ? text : undefined;
}

const field = (name: string, text: string): Where => ({
  document: { tMnDocumentMetaData: { some: { anClassificationMetaQ: { acVarName: { eq: name } }, acValue: { contains: text } } } },
});

const isUnpaid: Where = {
  document: {
    tMnDocumentMetaData: {
      none: { anClassificationMetaQ: { acVarName: { in: ['acPaid', 'abPaid'] } }, acValue: { in: ['T', '1', 'true', 'da', 'yes'] } },
    },
  },
};

/** The fields of documents are texts. A total may be stored as "12.5" or as "12.50": 12,50 finds both. */
function whereOf({ invoiceNumber, total, unpaid }: ArchiveValues): Where | undefined {
  const conditions = [
    ...(invoiceNumber ? [field('acDoc1', invoiceNumber)] : []),
    ...(total ? [field('anXMLTotal', String(toNumber(total) ?? total.replaceAll(',', '.')))] : []),
    ...(unpaid ? [isUnpaid] : []),
  ];
  return conditions.length > 1 ? { and: conditions } : conditions[0];
}
