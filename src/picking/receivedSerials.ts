import type { Article } from '../articles/article.ts';
import { type DraftLine, emptyLine, type PickedSerial } from '../documents/drafts/draftLine.ts';
import { articleForm } from '../documents/drafts/storedLines.ts';
import { isAddition } from '../documents/editor/scanning/labels.ts';
import type { Barcode } from '../scanning/codes/barcode.ts';
import { fitsFields, missingFields, type SerialTexts, serialFields } from '../serialNumbers/serialFields.ts';
import {
  addComposed,
  isSame,
  missingQuantity,
  noSerials,
  type SerialChange,
  serialRules,
  textsOnLabels,
  withCount,
} from '../serialNumbers/serialNumbers.ts';
import type { CreateGenericDocumentFromAnotherItemDtoInput as SentLine } from '../server/types.generated.ts';
import type { DocumentType } from '../session/user.ts';
import { sum } from '../text/round.ts';
import type { PickingDraft, PickingLine } from './pickingDraft.ts';

// Goods that come in bring the numbers of their pieces and batches, which nobody else knows. For goods that leave the ERP chooses them.

type ReceivedLine = DraftLine & { article: Article; serials: NonNullable<DraftLine['serials']> };

/** A picked line as documents have it. Nothing when its serial numbers aren't taken. */
export function receivedLine({ id, code, name, totalScanned, article: known, serials = [] }: PickingLine): ReceivedLine | undefined {
  if (!known?.acSerialNo) return;
  const article = articleForm.read({ ...known, acIdent: code, acName: name });
  return { number: id, article, entered: { ...emptyLine(article), quantity: totalScanned }, serials: { ...noSerials, serials } };
}

/** What a label tells of the line's serial number. */
export function toldBy(code: Barcode, line: PickingLine): SerialTexts {
  const received = receivedLine(line);
  return received ? textsOnLabels(serialFields(received.article), [code], received.article.acSerialNo) : {};
}

/** Whether it is one more label of the same goods, and not these themselves. */
export const isMoreOf = (code: Barcode, line: PickingLine) => isAddition(code) && Object.keys(toldBy(code, line)).length > 0;

/** Whether goods with several labels have one that wasn't scanned yet. */
export function lacksLabels(line: PickingLine, texts: SerialTexts): boolean {
  const received = receivedLine(line);
  return !!received && missingFields(serialFields(received.article), texts).some(({ gS1Mapping }) => gS1Mapping?.trim());
}

/** The serial numbers that other lines of the order have of the same article. */
export const serialsElsewhere = ({ items = [] }: Pick<PickingDraft, 'items'>, { id, code }: Pick<PickingLine, 'id' | 'code'>) =>
  items.flatMap((other) => (other.id !== id && other.code.trim() === code.trim() && other.serials) || []);

/** The line's serial numbers with the one that labels have told for so much of it. */
export function withTold(
  line: PickingLine,
  texts: SerialTexts,
  quantity: number,
  taken: readonly PickedSerial[] = [],
): Partial<SerialChange> {
  const received = receivedLine(line);
  if (!received || !Object.keys(texts).length) return { serials: received?.serials };
  const rules = serialRules(received, { functionality: 'WAREHOUSE_RECEIPT', serialNumberDirectionIsInput: true, quantityDecimalPlaces: 3 });
  return addComposed(received.serials, serialFields(received.article), texts, quantity, { ...rules, taken }, new Date());
}

/** The line whose quantity was typed. Of weighed goods the last serial number takes what people don't enter, or the ERP would get none of them. */
export function withCountedSerials(line: PickingLine, to: DocumentType): PickingLine {
  const received = line.serials?.length ? receivedLine(line) : undefined;
  return received ? { ...line, serials: withCount(received.serials, serialRules(received, to)).serials } : line;
}

/** Those that weren't sent yet. */
export const withoutSent = (serials: readonly PickedSerial[] | undefined, sent: SentLine['serialNumbers']) =>
  serials?.flatMap((serial) => {
    const booked = sent?.find((other) => other && isSame(other.serialNumber, serial.serialNumber));
    const quantity = sum([serial.quantity, -(booked?.quantity ?? 0)]);
    return quantity > 0 ? { ...serial, quantity } : [];
  });

/** Whether some of the goods have no serial number, or one of which a part is missing. */
export function lacksReceivedSerials(
  { article, entered, serials }: ReceivedLine,
  { quantityDecimalPlaces: decimals }: DocumentType,
): boolean {
  const fields = serialFields(article);
  const isPartial = ({ serialNumber }: PickedSerial) => fields.length > 0 && !fitsFields(fields, serialNumber);
  return missingQuantity(serials, { quantity: entered.quantity, decimals }) !== 0 || serials.serials.some(isPartial);
}
