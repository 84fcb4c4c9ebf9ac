import { forgoScans, refuseScan } from '../../../scanning/scans.ts';
import { useAnswers } from '../../../server/answers.ts';
import { changeToldByCaller, handledMutation } from '../../../server/handled.ts';
import { loaded } from '../../../server/loaded.ts';
import type { GetWorkOrderQuery_workOrder_workMaterial } from '../../../server/types.generated.ts';
import { isAlike, truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { toNumber } from '../../../text/typed.ts';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import { AddWorkOrderMaterialMutation, DeleteWorkOrderMaterialMutation } from '../../lines.generated.ts';
import { WorkOrderMaterialsPagedQuery } from '../../lookups.generated.ts';
import type { LineKind } from '../lineKinds.ts';
import { countedCard, exactQuantity, quantityWithUnit } from '../serviceLines.tsx';
import { MaterialFields } from './MaterialFields.tsx';
import { type MaterialEntry, newMaterial } from './materialEntry.ts';
import { materialByCode, pickPiece } from './pickedMaterial.ts';

type MaterialLine = GetWorkOrderQuery_workOrder_workMaterial;

/** Material that was built in or used up. */
export const materialLines: LineKind<MaterialLine, MaterialEntry> = {
  list: 'workMaterial',
  numberOf: ({ anNo }) => anNo,
  add: 'add_material',
  card(line) {
    const card = countedCard(line);
    return { ...card, figures: [...card.figures, ['serial_number', line.acSerialNo]] };
  },
  overview: 'material_overview',
  details: (line) => [
    ['acIdent', line.acIdent],
    ['acName', line.acName],
    ['anQty', quantityWithUnit(line)],
    ['acNote', line.acNote],
  ],
  moreDetails: ({ acSerialNo }) => [['acSerialNo', acSerialNo]],

  isScanned: true,
  async pick({ type }, scanned) {
    if (!scanned) {
      const picked = await open('materialPicker', { type });
      return picked && newMaterial(picked);
    }
    const isHere = stayingHere();
    const found = await loaded(async () => ({ material: await materialByCode(scanned, type) }));
    if (!isHere()) return void forgoScans([scanned.gtin]);
    if (!found) return;
    const { material } = found;
    if (!material) return void refuseScan(`${scanned.gtin}: ${byKey('no_data')}`);
    const picked = await pickPiece(material, scanned);
    return picked && newMaterial(picked);
  },
  entryOf: ({ acIdent, acName, acUm, acSerialNo, anQty, acNote }) => ({
    material: { acIdent, acName, acUm },
    acSerialNo,
    name: acName ?? '',
    quantity: exactQuantity(anQty),
    note: acNote ?? '',
  }),
  lineOf: ({ material: { acIdent, acName, acUm }, acSerialNo = null, name, quantity, note }) => ({
    acKey: null,
    anNo: 0,
    acIdent,
    acName: truthy(name) ? name.trim() : acName,
    acUm,
    acSerialNo,
    acNote: note,
    anQty: toNumber(quantity) ?? 0,
  }),
  title: () => 'adding_material_title',
  Fields: MaterialFields,
  async save(entry, { now }, line) {
    const { acKey } = now();
    const saved = materialLines.lineOf(entry);
    const { acIdent, acName, anQty: quantity, acNote: note } = saved;
    const data = { acKey, anNo: line?.anNo, acIdent, acName, acSerialNo: entry.acSerialNo, quantity, note };
    const answer = await handledMutation(AddWorkOrderMaterialMutation, { data }, changeToldByCaller).finally(forgetStock);
    return { ...saved, acKey: acKey ?? null, anNo: answer.addWorkOrderMaterial?.anNo ?? 0 };
  },
  cameOf: ({ acIdent, acSerialNo, anQty }, entry) =>
    isAlike(acIdent, entry.material.acIdent) && isAlike(acSerialNo, entry.acSerialNo) && anQty === toNumber(entry.quantity),

  deleteQuestion: 'delete_material_confirm',
  delete: ({ anNo }, acKey) => handledMutation(DeleteWorkOrderMaterialMutation, { acKey, anNo }, changeToldByCaller).finally(forgetStock),
  movesToEnd: true,
};

/** The picker would offer the piece that has just been taken, until the server's answer comes. */
const forgetStock = () => useAnswers.getState().client.removeQueries({ queryKey: [WorkOrderMaterialsPagedQuery.name] });
