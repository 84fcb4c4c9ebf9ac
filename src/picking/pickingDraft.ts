import type { Article } from '../articles/article.ts';
import type { ScannedArticle } from '../articles/scannedQuantity.ts';
import type { DraftBase } from '../documents/drafts/draft.ts';
import type { PickedSerial } from '../documents/drafts/draftLine.ts';
import { lineBytes, type PackedDraft, packed } from '../documents/drafts/packedDraft.ts';
import { baseFields } from '../documents/drafts/storedDraft.ts';
import type { THeOrderFragmentFragment_acConsigneeNavigation } from '../server/types.generated.ts';
import { date, flag, list, needed, number, object, record, text, whole, withDefault } from '../storage/drafts/storedForms.ts';

/** What comes in was in no stock before. */
type ReceivedSerial = Pick<PickedSerial, 'serialNumber' | 'quantity' | 'createdAt'>;

/** One line of the order that is being picked. */
export interface PickingLine {
  /** The line's number in the order. */
  readonly id: number;
  readonly code: string;
  readonly name: string;
  /** How much is left to dispatch. */
  readonly totalCount: number;
  readonly totalScanned: number;
  readonly barcodes: readonly string[];
  readonly hasQuantityInCode: boolean;
  readonly decimalPlacesInCode: number;
  readonly skipped: boolean;
  readonly confirmed: boolean;
  /** The line that is picked now; at most one is. */
  readonly focused: boolean;
  /** In the issuing warehouse, with what is reserved for this order. */
  readonly stockAvailable: number;
  /** One of its codes was scanned, or it needs no scanning. */
  readonly scannedAtLeastOnce: boolean;
  readonly warehousePosition?: string;
  readonly originalRebate1: number;
  readonly originalRebate2: number;
  readonly originalRebate3: number;
  readonly originalPrice: number;
  readonly originalPackQuantity: number;
  readonly originalNote?: string;
  /** No more may be picked than there is in stock. */
  readonly mustBeInStock: boolean;
  /** The article's unit, weight and packages, by which a scan of it is understood. */
  readonly article?: ScannedArticle & Partial<Pick<Article, 'acSerialNo' | 'acColumnNavigation'>>;
  /** Those of goods that come in, as their labels name them. */
  readonly serials?: readonly ReceivedSerial[];
  /** The numbers of pallets whose goods were counted by their labels. */
  readonly pallets?: readonly string[];
  /** The order got this line, or more of it, after its picking had begun. */
  readonly isRaised?: boolean;
  /** How much more than is open was picked when the worker read so last. */
  readonly toldExcess?: number;
}

/** An order that is being picked by scanning. */
export interface PickingDraft extends DraftBase {
  readonly consignee?: string;
  readonly receiver?: string;
  readonly receiverName?: string;
  readonly receiverAddress?: string;
  /** The key of the order. */
  readonly ackey?: string;
  readonly uid?: string;
  /**
   * When the request of a conclusion has ended that got no answer. Other drafts note it as `triedAt`, and can't be deleted in a list; there the server
   * is asked first what came of a picking, since its order may be gone.
   */
  readonly lastTryEndedAt?: string;
  readonly deadlineDays?: number;
  readonly acDelivery?: string;
  readonly acPayMethod?: string;
  readonly acPayMethodName?: string;
  readonly acPayMethodFiscalGroup?: string;
  readonly warehouse?: string;
  readonly receivingWarehouse?: string;
  /** The character that selected some of the order's lines. */
  readonly modifierChar?: string;
  /** The ERP has ended the order, and the worker picks the rest of it all the same. */
  readonly isEnded?: boolean;
  /** None until the order has been loaded. */
  readonly items?: readonly PickingLine[];
  readonly consigneeObject?: THeOrderFragmentFragment_acConsigneeNavigation;
}

const pickingLineForm = record<PickingLine>({
  id: needed(whole),
  code: needed(text),
  name: needed(text),
  totalCount: needed(number),
  totalScanned: needed(number),
  barcodes: needed(list(text)),
  hasQuantityInCode: needed(flag),
  decimalPlacesInCode: needed(whole),
  skipped: needed(flag),
  confirmed: needed(flag),
  focused: withDefault(flag, () => false),
  stockAvailable: needed(number),
  scannedAtLeastOnce: needed(flag),
  warehousePosition: text,
  originalRebate1: needed(number),
  originalRebate2: needed(number),
  originalRebate3: needed(number),
  originalPrice: needed(number),
  originalPackQuantity: needed(number),
  originalNote: text,
  mustBeInStock: needed(flag),
  article: object(),
  serials: list(record<ReceivedSerial>({ serialNumber: needed(text), quantity: needed(number), createdAt: needed(date) })),
  pallets: list(text),
  isRaised: flag,
  toldExcess: number,
});

const { note, ...base } = baseFields;

export const pickingDraftForm = record<PickingDraft>({
  ...base,
  consignee: text,
  receiver: text,
  receiverName: text,
  receiverAddress: text,
  ackey: text,
  note,
  uid: text,
  lastTryEndedAt: date,
  deadlineDays: whole,
  acDelivery: text,
  acPayMethod: text,
  acPayMethodName: text,
  acPayMethodFiscalGroup: text,
  warehouse: text,
  receivingWarehouse: text,
  modifierChar: text,
  isEnded: flag,
  items: list(pickingLineForm),
  consigneeObject: object(),
});

export const packedPicking = ({ items, ...header }: PickingDraft): PackedDraft =>
  packed(pickingDraftForm.write(header) as object, { items: items?.map((line) => bytesOfLine(line)) });

const bytesOfLine = lineBytes(pickingLineForm);
