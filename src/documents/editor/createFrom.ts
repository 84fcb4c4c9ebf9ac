import { open } from '../../app/navigation.tsx';
import type { Customer } from '../../customers/customer.ts';
import { SingleTHeSetSubjQuery } from '../../customers/customers.generated.ts';
import { pickOrder } from '../../picking/pickOrder.ts';
import { handledQuery } from '../../server/handled.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { withPackageQuantities } from '../arbitraryFields/itemValues.ts';
import {
  type Beginning,
  linesFromMove,
  linesFromOrder,
  moveFromOrder,
  moveToOrder,
  orderFromMove,
  orderToMove,
  type SourceLine,
} from '../copying/conversion.ts';
import type { SourceDocument } from '../copying/copyDocuments.ts';
import { pickModifier } from '../copying/modifierCharacters.ts';
import { moveSource, orderSource, type Source, woexSource } from '../copying/sources.ts';
import { belongTogether, functionalityGroup } from '../functionalities.ts';
import type { Refusal } from '../refusal.ts';
import { readyFor } from './beforeOpening.ts';
import { openEditor } from './openEditor.ts';

/** A new document out of documents that the server has. */
export interface CreateFrom {
  /** The type of the source documents. */
  from: DocumentType;
  acKeys: readonly string[];
  /** The new document's type; without it, that of the sources. */
  to?: DocumentType;
  /** By which the one is made from the other. */
  pair?: DocumentTypePair;
  /** Which goods of the sources are meant. */
  modifierChar?: string;
  /** The source's customer, also where the type has one for all its documents: repeated, changed and cancelled documents keep theirs. */
  preserveCustomer?: boolean;
  /** It takes back what the source did. */
  negateValues?: boolean;
  /** It takes the place of the source. */
  updateExisting?: boolean;
  /** Order picking in place of the editor. */
  using?: DocumentTypePair['functionality'];
}

/** Asks for what is missing and opens the editor; answers when that is closed, or when there is nothing to open and the user knows why. */
export async function createFrom(asked: CreateFrom): Promise<void> {
  const { from, to = from, acKeys, using, pair, negateValues } = asked;
  const [acKey] = acKeys;
  if (using === 'PICKING' && acKey && acKeys.length === 1) return pickOrder({ ...asked, acKey, to });
  const make = way(from, to);
  if (!make) return showError(byKey('unknown_document_combination'));
  const readiness = await readyFor(to);
  if (!readiness) return;

  const modifierType = [to, from].find((type) => type.showModifierCharacterPicker);
  const needsModifier = modifierType && !truthy(asked.modifierChar) && acKeys.length === 1;
  const modifierChar = needsModifier ? await pickModifier(modifierType) : asked.modifierChar?.trim();
  if (needsModifier && !modifierChar) return;

  const made = await make({ ...asked, modifierChar });
  if (!made) return;
  if ('refusal' in made) return showError(byKey(made.refusal, ...(made.values ?? [])));
  const sources = await Promise.all(made.sources.map((source) => withPackageSizes(source, to)));
  const updateExisting = asked.updateExisting && from.functionality === to.functionality;
  await openEditor({ type: to, pair, negateValues, updateExisting, ...made, sources, ...readiness });
}

/** What the editor opens with; nothing when the user gave up. */
type Made = { customer: Customer; fromWarehouse: string; sources: SourceDocument[] } | Refusal | undefined;

/** How documents of one kind become one of another. Some never do. */
function way(from: DocumentType, to: DocumentType): ((asked: CreateFrom) => Promise<Made>) | undefined {
  // Documents of some types belong to no kind at all.
  if (![from, to].every((type) => belongTogether([type]))) return;
  switch (`${functionalityGroup(from)} to ${functionalityGroup(to)}`) {
    case 'Move to Move':
      return (asked) => ofSameKind(moveSource, asked);
    case 'Order to Order':
      return (asked) => ofSameKind(orderSource, asked);
    case 'Woex to Woex':
      return (asked) => ofSameKind(woexSource, asked);
    case 'Move to Order':
      return (asked) => orderOutOfMoves(asked, to);
    case 'Order to Move':
      return (asked) => moveOutOfOrders(asked, to);
  }
}

type Headed = { acKey: string | null };

/** All of them. A document made without those that the server no longer has would lack something: the user reads which ones they are. */
async function headersOf<Header extends Headed>(headers: (acKeys: readonly string[]) => Promise<Header[]>, acKeys: readonly string[]) {
  const found = await headers(acKeys);
  const missing = acKeys.filter((key) => !found.some(({ acKey }) => acKey === key));
  if (!missing.length) return found;
  const company = currentUser()?.companySettings;
  await showError(`${byKey('no_data')}: ${missing.map((key) => asAcKey(key, company)).join(', ')}`);
}

async function ofSameKind<Header extends Headed, Line extends Headed>(source: Source<Header, Line>, asked: CreateFrom): Promise<Made> {
  const { from, to, acKeys, modifierChar } = asked;
  const headers = await headersOf(source.headers, acKeys);
  const [first] = headers ?? [];
  if (!headers || !first) return;
  if (!haveSamePerson(headers.map((header) => source.persons(header, from)))) return { refusal: 'error_differentReceivers' };

  const customer = await customerOf(source.customer(first, from), from, asked);
  if (!customer) return;
  const warehouses = [to?.acIssuer, source.warehouse(first), to?.warehouseName, from.acIssuer, from.warehouseName];
  const fromWarehouse = await warehouseOf(warehouses.find(truthy));
  if (!fromWarehouse) return;
  const lines = await source.lines({ ackeys: [...acKeys], warehouse: fromWarehouse, scannedModifierChar: modifierChar });
  return { customer, fromWarehouse, sources: headers.map((header) => source.asSource(header, linesOf(lines, header))) };
}

async function orderOutOfMoves(asked: CreateFrom, to: DocumentType): Promise<Made> {
  const { from, pair, acKeys, modifierChar } = asked;
  const moves = await headersOf(moveSource.headers, acKeys);
  const begun = moves && (await begin(moveToOrder(moves, from, to), asked, to));
  if (!begun || 'refusal' in begun) return begun;
  const lines = await moveSource.lines({ ackeys: [...acKeys], warehouse: begun.fromWarehouse, scannedModifierChar: modifierChar });
  const sources = moves.map(
    (move): SourceDocument => ({ kind: 'Order', header: orderFromMove(move, to), lines: linesFromMove(linesOf(lines, move), pair) }),
  );
  return { ...begun, sources };
}

async function moveOutOfOrders(asked: CreateFrom, to: DocumentType): Promise<Made> {
  const { from, pair, acKeys, modifierChar } = asked;
  const orders = await headersOf(orderSource.headers, acKeys);
  const begun = orders && (await begin(orderToMove(orders, from, to, pair), asked, to));
  if (!begun || 'refusal' in begun) return begun;
  const lines = await orderSource.lines({ ackeys: [...acKeys], warehouse: begun.fromWarehouse, scannedModifierChar: modifierChar });
  const sources = orders.map(
    (order): SourceDocument => ({ kind: 'Move', header: moveFromOrder(order, to), lines: linesFromOrder(linesOf(lines, order), pair, to) }),
  );
  return { ...begun, sources };
}

const linesOf = <Line extends Headed>(lines: readonly Line[], { acKey }: Headed) => lines.filter((line) => line.acKey === acKey);

async function begin(beginning: Beginning | Refusal, asked: CreateFrom, to: DocumentType) {
  if ('refusal' in beginning) return beginning;
  const customer = await customerOf(beginning.customer, to, asked);
  const fromWarehouse = customer && (await warehouseOf(beginning.warehouse));
  if (!customer || !fromWarehouse) return;
  return { customer, fromWarehouse, ssccRequirementCustomer: beginning.ssccRequirementCustomer };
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

/** All documents are for the same person, in one role or the other. */
function haveSamePerson(persons: readonly (readonly [string | null, string | null])[]): boolean {
  const isSame = (role: 0 | 1) => new Set(persons.map((person) => person[role]?.trim() ?? '')).size === 1;
  return isSame(0) || isSame(1);
}

async function customerOf(
  code: string | null | undefined,
  type: DocumentType,
  { preserveCustomer }: CreateFrom,
): Promise<Customer | undefined> {
  const acSubject = [preserveCustomer ? undefined : type.defaultToThisCustomer, code].find(truthy)?.trim();
  const found = acSubject ? await handledQuery(SingleTHeSetSubjQuery, { acSubject }, { fetchPolicy: 'network-only' }) : undefined;
  if (found?.singleTHeSetSubj) return found.singleTHeSetSubj;
  const hide = showToast(byKey('no_recipient_found_pick_alternative'));
  const picked = await open('customerPicker', { type });
  hide();
  return picked;
}

const warehouseOf = async (code: string | undefined) => code?.trim() || (await open('warehousePicker'))?.acSubject?.trim();
