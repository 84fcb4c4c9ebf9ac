import type { Warehouse } from '../../customers/customer.ts';
import type { ItemSerials, NewItem, PickedSerial, StockSerial } from '../../documents/drafts/draftItem.ts';
import type { Refusal } from '../../documents/refusal.ts';
import type { DocumentType } from '../../session/user.ts';
import { writeLocalDateTime } from '../../text/dates.ts';
import { formatNumber } from '../../text/format.ts';
import { roundToSensible, sum } from '../../text/round.ts';
import type { TextKey } from '../../text/texts.ts';
import type { Barcode } from '../codes/barcode.ts';
import { composeSerial, type FieldTexts, fillFromLabels, missingFields, type SerialField } from './serialFields.ts';

/** What decides how the serial numbers of an item are entered. */
export interface SerialRules {
  /** S and E: each serial number is one piece, with S a different one each. K, P and O: it is a batch or a variant of any quantity. */
  kind: string;
  /** Goods that come in bring their serial numbers, goods that go out take those that are in stock. */
  direction: 'input' | 'output';
  /** How much of the item there is. */
  quantity: number;
  decimals: number;
  /** What the document's warehouse has. */
  stock: readonly StockSerial[];
  /** What other lines of the document take of it. */
  taken?: readonly PickedSerial[];
}

type SerialSettings = Pick<DocumentType, 'functionality' | 'serialNumberDirectionIsInput' | 'quantityDecimalPlaces'>;

export function serialRules({ article, entered }: NewItem, type: SerialSettings, warehouse?: Pick<Warehouse, 'acSubject'>): SerialRules {
  const isInput = type.serialNumberDirectionIsInput ?? ['INVENTORY', 'WAREHOUSE_RECEIPT'].includes(type.functionality);
  const place = warehouse?.acSubject?.trim();
  const stock = article?.tHeStockSerialNos?.filter((serial) => serial !== null) ?? [];
  return {
    kind: article?.acSerialNo?.trim() ?? '',
    direction: isInput ? 'input' : 'output',
    quantity: entered.quantity,
    decimals: type.quantityDecimalPlaces,
    stock: place ? stock.filter(({ acWarehouse }) => acWarehouse?.trim() === place) : stock,
  };
}

export const noSerials: ItemSerials = { serials: [], usedSerials: [], quantityReached: false };

/** How much of the item has no serial number yet. Its sign is that of the item's quantity, unless there are too many. */
export function missingQuantity(
  { serials }: Pick<ItemSerials, 'serials'>,
  { quantity, decimals }: Pick<SerialRules, 'quantity' | 'decimals'>,
) {
  const entered = sum(serials.map((serial) => serial.quantity));
  return roundToSensible(roundToSensible(quantity, decimals) - roundToSensible(entered, decimals), decimals);
}

/** The serial numbers after an entry. Where it couldn't be taken as it was, the refusal says why. */
export interface SerialChange extends Partial<Refusal> {
  serials: ItemSerials;
}

/** Enters a serial number. One that is there already gets the quantity added; of one in stock no more is taken than there is. */
export function addSerial(before: ItemSerials, serialNumber: string, quantity: number, rules: SerialRules, now: Date): SerialChange {
  const refuse = (refusal: TextKey, ...values: string[]): SerialChange => ({ serials: before, refusal, values });
  if (!serialNumber.trim()) return refuse('serial_number_cannot_be_empty');
  const entered = before.serials.find((serial) => isSame(serial.serialNumber, serialNumber));
  if (entered && rules.kind === 'S') return refuse('serial_number_already_entered');

  const wanted = sum([entered?.quantity ?? 0, isOnePiece(rules) ? onePiece(rules) : quantity]);
  const serial = entered ?? { serialNumber, quantity: 0, createdAt: writeLocalDateTime(now) };
  if (rules.direction === 'input') return { serials: withSerial(before, { ...serial, quantity: wanted }, rules) };

  const stock = rules.stock.findLast(({ acSerialNo }) => isSame(acSerialNo ?? '', serialNumber));
  if (!stock) return refuse('serial_number_x_not_available', serialNumber);
  // What comes back may well be sold out.
  const available = Math.max(0, freeQuantity(stock, rules));
  const taken = { ...serial, serialNumber: stock.acSerialNo ?? serialNumber, stock, quantity: Math.min(wanted, available) };
  const serials = available || wanted < 0 ? withSerial(before, taken, rules) : before;
  if (wanted <= available) return { serials };
  const [most, asked] = [available, wanted].map((amount) => formatNumber(amount, { decimalDigits: rules.decimals })) as [string, string];
  return { ...refuse('serial_number_x_not_enough_only_y_scanned_z', serialNumber, most, asked), serials };
}

/** Takes this much of a serial number in stock, whatever was taken before. */
export function pickSerial(before: ItemSerials, stock: StockSerial, quantity: number, rules: SerialRules, now: Date): ItemSerials {
  const serialNumber = stock.acSerialNo ?? '';
  if (!quantity) return removeSerial(before, serialNumber, rules);
  const entered = before.serials.find((serial) => isSame(serial.serialNumber, serialNumber));
  return withSerial(before, { createdAt: writeLocalDateTime(now), ...entered, serialNumber, stock, quantity }, rules);
}

export const removeSerial = ({ serials }: ItemSerials, serialNumber: string, rules: SerialRules): ItemSerials =>
  counted(
    serials.filter((serial) => !isSame(serial.serialNumber, serialNumber)),
    rules,
  );

/** Fields that were filled in, perhaps by an earlier label, and the serial numbers that came of them. */
export interface SerialEntry {
  texts: FieldTexts;
  serials: ItemSerials;
}

/**
 * Takes a GS1 label. The one that fills in the last field enters the serial number, for one piece or for all that is missing. The next labels
 * begin anew, so that nothing of one batch gets into the number of another.
 */
export function scanSerial(
  before: SerialEntry,
  label: Barcode,
  fields: readonly SerialField[],
  rules: SerialRules,
  now: Date,
): SerialEntry & SerialChange {
  if (!label.elements) return before;
  const texts = fillFromLabels(fields, [label], before.texts);
  if (missingFields(fields, texts).length) return { ...before, texts };
  const missing = missingQuantity(before.serials, rules);
  if (missing * Math.sign(rules.quantity) <= 0 && !isOnePiece(rules)) return { ...before, texts: {}, refusal: 'serial_numbers_complete' };
  return { texts: {}, ...addSerial(before.serials, composeSerial(fields, texts), missing, rules, now) };
}

/** Such a serial number belongs to one piece. */
export const isOnePiece = ({ kind }: Pick<SerialRules, 'kind'>) => kind === 'S' || kind === 'E';

/** A document that takes goods back has their quantities with a minus. */
const onePiece = ({ quantity }: SerialRules) => (quantity < 0 ? -1 : 1);

/** Fields at the end of a serial number may be filled up with blanks. */
const isSame = (one: string, other: string) => one.trimEnd() === other.trimEnd();

/** What nobody has reserved and no other line takes. */
export function freeQuantity({ acSerialNo, anStock, anReserved }: StockSerial, { taken = [] }: Pick<SerialRules, 'taken'>): number {
  const elsewhere = taken.filter(({ serialNumber }) => isSame(serialNumber, acSerialNo ?? ''));
  return sum([anStock, -anReserved, ...elsewhere.map(({ quantity }) => -quantity)]);
}

function withSerial({ serials }: ItemSerials, changed: PickedSerial, rules: SerialRules): ItemSerials {
  const place = serials.findIndex(({ serialNumber }) => isSame(serialNumber, changed.serialNumber));
  return counted(place < 0 ? [...serials, changed] : serials.with(place, changed), rules);
}

const counted = (serials: readonly PickedSerial[], rules: SerialRules): ItemSerials => ({
  serials,
  usedSerials: serials.filter((serial) => isUsedUp(serial, rules)).map(({ serialNumber }) => serialNumber),
  quantityReached: missingQuantity({ serials }, rules) === 0,
});

/** Such a serial number needs no longer be offered. */
const isUsedUp = ({ stock, quantity }: PickedSerial, rules: SerialRules) =>
  !!stock && (rules.kind === 'S' || (rules.kind === 'K' && quantity === freeQuantity(stock, rules)));
