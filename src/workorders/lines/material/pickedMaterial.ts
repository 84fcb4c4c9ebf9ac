import { type Barcode, otherForms, serialNumbersOn } from '../../../scanning/codes/barcode.ts';
import { handledQuery, toldByCaller } from '../../../server/handled.ts';
import type { WorkOrderMaterialsPagedQuery_tHeSetItemPaged_nodes } from '../../../server/types.generated.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import type { DocumentType } from '../../../session/user.ts';
import { sum } from '../../../text/round.ts';
import { byKey } from '../../../text/texts.ts';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { FindWorkOrderMaterialByBarcodeQuery } from '../../lookups.generated.ts';

export type Material = Omit<WorkOrderMaterialsPagedQuery_tHeSetItemPaged_nodes, 'acSetOfItem'>;

/** Material that was taken from the warehouse; of goods with serial numbers, the very piece. */
export interface PickedMaterial {
  material: Material;
  acSerialNo?: string | null;
}

/** How much lies in the warehouse. */
export const stockOf = ({ tHeStock }: Pick<Material, 'tHeStock'>) => sum(withoutNulls(tHeStock).map(({ anStock }) => anStock));

/** Asks which piece it is, unless there is only one, or its label has told it already. Nothing when the user closes the question. */
export async function pickPiece(material: Material, label?: Barcode): Promise<PickedMaterial | undefined> {
  const pieces = withoutNulls(material.tHeStockSerialNos);
  if (!pieces.length) return { material };
  const [labelled] = (label ? serialNumbersOn(label) : []).flatMap(
    (number) => pieces.find(({ acSerialNo }) => acSerialNo?.trim() === number) ?? [],
  );
  const piece =
    labelled ??
    (pieces.length > 1
      ? await showOptionPicker(byKey('pick_serial_number'), pieces, ({ acSerialNo }) => acSerialNo, {
          mapToSubtitle: ({ acWarehouse }) => acWarehouse,
        })
      : pieces[0]);
  return piece && { material, acSerialNo: piece.acSerialNo };
}

/** The material in the warehouse of this document type that has the scanned code. Most is found as it was scanned. A look-up that fails throws. */
export async function materialByCode(code: Barcode, { warehouseName }: DocumentType): Promise<Material | undefined> {
  const find = async (barcode: string) => {
    const variables = { barcode, warehouse: warehouseName ?? '' };
    const { singleTHeSetItemExtItemSubj: found } = await handledQuery(FindWorkOrderMaterialByBarcodeQuery, variables, toldByCaller);
    return found?.acIdentNavigation ?? undefined;
  };
  const scanned = code.articleNumber ?? code.gtin;
  return (await find(scanned)) ?? (await Promise.all(otherForms(scanned).map(find))).find((other) => other);
}
