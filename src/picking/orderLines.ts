import { available, liesIn } from '../articles/availability.ts';
import { bringsSerials, isSerialKind } from '../serialNumbers/serialNumbers.ts';
import type { PickingOrderQuery } from '../server/types.generated.ts';
import type { DocumentType } from '../session/user.ts';
import { valueNamed } from '../text/records/valueNamed.ts';
import { roundToSensible } from '../text/round.ts';
import { codesIn, concat, truthy } from '../text/strings.ts';
import type { PickingDraft, PickingLine } from './pickingDraft.ts';

export type PickedOrder = NonNullable<PickingOrderQuery['singleTHeOrder']>;
export type OrderLine = NonNullable<NonNullable<PickingOrderQuery['tHeOrderItem']>[number]>;

/** The quantity of an order's line that is still to be dispatched. */
export const openQuantity = ({ anQty, anQtyDispDoc }: Pick<OrderLine, 'anQty' | 'anQtyDispDoc'>) => roundToSensible(anQty - anQtyDispDoc);

/** What makes a line of an order the same as before. Its number alone doesn't: the ERP may give it to another line, and the line another article. */
export const lineKey = (anNo: number, acIdent: string | null) => `${anNo} ${acIdent?.trim() ?? '-'}`;

/** The values that the picking takes from the order's header. */
export const orderHeader = (order: PickedOrder): Partial<PickingDraft> => ({
  consignee: order.acConsignee ?? undefined,
  receiver: order.acReceiver ?? undefined,
  receiverName: order.acReceiverNavigation?.acName2 ?? undefined,
  receiverAddress: address(order.acReceiverNavigation),
  consigneeObject: order.acConsigneeNavigation ?? undefined,
  ackey: order.acKey ?? undefined,
  note: order.acNote ?? undefined,
  acDoc1: order.acDoc1 ?? undefined,
  adDateDoc1: order.adDateDoc1 ?? undefined,
  acDoc2: order.acDoc2 ?? undefined,
  adDateDoc2: order.adDateDoc2 ?? undefined,
  acPayMethod: order.acPayMethod ?? undefined,
  acPayMethodName: order.acPayMethodNavigation?.acName ?? undefined,
  acPayMethodFiscalGroup: order.acPayMethodNavigation?.acFiscalGroup ?? undefined,
  acDelivery: order.acDelivery ?? undefined,
});

const address = (receiver: PickedOrder['acReceiverNavigation']) =>
  concat(
    [receiver?.acAddress, receiver?.acPost, receiver?.acPostNavigation?.acName].map((text) => text?.trim()),
    ', ',
  ) ?? '';

/** A line of the order as it is picked in a warehouse. What was done with it already, `before`, stays. */
export function pickingLine(
  line: OrderLine,
  { acWarehouse }: PickedOrder,
  { type, warehouse }: { type: DocumentType; warehouse?: string },
  before: PickingLine | undefined,
): PickingLine {
  const article = line.acIdentNavigation;
  const code = line.acIdent ?? ' - ';
  const isService =
    !truthy(type.acSetOfsWhichDontRequireScanningForPicking) && ['S', 'U'].includes(article?.acSetOfItemNavigation?.acType ?? '');
  const needsNoStock = isService || type.functionality === 'WAREHOUSE_RECEIPT';
  const needsNoScan =
    isService ||
    isListed(article?.acSetOfItem, type.acSetOfsWhichDontRequireScanningForPicking) ||
    isListed(article?.acClassif, type.classifsWhichDontRequireScanningForPicking) ||
    isListed(article?.acClassif2, type.classifs2WhichDontRequireScanningForPicking);
  const takesSerials = isSerialKind(article?.acSerialNo) && bringsSerials(type);
  return {
    id: line.anNo,
    code,
    name: line.acName ?? ' - ',
    totalCount: openQuantity(line),
    totalScanned: before?.totalScanned ?? 0,
    barcodes: [
      ...(article?.tHeSetItemExtItemSubj?.map((entry) => entry?.acCode?.trim() ?? '') ?? []),
      ...(type.treatIdentAsBarcode ? [code] : []),
    ],
    hasQuantityInCode: article?.acQtyInCode === 'T',
    decimalPlacesInCode: article?.anQtyInCodeDecPlace ?? 0,
    skipped: before?.skipped ?? false,
    confirmed: before?.confirmed ?? false,
    focused: before?.focused ?? false,
    stockAvailable: roundToSensible(available(article ?? undefined, type, liesIn(acWarehouse, warehouse) ? line.anReserved : 0)),
    scannedAtLeastOnce: isService || (before?.scannedAtLeastOnce ?? needsNoScan),
    warehousePosition: shelfOf(article, type),
    originalRebate1: line.anRebate1,
    originalRebate2: line.anRebate2,
    originalRebate3: line.anRebate3,
    originalPrice: line.anPrice,
    originalPackQuantity: line.anPackQty,
    originalNote: line.acNote ?? undefined,
    mustBeInStock: !needsNoStock && (article?.acSerialNo === 'N' ? type.adminItemQuantityMustBeInStock : true),
    article: article
      ? {
          acUm: article.acUm,
          acUm2: article.acUm2,
          anDimWeight: article.anDimWeight,
          anUmtoUm2: article.anUmtoUm2,
          acQtyInCode: article.acQtyInCode,
          anQtyInCodeDecPlace: article.anQtyInCodeDecPlace,
          tHeSetItemExtItemSubj: article.tHeSetItemExtItemSubj,
          ...(takesSerials && { acSerialNo: article.acSerialNo, acColumnNavigation: article.acColumnNavigation }),
        }
      : undefined,
    serials: before?.serials,
    pallets: before?.pallets,
    toldExcess: before?.toldExcess,
  };
}

const isListed = (value: string | null | undefined, listed: string | null | undefined) =>
  codesIn(listed, ';').includes(value?.trim() ?? '');

/** Each company keeps the shelf in another field of its articles. */
function shelfOf(article: OrderLine['acIdentNavigation'], { warehousePositionTHeSetItemFieldName: field }: DocumentType) {
  if (!field || !article) return;
  const found = valueNamed(article, field);
  return typeof found === 'string' ? found : undefined;
}
