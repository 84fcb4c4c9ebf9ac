import type { Material, PickedMaterial } from './pickedMaterial.ts';
import { stockOf } from './pickedMaterial.ts';

/** A material as it stands in the form. */
export interface MaterialEntry {
  material: Pick<Material, 'acIdent' | 'acName' | 'acUm'>;
  /** Known of a material that was just picked. */
  stock?: number;
  /** Empty: it has none any more. */
  acSerialNo?: string | null;
  /** The user may call it otherwise than the article. */
  name: string;
  quantity: string;
  note: string;
}

export const newMaterial = ({ material, acSerialNo }: PickedMaterial): MaterialEntry => ({
  material,
  stock: stockOf(material),
  acSerialNo,
  name: material.acName?.trim() ?? '',
  quantity: onePiece,
  note: '',
});

const onePiece = '1,00';

/** Another material in the same line. A name that is the user's own stays; a serial number means one piece. */
export function withPickedMaterial(before: MaterialEntry, picked: PickedMaterial): Partial<MaterialEntry> {
  const { material, stock, acSerialNo, name } = newMaterial(picked);
  const hasOwnName = before.name.trim() !== (before.material.acName?.trim() ?? '');
  return {
    material,
    stock,
    acSerialNo: acSerialNo ?? '',
    name: hasOwnName ? before.name : name,
    ...(acSerialNo && { quantity: onePiece }),
  };
}
