import { liesIn } from '../articles/availability.ts';
import type { Warehouse } from '../customers/customer.ts';
import { isCreditNote } from '../documents/documentTypes.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import {
  articleCode,
  byTimeOfEntry,
  type DraftLine,
  type EditedLine,
  isSameArticle,
  type LineSerials,
  type NewLine,
} from '../documents/drafts/draftLine.ts';
import { linesWithSameArticle } from '../documents/drafts/lines.ts';
import { wasDelivered } from '../documents/drafts/reservedGoods.ts';
import { comesBackUncounted } from '../documents/drafts/returnedLines.ts';
import type { DocumentType } from '../session/user.ts';
import { type SerialTexts, serialFields } from './serialFields.ts';
import {
  bringsSerials,
  freeQuantity,
  isSerialKind,
  missingQuantity,
  noSerials,
  noTexts,
  type SerialRules,
  serialRules,
  stockedWith,
  withPickedSerial,
} from './serialNumbers.ts';

/** How the serial numbers of one line of a document are entered: what its other lines take is no longer free. */
export const rulesInDraft = (
  draft: Pick<Draft, 'items' | 'replacedSerials' | 'returnable' | 'negateValues'>,
  line: EditedLine,
  type: DocumentType,
  warehouse?: Warehouse,
): SerialRules => ({
  ...serialRules(line, type, warehouse),
  // Nothing tells which ones were sold.
  ...((isCreditNote(type) ? line.entered.quantity > 0 : comesBackUncounted(draft, line)) && { direction: 'input' }),
  taken: serialsElsewhere(draft, line),
  givenBack: [
    ...(draft.replacedSerials?.filter((serial) => serial.article === articleCode(line) && liesIn(serial.warehouse, warehouse?.acSubject)) ??
      []),
    ...soldSerials(draft, line),
  ],
});

/** The serial numbers of an article that comes back. They are known, but nothing of them is in stock before that. */
const soldSerials = ({ returnable = [] }: Pick<Draft, 'returnable'>, line: EditedLine) =>
  returnable
    .filter((source) => isSameArticle(source, line))
    .flatMap(({ serials }) => serials?.serials.map(({ serialNumber }) => ({ serialNumber, quantity: 0 })) ?? []);

/** The serial numbers of the other lines with the same article. */
const serialsElsewhere = (draft: Pick<Draft, 'items'>, line: EditedLine) =>
  linesWithSameArticle(draft, line).flatMap(({ serials }) => serials?.serials ?? []);

/**
 * The serial number that a line can take without asking: the only one in stock, or the one that was picked last for another line of the
 * same article. Nothing when there is none, or not enough of it. Where labels have told something of it (`texts`), no other one is taken.
 */
export function obviousSerial(line: NewLine, rules: SerialRules, now: Date, texts: SerialTexts = noTexts): LineSerials | undefined {
  const { article, serials, entered } = line;
  const { quantity } = entered;
  // Goods that come back aren't in stock.
  if (serials?.serials.length || quantity < 0) return;
  const told = article && Object.keys(texts).length ? stockedWith(serialFields(article), texts, rules) : undefined;
  const isMeant = (serialNumber: string | null) => !told || told.includes(serialNumber ?? '');
  const [only, ...others] = rules.stock.filter(({ acSerialNo }) => isMeant(acSerialNo));
  const taken = rules.taken?.filter(({ serialNumber }) => isMeant(serialNumber));
  const stock = others.length ? taken?.toSorted(byTimeOfEntry).at(-1)?.stock : only;
  return stock && freeQuantity(stock, rules) >= quantity ? withPickedSerial(noSerials, stock, quantity, rules, now) : undefined;
}

type SerialSettings = Pick<DocumentType, 'adminSerialNumbersAreNotAutomated' | 'quantityDecimalPlaces'>;

/** The draft in which each line says again whether its serial numbers make up its quantity, which may have changed since. */
export function withCheckedSerials(
  draft: Draft,
  { adminSerialNumbersAreNotAutomated, quantityDecimalPlaces: decimals }: SerialSettings,
): Draft {
  if (!adminSerialNumbersAreNotAutomated) return draft;
  const checked = (line: DraftLine): DraftLine => {
    const { article, entered, serials } = line;
    if (!serials) return line;
    if (article?.acSerialNo?.trim() === 'N') return { ...line, serials: undefined };
    const quantityReached = missingQuantity(serials, { quantity: entered.quantity, decimals }) === 0;
    return { ...line, serials: { ...serials, quantityReached } };
  };
  return { ...draft, items: draft.items.map(checked) };
}

/** The line in another warehouse. Goods that leave have other serial numbers there. */
export function withMovedSerials<T extends NewLine>(line: T, type: DocumentType): T {
  const { entered, serials } = line;
  const comesBack = isCreditNote(type) ? entered.quantity > 0 : entered.quantity < 0;
  if (!serials || comesBack || bringsSerials(type)) return line;
  return { ...line, serials: type.adminSerialNumbersAreNotAutomated ? noSerials : undefined };
}

/** Whether people enter the serial numbers in documents of this type. New prices need none. */
export const takesSerialsByHand = ({ adminSerialNumbersAreNotAutomated, functionality }: DocumentType): boolean =>
  !!adminSerialNumbersAreNotAutomated && functionality !== 'PRICE_CHANGE_RECORDS';

/** Whether a line should name its serial numbers, and has none. What takes another document's place, or takes it back, has those that this one had. */
export const isUnnumbered = (
  { article, entered, serials }: DraftLine,
  { negateValues, updateExisting }: Draft,
  type: DocumentType,
): boolean =>
  takesSerialsByHand(type) && !negateValues && !updateExisting && !serials && entered.quantity !== 0 && isSerialKind(article?.acSerialNo);

/** Whether serial numbers of a line are still to be entered. Nobody can choose what the warehouse doesn't have. */
export function lacksSerials(line: DraftLine, draft: Draft, type: DocumentType, warehouse: Warehouse | undefined): boolean {
  if (wasDelivered(draft, line, type)) return false;
  if (line.serials) return !line.serials.quantityReached;
  if (!isUnnumbered(line, draft, type)) return false;
  const rules = rulesInDraft(draft, line, type, warehouse);
  return rules.direction === 'input' || rules.stock.some((stock) => freeQuantity(stock, rules) > 0);
}
