import type { ReceptionsPagedQuery_tHeSetItemPaged_nodes, VeskWorkOrderReceptionQueryInput } from '../../../server/types.generated.ts';
import { isInDeviceSet, type Reception } from '../reclaimable.ts';

type Article = Omit<ReceptionsPagedQuery_tHeSetItemPaged_nodes, 'acNote'>;

/** Devices can be told apart by a serial number; other things have no field for one. */
export const hasSerialNumber = isInDeviceSet;

/** Something that the customer has brought, as it stands in the form. */
export interface ReceptionEntry {
  article: Article;
  name: string;
  inventoryNumber: string;
  serialNumber: string;
  fault: string;
}

export const newReception = ({ acIdent, acName, acUm, acSetOfItem }: Article): ReceptionEntry => ({
  article: { acIdent, acName, acUm, acSetOfItem },
  name: acName?.trim() ?? '',
  inventoryNumber: '',
  serialNumber: '',
  fault: '',
});

export const receptionEntry = ({ acNote, acSerialNo, _VaInventoryNumber, ...line }: Reception): ReceptionEntry => ({
  ...newReception(line),
  inventoryNumber: _VaInventoryNumber?.trim() ?? '',
  serialNumber: acSerialNo?.trim() ?? '',
  fault: acNote?.trim() ?? '',
});

/** Another article in the same line. Its name comes with it unless the user has written one, and only devices have a serial number. */
export function withReceivedArticle({ article: before, name }: ReceptionEntry, chosen: Article): Partial<ReceptionEntry> {
  const { article, name: itsName } = newReception(chosen);
  return {
    article,
    ...(name.trim() === (before.acName?.trim() ?? '') && { name: itsName }),
    ...(!hasSerialNumber(article) && { serialNumber: '' }),
  };
}

/** With this article no device is taken in: it counts as no piece. */
const nothingBrought = 'S00';

/** A line that is changed keeps its quantity: in the office, several pieces may have been entered. */
export const receptionInput = (
  { article, name, inventoryNumber, serialNumber, fault }: ReceptionEntry,
  acKey: string | undefined,
  line?: Pick<Reception, 'anNo' | 'anQty'>,
) =>
  ({
    ...article,
    acKey,
    acName: name.trim() || article.acName,
    acSerialNo: serialNumber,
    _VaInventoryNumber: inventoryNumber,
    anQty: line?.anQty ?? (article.acIdent?.trim() === nothingBrought ? 0 : 1),
    acNote: fault,
    anNo: line?.anNo,
  }) satisfies VeskWorkOrderReceptionQueryInput;
