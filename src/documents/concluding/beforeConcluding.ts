import { lacksSerials, takesSerialsByHand, withCheckedSerials } from '../../serialNumbers/serialsInDraft.ts';
import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import type { Refusal } from '../../text/refusal.ts';
import { sum } from '../../text/round.ts';
import { truthy } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { validate } from '../../text/validator.ts';
import { entryProblem } from '../arbitraryFields/entryValues.ts';
import { asksForMoney, isBill, isHiddenElement, showsTotals, warehouseRequiredKey } from '../documentTypes.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode, type DraftLine, sourceOf } from '../drafts/draftLine.ts';
import { quantityOf } from '../drafts/lines.ts';
import { expectedCodes, isInactiveSource, shadowsByArticle } from '../drafts/shadowLines.ts';
import { lacksPresetPayMethod } from '../editor/header/payMethod.ts';
import { effectiveWarehouse } from '../editor/opening/newDraft.ts';
import { nameWithCode } from '../lists/parts.ts';
import { lineAmounts } from '../prices/lineAmounts.ts';

// The checks of a document that is to be concluded. All of them come before anybody pays.

/** Why a document can't be concluded, and where in the editor to mend it. */
interface Obstacle extends Refusal {
  tab: 'header' | 'lines';
  /** The first line that it is about. */
  line?: DraftLine;
}

export function obstacle(draft: Draft, type: DocumentType): Obstacle | undefined {
  const inHeader = headerProblem(draft, type);
  if (inHeader) return { refusal: inHeader, tab: 'header' };
  if (draft.items.length === uncounted(draft).length) return { refusal: 'document_must_have_items', tab: 'lines' };
  return missingSerials(draft, type);
}

function headerProblem(draft: Draft, type: DocumentType): Refusal['refusal'] | undefined {
  if (type.showPaymentMethod && !truthy(draft.acPayMethod)) return 'select_payment_method';
  // The tax office wants to know it, also where no user sees it.
  if (type.mustFiscalize && lacksPresetPayMethod(draft, type)) return 'payment_method_not_loaded';
  if (type.showDeliveryMethod && !truthy(draft.acDelivery)) return 'select_delivery_method';
  if (!truthy(draft.warehouse?.acSubject)) return warehouseRequiredKey(type);
  if (type.functionality === 'TRANSFER' && draft.customer?.acSubject?.trim() === draft.warehouse?.acSubject?.trim())
    return 'select_two_different_warehouses';
  if (type.functionality === 'WOEX' && !((draft.woexItemProducedQuantity ?? 0) > 0)) return 'enter_produced_quantity';
  const hasEmail = type.showContactEmailEntry && !isHiddenElement('contact-email-field', type.hideDocumentElements);
  if (hasEmail && validate({ email: true }, draft.contactEmail)) return 'enter_a_valid_email';
  return entryProblem(draft, type);
}

/** A quantity may have changed since the serial numbers were entered. */
function missingSerials(draft: Draft, type: DocumentType): Obstacle | undefined {
  if (!takesSerialsByHand(type)) return;
  const { items } = withCheckedSerials(draft, type);
  const warehouse = effectiveWarehouse(draft, type);
  const places = items.flatMap((line, index) => (lacksSerials(line, draft, type, warehouse) ? index : []));
  const [first] = places;
  if (first === undefined) return;
  const values = [places.map((place) => place + 1).join(', ')];
  return { refusal: 'serial_numbers_not_filled_for_items: x', values, tab: 'lines', line: draft.items[first] };
}

/** The copied lines that came without a quantity, as their pair of document types wants it, and have none yet. */
const uncounted = ({ items, sources = [] }: Draft) =>
  sources.some(({ presetQuantity }) => presetQuantity === 0) ? items.filter((line) => sourceOf(line) && !line.entered.quantity) : [];

/** Something that the source documents expect is missing. */
export function lacksExpected(draft: Draft): boolean {
  if (uncounted(draft).length) return true;
  const entered = groupBy(draft.items, expectedCodes(draft));
  return [...shadowsByArticle(draft)].some(([code, shadows]) => sum([quantityOf(shadows), -quantityOf(entered.get(code) ?? [])]) > 0);
}

/** Names the delivered goods that a bill leaves out: their article isn't sold any more, so nobody would pay for them. */
export function unbilledGoods({ sources = [], shadowItems = [], customer }: Draft, type: DocumentType): string[] {
  // What came with a transfer was delivered to nobody yet.
  if (!isBill(type) || !sources.some(({ kind, hasNoTerms }) => kind === 'Move' && !hasNoTerms)) return [];
  const unbilled = shadowItems.filter((line) => isInactiveSource(line) && lineAmounts(line, customer, type).line.total);
  return naming('delivered_goods_x_are_not_billed', unbilled);
}

/**
 * Names what was entered for a customer and costs nothing because nobody has set a price. Copied lines were agreed, but for those of a transfer, and a
 * gift has a rebate.
 */
export function unpricedGoods({ items, sources = [], customer }: Draft, type: DocumentType): string[] {
  if (!showsTotals(type) || !asksForMoney(type) || type.pantheonDirection === 'IN') return [];
  const isTransferred = sources.some(({ hasNoTerms }) => hasNoTerms);
  const isFree = (line: DraftLine) => {
    const { rebate, unit } = lineAmounts(line, customer, type);
    return !unit.priceBeforeRebate && rebate < 100;
  };
  const unpriced = items.filter((line) => (isTransferred || !sourceOf(line)) && line.entered.quantity > 0 && isFree(line));
  return naming('goods_x_have_no_price', unpriced);
}

const naming = (key: TextKey, lines: readonly DraftLine[]) =>
  lines.length ? [byKey(key, [...new Set(lines.map((line) => nameWithCode(line.article?.acName, articleCode(line))))].join('\n'))] : [];
