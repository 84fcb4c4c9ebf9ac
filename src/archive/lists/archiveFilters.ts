import { picksInto } from '../../documents/lists/filters.ts';
import { type Classification, isQueue } from '../../files/document/document.ts';
import { enteredIn, fieldContains, isUnpaid, totalContains } from '../../files/document/searching.ts';
import { pickClassification } from '../../files/pickClassification.ts';
import { readStatuses } from '../../files/statuses.ts';
import type { GetTMnDocumentsQueryVariables } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import type { Filters } from '../../ui/lists/filters.ts';
import { needsApproval } from '../approval/verdict.ts';

type Variables = GetTMnDocumentsQueryVariables;

/** The filters of a type's list, as they are set. */
export interface ArchiveValues {
  assignedToMe?: boolean;
  classification?: Pick<Classification, 'anQid' | 'acType'>;
  invoiceNumber?: string;
  total?: string;
  unpaid?: true;
}

/** The documents of the type that the user sees at all, and their order. A list for approval begins with the oldest. */
export const archiveLimits = (type: DocumentType): Variables => ({
  documentTypeId: type.id,
  sortDirection: needsApproval(type) ? 'ASC' : 'DESC',
  dmsAcStatusIn: readStatuses(type.dmsAcStatusIn),
});

/** The filters of a type's list. A queue is always shown whole, also documents that are assigned to others. */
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
    invoiceNumber: {
      label: byKey('invoice_number'),
      text: (value) => value,
      choose: typed('invoiceNumber', 'invoice_number'),
      condition: (number) => ({ where: fieldContains('acDoc1', number) }),
    },
    total: {
      label: byKey('total_gross'),
      text: (value) => value,
      choose: typed('total', 'total_gross'),
      condition: (total) => ({ where: totalContains(total) }),
    },
    unpaid: {
      label: byKey('showOnlyUnpaidDMSDocuments'),
      choose: ({ unpaid }) => ({ unpaid: unpaid ? undefined : true }),
      condition: (onlyUnpaid) => ({ where: onlyUnpaid && isUnpaid }),
    },
  };
}

const typed =
  <Name extends 'invoiceNumber' | 'total'>(name: Name, label: 'invoice_number' | 'total_gross') =>
  async (values: ArchiveValues) => {
    const text = await showManualInputDialog(byKey(label), { baseValue: values[name], lines: 1 });
    return text === undefined ? undefined : { [name]: enteredIn(text) };
  };
