import type {
  THeMoveWorkOrdersPagedQuery_tHeMovePagedParametrizedDto_nodes,
  WorkOrderDeviceHistoryQuery_tHeMovePaged_nodes,
} from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatDate } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';

export type ListedWorkOrder = WorkOrderDeviceHistoryQuery_tHeMovePaged_nodes &
  Partial<Pick<THeMoveWorkOrdersPagedQuery_tHeMovePagedParametrizedDto_nodes, 'acFieldSF'>>;

interface Labelled {
  label: string;
  text: string;
  date?: string;
}

const trimmed = (text: string | null | undefined) => text?.trim() ?? '';

/** The parties of a work order. Customer and recipient are both named only when they are two. */
export function partiesOf({ acFieldSA, acIssuer, acPrsn3 }: Pick<ListedWorkOrder, 'acFieldSA' | 'acIssuer' | 'acPrsn3'>): Labelled[] {
  const customer = { label: byKey('customer'), text: trimmed(acIssuer) };
  const parties = truthy(acFieldSA)
    ? [{ label: byKey('bearer'), text: acFieldSA.trim() }, customer]
    : [{ label: byKey('recipient'), text: trimmed(acPrsn3) }, ...(trimmed(acIssuer) === trimmed(acPrsn3) ? [] : [customer])];
  return parties.filter(({ text }) => text);
}

/** The documents that it is linked with, by their names at this company. */
export function linksOf(workOrder: ListedWorkOrder, type: Partial<DocumentType> | undefined): Labelled[] {
  const { acDoc1, acDoc2, adDateDoc1, adDateDoc2, acFieldSF } = workOrder;
  const fieldSF = trimmed(type?.acFieldSFLabel);
  return [
    { label: type?.acLinkDocName1?.trim() || byKey('acDoc1'), text: trimmed(acDoc1), date: formatDate(adDateDoc1) },
    { label: type?.acLinkDocName2?.trim() || byKey('acDoc2'), text: trimmed(acDoc2), date: formatDate(adDateDoc2) },
    { label: fieldSF, text: fieldSF && trimmed(acFieldSF), date: formatDate(adDateDoc2) },
  ].filter(({ text }) => text);
}
