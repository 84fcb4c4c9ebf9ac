import type { Article } from '../../../articles/article.ts';
import type { Barcode } from '../../../scanning/codes/barcode.ts';
import { refuseScan } from '../../../scanning/scans.ts';
import {
  cutSerial,
  fieldKind,
  fieldName,
  missingFields,
  type SerialField,
  type SerialTexts,
  serialFields,
} from '../../../serialNumbers/serialFields.ts';
import {
  addComposed,
  addSerial,
  isComplete,
  meantSerial,
  missingQuantity,
  noSerials,
  noTexts,
  type SerialChange,
  type SerialRules,
  withCount,
} from '../../../serialNumbers/serialNumbers.ts';
import { obviousSerial, takesSerialsByHand } from '../../../serialNumbers/serialsInDraft.ts';
import { sum } from '../../../text/round.ts';
import { byKey } from '../../../text/texts.ts';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import { articleByCode, withAnyStock } from '../../articlePicker/articleByCode.ts';
import type { EditedLine } from '../../drafts/draftLine.ts';
import { isMoved, needsSerials, rulesInDocument } from '../decisions.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';
import { toldFields } from '../scanning/labels.ts';
import { isFilledByPallets } from '../scanning/pallets.ts';
import { withNewBatch } from '../serialsInStock.ts';
import type { DocumentLineInput } from './linePage.ts';

/**
 * The line with its serial numbers: those that its labels told or that need no question; else the user enters them, or sees those that it has.
 * Nothing when the user left without all of them.
 */
export async function withSerialNumbers(
  line: EditedLine,
  document: DocumentLineInput['document'],
  texts: SerialTexts = {},
): Promise<EditedLine | undefined> {
  const { type } = document;
  const draft = document.now();
  const { article, entered } = line;
  if (!article) return line;
  const now = new Date();
  const warehouse = effectiveWarehouse(draft, type);
  const rules = rulesInDocument(line, document);
  // The quantity may have been changed since they were entered.
  const checked = line.serials ? { ...line, serials: withCount(line.serials, rules) } : line;
  const told = checked.serials?.quantityReached ? undefined : toldSerials(checked, article, texts, rules, now);
  if (told?.quantityReached) return { ...line, serials: told };
  const stored = draft.items.find(({ number }) => number === line.number);
  // Who opens a line again may want to correct them.
  const isOpenedAgain = !!line.serials?.serials.length && line.serials === stored?.serials;
  const areNeeded = needsSerials(isOpenedAgain ? { ...line, serials: undefined } : checked, document);
  const isScanned = Object.keys(texts).length > 0;
  // Where the ERP chooses them, labels count all the same.
  const isTaken = areNeeded || (isScanned && !checked.serials?.quantityReached && isMoved(line, document));
  const takesStock = isTaken && rules.direction === 'output';
  const obvious = takesStock ? obviousSerial(checked, rules, now, texts) : undefined;
  if (obvious) return { ...line, serials: obvious };
  const tried = takesStock && isScanned ? withMeant(line, texts, rules) : undefined;
  if (tried?.refusal) refuseScan(byKey(tried.refusal, ...(tried.values ?? [])));
  if (!areNeeded) return checked;

  const isHere = stayingHere();
  const missing = missingQuantity(line.serials ?? noSerials, rules);
  const proposed = isComplete(missing, rules) ? entered.quantity : missing;
  const complete = await open('serialNumbers', {
    type,
    line: { ...line, article },
    warehouse,
    rules,
    articleWith: (number) => articleByCode(number, { type: withAnyStock(type), company: document.company, warehouse: '', draft }),
    // What is corrected stays on its pallet.
    pallet:
      isFilledByPallets(document) && entered.quantity > Math.max(0, stored?.entered.quantity ?? 0) ? (draft.pallet ?? null) : undefined,
    // What is scanned next is another batch.
    texts: tried?.refusal ? noTexts : isScanned ? texts : undefined,
    quantity: isScanned || type.transferEnteredItemQuantityToSerialNumber ? Math.abs(proposed) : undefined,
  });
  if (complete) return { ...line, serials: complete };
  // They were all there before, and the user has only looked at them.
  return checked.serials?.quantityReached && isHere() ? checked : undefined;
}

/** With the serial number that labels mean, if it can be only one. */
function withMeant({ article, entered }: EditedLine, texts: SerialTexts, rules: SerialRules): SerialChange | undefined {
  const meant = meantSerial(article ? serialFields(article) : [], texts, rules);
  return meant === undefined ? undefined : addSerial(noSerials, meant, entered.quantity, rules, new Date());
}

/** The line's article, if what labels told came into stock after it was looked up. */
export async function renewedArticle(line: EditedLine, document: DocumentLineInput['document'], texts: SerialTexts = {}) {
  if (!isMoved(line, document)) return;
  return withNewBatch({ ...line, problem: withMeant(line, texts, rulesInDocument(line, document)) }, document);
}

function toldSerials({ serials = noSerials }: EditedLine, article: Article, texts: SerialTexts, rules: SerialRules, now: Date) {
  const fields = serialFields(article);
  if (!Object.keys(texts).length || missingFields(fields, texts).length) return;
  return addComposed(serials, fields, texts, missingQuantity(serials, rules), rules, now).serials;
}

/** What a label tells of goods that leave can be a part of their number. The stock knows the rest, unless several there say the same. */
function withStocked(fields: readonly SerialField[], texts: SerialTexts, rules: SerialRules): SerialTexts {
  if (rules.direction === 'input' || !Object.keys(texts).length || !missingFields(fields, texts).length) return texts;
  const meant = meantSerial(fields, texts, rules);
  return meant === undefined ? texts : cutSerial(fields, meant);
}

/**
 * The serial numbers of an open line after so much more of it was scanned. That much has what its own label tells, the rest what the one told with which
 * the line was opened (`texts`), and so has what comes later, until a label tells anything else. Nothing where labels don't matter.
 */
export function withScannedSerials(
  line: EditedLine,
  label: Barcode,
  quantity: number,
  document: DocumentLineInput['document'],
  texts: SerialTexts = {},
): (Partial<SerialChange> & { texts?: SerialTexts }) | undefined {
  const { article, serials } = line;
  if (!article || !label.elements || !isMoved(line, document)) return;
  const rules = rulesInDocument(line, document);
  const { fields, texts: told } = toldFields({ scanned: [label], article }, rules, takesSerialsByHand(document.type));
  if (!fields.length && !Object.keys(told).length) return;
  // Its date needn't stand on each label. But two batches can have the same one.
  const tellsMore = !fields.length || fields.some((field) => fieldKind(field) !== 'date' && told[fieldName(field)]);
  const isSame = tellsMore && Object.entries(told).every(([name, text]) => text === texts[name]);
  const rulesBefore = { ...rules, quantity: sum([rules.quantity, -quantity]) };
  const toldBefore = withStocked(fields, texts, rules);
  const whole = isSame ? toldBefore : withStocked(fields, told, rules);
  const before =
    (missingQuantity(serials ?? noSerials, rulesBefore) && toldSerials(line, article, toldBefore, rulesBefore, new Date())) || serials;
  const isWhole = !missingFields(fields, whole).length;
  const change = isWhole ? addComposed(before ?? noSerials, fields, whole, quantity, rules, new Date()) : { serials: before };
  return { ...change, texts: isSame ? texts : undefined };
}
