import type { Customer } from '../../../customers/customer.ts';
import { SingleTHeSetSubjQuery } from '../../../customers/customers.generated.ts';
import { pickOrder } from '../../../picking/pickOrder.ts';
import { reportError } from '../../../reports/reports.ts';
import { holdScansFor } from '../../../scanning/scans.ts';
import { failureText } from '../../../server/failure.ts';
import { handledQuery, toldByCaller } from '../../../server/handled.ts';
import { currentUser } from '../../../session/session.ts';
import type { DocumentType, DocumentTypePair } from '../../../session/user.ts';
import { asReadableKey } from '../../../text/documentKey.ts';
import type { Refusal } from '../../../text/refusal.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { confirm, showError, showToast } from '../../../ui/dialogs/messages.tsx';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import { withPackageQuantities } from '../../arbitraryFields/lineValues.ts';
import {
  type CopiedHeader,
  deliveredBy,
  linesFromMove,
  linesFromOrder,
  moveFromOrder,
  moveToOrder,
  orderFromMove,
  orderToMove,
  reservedBy,
  type SourceLine,
} from '../../copying/conversion.ts';
import { hasGoods, type SourceDocument } from '../../copying/copyDocuments.ts';
import { objectionToCurrency } from '../../copying/foreignCurrency.ts';
import { pickModifier } from '../../copying/modifierCharacters.ts';
import { contentOf } from '../../copying/sourceContent.ts';
import { hasCustomer, isDeliveryNote, isOwnTransfer, showsPrices } from '../../documentTypes.ts';
import type { SourceContent } from '../../drafts/draft.ts';
import { canBecome, functionalityGroup } from '../../functionalities.ts';
import { readableKey } from '../../readableKey.ts';
import { type Readiness, readyFor } from './beforeOpening.ts';
import { effectiveWarehouse, warehouseWithCode } from './newDraft.ts';
import { openEditor } from './openEditor.ts';
import { beginAgain, type Headed, isReceipt, moveSource, orderSource, type SourceKind, woexSource } from './sources.ts';

/** A new document out of documents that the server has. */
export interface CreateFrom {
  /** The type of the source documents. */
  from: DocumentType;
  acKeys: readonly string[];
  /** The new document's type; without it, that of the sources. */
  to?: DocumentType;
  /** The pair of document types by which the new one is made. */
  pair?: DocumentTypePair;
  /** Which goods of the sources are meant. */
  modifierChar?: string;
  /**
   * The source's customer and warehouses, also where the type has the same for all its documents: repeated, changed and cancelled documents keep
   * theirs.
   */
  preserveParties?: boolean;
  /** It takes back what the source did. */
  negateValues?: boolean;
  /** It takes the place of the source. */
  updateExisting?: boolean;
  /** It stands beside the source that it changes: the server can't put it in that one's place. */
  isSecond?: boolean;
  /** It is like the source, and nothing that happens to that one matters. */
  isRepeated?: boolean;
  /** Order picking in place of the editor. */
  using?: DocumentTypePair['functionality'];
}

/**
 * Asks for what is missing and opens the editor; answers when that is closed. False: it didn't open, and the user knows why, or has gone
 * back.
 */
export const createFrom = (asked: CreateFrom): Promise<boolean> => holdScansFor(() => create(asked));

async function create(asked: CreateFrom): Promise<boolean> {
  const { from, to: type = from, acKeys, using, pair, negateValues } = asked;
  const [acKey] = acKeys;
  if (using === 'PICKING' && acKey && acKeys.length === 1) return pickOrder({ ...asked, acKey, to: type });
  const isHere = stayingHere();
  const updateExisting = asked.updateExisting && from.functionality === type.functionality;
  const isWhole = updateExisting || (!!asked.preserveParties && from.id === type.id);
  const made = await prepare({ ...asked, type, updateExisting, isWhole, isHere }).catch((failure) => {
    reportError(failure);
    return failureText(failure);
  });
  if (!made || !isHere()) return false;
  if (typeof made === 'object' && 'sources' in made)
    return openEditor({ type, pair, negateValues, updateExisting, isSecond: asked.isSecond, ...made });
  await showError(typeof made === 'string' ? made : byKey(made.refusal, ...(made.values ?? [])));
  return false;
}

interface Asked extends CreateFrom {
  /** The new document's. */
  type: DocumentType;
  /** It changes, takes back or repeats its source: that has all that it needs, whatever the type says of documents that are made of others. */
  isWhole: boolean;
  /** Whether the user still waits for it. */
  isHere: () => boolean;
}

/** The values with which the editor opens. */
interface Prepared extends Readiness {
  customer?: Customer;
  consignee?: object;
  fromWarehouse: string;
  sources: SourceDocument[];
  /** What these looked like. */
  contents?: SourceContent[];
}

/** Prepares the new document, or answers why it can't be made; nothing when the user gave up, or knows already. */
async function prepare(asked: Asked): Promise<Prepared | Refusal | string | undefined> {
  const { from, type, acKeys, isWhole, isHere } = asked;
  const make = way(asked);
  if (!make) return { refusal: 'unknown_document_combination' };
  const readiness = await readyFor(type);
  if (!readiness || !isHere()) return;

  const modifierType = [type, from].find(({ showModifierCharacterPicker }) => showModifierCharacterPicker);
  const needsModifier = !isWhole && modifierType && !truthy(asked.modifierChar) && acKeys.length === 1;
  const modifierChar = needsModifier ? await pickModifier(modifierType) : asked.modifierChar?.trim();
  if (needsModifier && !modifierChar) return;

  const made = await make(isWhole ? undefined : modifierChar);
  if (typeof made !== 'object' || 'refusal' in made) return made;
  const sources = await Promise.all(made.sources.map((source) => withPackageSizes(source, type)));
  return { ...readiness, ...made, sources };
}

type Made = Omit<Prepared, keyof Readiness> | Refusal | string | undefined;

/** How documents of one kind become one of another. */
interface Way<Header extends Headed, Line extends Headed>
  extends Pick<SourceKind<Header, Line>, 'headers' | 'lines' | 'asSource' | 'isFinal' | 'hasRest'> {
  /** Turns them into that other kind first. */
  convert?: (header: Header, lines: readonly Line[]) => SourceDocument;
  /** The new document's customer and warehouse, out of the first source document and those that go with it. */
  begin: (headers: readonly Header[]) => CopiedHeader | Refusal;
  /** The type that may have one customer for all its documents. */
  customersOf: DocumentType;
}

/** Some never do. */
function way(asked: Asked): ((modifierChar?: string) => Promise<Made>) | undefined {
  const { from, type, pair } = asked;
  if (!canBecome(from, type)) return;
  const by =
    <Header extends Headed, Line extends Headed>(way: Way<Header, Line>) =>
    (modifierChar?: string) =>
      make(way, { ...asked, modifierChar });
  const again = <Header extends Headed, Line extends Headed>(source: SourceKind<Header, Line>) =>
    by({ ...source, begin: (headers) => beginAgain(source, headers, asked), customersOf: from });

  switch (`${functionalityGroup(from)} to ${functionalityGroup(type)}`) {
    case 'Move to Move':
      return again(moveSource);
    case 'Order to Order':
      // Such as an order to the company's own warehouse, made of a customer's.
      return by({ ...orderSource, begin: (headers) => beginAgain(orderSource, headers, asked), customersOf: type });
    case 'Woex to Woex':
      return again(woexSource);
    case 'Move to Order':
      return by({
        ...moveSource,
        begin: (moves) => moveToOrder(moves, from, type),
        convert: (move, lines) => ({ kind: 'Order', header: orderFromMove(move, type), lines: linesFromMove(lines, pair) }),
        customersOf: type,
      });
    case 'Order to Move':
      return by({
        ...orderSource,
        begin: (orders) => orderToMove(orders, from, type, pair),
        convert: (order, lines) => ({
          kind: 'Move',
          header: moveFromOrder(order, type),
          lines: linesFromOrder(lines, pair, type),
          reserved: reservedBy(order, lines),
        }),
        customersOf: type,
      });
  }
}

async function make<Header extends Headed, Line extends Headed>(way: Way<Header, Line>, asked: Asked): Promise<Made> {
  const { from, type, acKeys, modifierChar, preserveParties, updateExisting, isHere } = asked;
  const headers = await way.headers(asked);
  // A document made without those that the server no longer has would lack something.
  const missing = acKeys.filter((key) => !headers.some(({ acKey }) => acKey === key));
  if (missing.length) return missingText(missing);
  const objection = objectionTo(headers, way, asked);
  if (objection) return objection;
  const beginning = way.begin(headers);
  if ('refusal' in beginning) return beginning;

  const preset = preserveParties ? undefined : way.customersOf.defaultToThisCustomer;
  const customer = await customerOf([preset, beginning.customer].find(truthy), asked);
  if (!isHere() || (!customer && hasCustomer(type))) return;
  const fromWarehouse = beginning.warehouse?.trim() || (await open('warehousePicker'))?.acSubject?.trim();
  if (!fromWarehouse) return;
  const place = effectiveWarehouse({ customer, warehouse: warehouseWithCode(fromWarehouse) }, type)?.acSubject ?? fromWarehouse;
  const [lines, consignee] = await Promise.all([
    way.lines({ ackeys: [...acKeys], warehouse: place, scannedModifierChar: modifierChar }),
    consigneeOf(beginning),
  ]);
  const linesOf = ({ acKey }: Header) => lines.filter((line) => line.acKey === acKey);
  const ended = way.convert ? headers.filter((header) => way.hasRest?.(header, linesOf(header))) : [];
  const question = byKey('order_x_is_ended_make_anyway', ended.map(({ acKey }) => readableKey(acKey)).join(', '));
  if (ended.length && !(isHere() && (await confirm(question)))) return;
  const hasNoTerms = changesHands(asked);
  const isCustomersOrder = !way.convert && functionalityGroup(from) === 'Order' && from.pantheonDirection === 'OUT' && !asked.negateValues;
  const presetQuantity = way.convert && asked.pair?.defaultQuantity;
  const read = (asSource: typeof way.asSource) =>
    headers.map((header) => {
      const source = asSource(header, linesOf(header), asked);
      const reserved = billsDelivered(asked) ? deliveredBy(source.lines) : source.reserved;
      return { ...source, hasNoTerms, isCustomersOrder, presetQuantity, reserved };
    });
  const originals = read(way.asSource);
  const sources = way.convert ? read(way.convert) : originals;
  if (!updateExisting && !sources.some((source) => hasGoods(source, asked)))
    return { refusal: asked.negateValues && sources[0]?.kind === 'Woex' ? 'nothing_was_produced' : 'nothing_to_take_over' };
  const isRepeated = asked.isRepeated && from.functionality === type.functionality;
  const contents = isRepeated ? undefined : originals.map((source) => contentOf(source, asked));
  return { customer, consignee, fromWarehouse, sources, contents };
}

/** Why these documents have to stay as they are, or can't become another one. */
function objectionTo<Header extends Headed, Line extends Headed>(
  headers: readonly Header[],
  { isFinal }: Pick<Way<Header, Line>, 'isFinal'>,
  { type, updateExisting }: Asked,
): Refusal | undefined {
  const company = currentUser()?.companySettings;
  const [foreign] = showsPrices(type) ? headers.flatMap((header) => objectionToCurrency(header, company) ?? []) : [];
  if (foreign) return foreign;
  const final = updateExisting && headers.find((header) => isFinal?.(header));
  return final ? { refusal: 'issued_document_x_stays', values: [asReadableKey(final.acKey, company)] } : undefined;
}

function missingText(acKeys: readonly string[]): string {
  return `${byKey('no_data')}: ${acKeys.map(readableKey).join(', ')}`;
}

async function recordOf(code: string | undefined): Promise<Customer | undefined> {
  const acSubject = code?.trim();
  const found = acSubject ? await handledQuery(SingleTHeSetSubjQuery, { acSubject }, toldByCaller) : undefined;
  return found?.singleTHeSetSubj ?? undefined;
}

/** Nothing when the customer's own record says whether pallets need a label. */
async function consigneeOf({ ssccRequirementCustomer: code }: CopiedHeader): Promise<object | undefined> {
  return code === undefined ? undefined : ((await recordOf(code)) ?? {});
}

/** Whether the goods have left the stock before, where that matters: only what is there can be entered, or its serial numbers are entered by hand. */
const billsDelivered = ({ from, type }: Asked) =>
  isDeliveryNote(from) &&
  type.functionality === 'INVOICES' &&
  (type.adminItemQuantityMustBeInStock || type.articleSearchShowOnlyInStock || type.adminSerialNumbersAreNotAutomated);

/** Whether goods that only went from one of the company's own warehouses to another go to somebody else now, or come from them. */
const changesHands = ({ from, type }: Asked) => isOwnTransfer(from) && !isOwnTransfer(type) && hasCustomer(type);

async function customerOf(code: string | undefined, asked: Asked): Promise<Customer | undefined> {
  const { type, isHere } = asked;
  const named = await recordOf(code);
  // The warehouse where they are doesn't buy them, unless it is a customer's own. A receipt names the one that they came from.
  const isSold = changesHands(asked) && !isReceipt(type);
  const found = isSold && named?.acWarehouse === 'T' && named.acBuyer !== 'T' ? undefined : named;
  if (found || !hasCustomer(type) || !isHere()) return found;
  const hide = showToast(byKey('no_recipient_found_pick_alternative'));
  const picked = await open('customerPicker', { type });
  hide();
  return picked;
}

/** Articles that are scanned or picked have them too. */
async function withPackageSizes(source: SourceDocument, to: DocumentType): Promise<SourceDocument> {
  const articles = await withPackageQuantities(
    source.lines.map(({ acIdentNavigation }) => ({ ...acIdentNavigation })),
    to,
  );
  const sized = (line: SourceLine, index: number) => ({
    ...line,
    acIdentNavigation: line.acIdentNavigation && { ...line.acIdentNavigation, ...articles[index] },
  });
  return { ...source, lines: source.lines.map(sized) };
}
