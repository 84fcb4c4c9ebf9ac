import type { DocumentType } from '../session/user.ts';
import { open } from '../ui/navigation.tsx';
import { showNotAvailable } from '../ui/notAvailable.ts';

/** What lies in the warehouse of a document type; where it names none, the user picks one. */
export async function openStock({ type }: { type: DocumentType }): Promise<void> {
  if (type.functionality === 'FIXED_ASSETS') return open('fixedAssets', { type });
  if (type.functionality === 'QOJ_INVOICE') return showNotAvailable();
  const fixed = type.warehouseViewFixedAcSubject ?? type.warehouseName;
  const warehouse = fixed || (await open('warehousePicker'))?.acSubject;
  if (warehouse) await open('stock', { type, warehouse });
}
