import { open } from '../../app/navigation.tsx';
import type { Customer } from '../../customers/customer.ts';
import { SingleTHeSetSubjQuery } from '../../customers/customers.generated.ts';
import { pickOrder } from '../../picking/pickOrder.ts';
import { handledQuery } from '../../server/handled.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import {
  type Beginning,
  linesFromMove,
  linesFromOrder,
  moveFromOrder,
  moveToOrder,
  orderFromMove,
  orderToMove,
} from '../copying/conversion.ts';
import type { SourceDocument } from '../copying/copyDocuments.ts';
import { pickModifier } from '../copying/modifierCharacters.ts';
import { moveSource, orderSource, type Source, woexSource } from '../copying/sources.ts';
import { functionalityGroup } from '../functionalities.ts';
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
  const { from, to = from, acKeys, using } = asked;
  const [acKey] = acKeys;
  if (using === 'PICKING' && acKey && acKeys.length === 1) return pickOrder({ ...asked, acKey, to });
  const make = way(from, to);
  if (!make) return showError(byKey('unknown_document_combination'));
  const readiness = await readyFor(to);
  if (!readiness) return;

  const modifierType = [to, from].find((type) => type.showModifierCharacterPicker);
  const needsModifier = modifierType && !truthy(asked.modifierChar) && acKeys.length === 1;
  const modifierChar = needsModifier ? await pickModifier(modifierType) : asked.modifierChar;
  if (needsModifier && !modifierChar) return;

  const made = await make({ ...asked, to, modifierChar: modifierChar?.trim() });
  if (!made) return;
  if ('refusal' in made) return showError(byKey(made.refusal, ...(made.values ?? [])));
  const { pair, negateValues, updateExisting } = asked;
  await openEditor({
    type: to,
    pair,
    negateValues,
    updateExisting: updateExisting && from.functionality === to.functionality,
    ...made,
    ...readiness,
  });
}

type Making = CreateFrom & { to: DocumentType };

/** What the editor opens with; nothing when the user gave up. */
type Made = { customer: Customer; fromWarehouse: string; sources: SourceDocument[] } | Refusal | undefined;

/** How documents of one kind become one of another. Some never do. */
function way(from: DocumentType, to: DocumentType): ((making: Making) => Promise<Made>) | undefined {
  switch (`${functionalityGroup(from)} to ${functionalityGroup(to)}`) {
    case 'Move to Move':
      return (making) => ofSameKind(moveSource, making);
    case 'Order to Order':
      return (making) => ofSameKind(orderSource, making);
    case 'Woex to Woex':
      return (making) => ofSameKind(woexSource, making);
    case 'Move to Order':
      return orderOutOfMoves;
    case 'Order to Move':
      return moveOutOfOrders;
  }
}

type Headed = { acKey: string | null };

async function ofSameKind<Header extends Headed, Line extends Headed>(source: Source<Header, Line>, making: Making): Promise<Made> {
  const { from, to, acKeys, modifierChar } = making;
  const headers = await source.headers(acKeys);
  const [first] = headers;
  if (!first) return { refusal: 'no_data' };
  if (!haveSamePerson(headers.map((header) => source.persons(header, from)))) return { refusal: 'error_differentReceivers' };

  const customer = await customerOf(source.customer(first, from), from, making);
  if (!customer) return;
  const warehouses = [to.acIssuer, source.warehouse(first), to.warehouseName, from.acIssuer, from.warehouseName];
  const fromWarehouse = await warehouseOf(warehouses.find(truthy));
  if (!fromWarehouse) return;
  const lines = await source.lines({ ackeys: [...acKeys], warehouse: fromWarehouse, scannedModifierChar: modifierChar });
  return { customer, fromWarehouse, sources: headers.map((header) => source.asSource(header, linesOf(lines, header))) };
}

async function orderOutOfMoves(making: Making): Promise<Made> {
  const { from, to, pair, acKeys, modifierChar } = making;
  const moves = await moveSource.headers(acKeys);
  const begun = await begin(moveToOrder(moves, from, to), making);
  if (!begun || 'refusal' in begun) return begun;
  const lines = await moveSource.lines({ ackeys: [...acKeys], warehouse: begun.fromWarehouse, scannedModifierChar: modifierChar });
  const sources = moves.map(
    (move): SourceDocument => ({ kind: 'Order', header: orderFromMove(move, to), lines: linesFromMove(linesOf(lines, move), pair) }),
  );
  return { ...begun, sources };
}

async function moveOutOfOrders(making: Making): Promise<Made> {
  const { from, to, pair, acKeys, modifierChar } = making;
  const orders = await orderSource.headers(acKeys);
  const begun = await begin(orderToMove(orders, from, to, pair), making);
  if (!begun || 'refusal' in begun) return begun;
  const lines = await orderSource.lines({ ackeys: [...acKeys], warehouse: begun.fromWarehouse, scannedModifierChar: modifierChar });
  const sources = orders.map(
    (order): SourceDocument => ({ kind: 'Move', header: moveFromOrder(order, to), lines: linesFromOrder(linesOf(lines, order), pair, to) }),
  );
  return { ...begun, sources };
}

const linesOf = <Line extends Headed>(lines: readonly Line[], { acKey }: Headed) => lines.filter((line) => line.acKey === acKey);

async function begin(beginning: Beginning | Refusal, making: Making) {
  if ('refusal' in beginning) return beginning;
  const customer = await customerOf(beginning.customer, making.to, making);
  const fromWarehouse = customer && (await warehouseOf(beginning.warehouse));
  if (!customer || !fromWarehouse) return;
  return { customer, fromWarehouse, ssccRequirementCustomer: beginning.ssccRequirementCustomer };
}

/** All documents are for the same person, in one role or the other. */
function haveSamePerson(persons: readonly (readonly [string | null, string | null])[]): boolean {
  const isSame = (role: 0 | 1) => new Set(persons.map((person) => person[role]?.trim() ?? '')).size === 1;
  return isSame(0) || isSame(1);
}

async function customerOf(
  code: string | null | undefined,
  type: DocumentType,
  { preserveCustomer }: Making,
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
