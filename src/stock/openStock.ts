import { kindOf } from '../documents/functionalities.ts';
import type { DocumentType } from '../session/user.ts';
import { open } from '../ui/navigation.tsx';

/** What lies in the warehouse of a document type. */
export async function openStock({ type }: { type: DocumentType }): Promise<void> {
  const { warehouse = 'stock' } = kindOf(type.functionality);
  if (warehouse === 'stock') await openWarehouse(type);
  else await open(warehouse, { type });
}

/** Where the type names no warehouse, the user picks one. */
async function openWarehouse(type: DocumentType) {
  const fixed = type.warehouseViewFixedAcSubject ?? type.warehouseName;
  const warehouse = fixed || (await open('warehousePicker'))?.acSubject;
  if (warehouse) await open('stock', { type, warehouse });
}
