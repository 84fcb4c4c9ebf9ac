import { kindOf } from '../documents/functionalities.ts';
import type { DocumentType } from '../session/user.ts';
import { open } from '../ui/navigation.tsx';

/** Opens the stock of a document type's warehouse. */
export async function openStock({ type }: { type: DocumentType }): Promise<void> {
  const { warehouse = 'stock' } = kindOf(type.functionality);
  if (warehouse === 'stock') await openWarehouse(type);
  else await open(warehouse, { type });
}

/** The user picks a warehouse if the type names none. */
async function openWarehouse(type: DocumentType) {
  const fixed = type.warehouseViewFixedAcSubject ?? type.warehouseName;
  const warehouse = fixed || (await open('warehousePicker'))?.acSubject;
  if (warehouse) await open('stock', { type, warehouse });
}
