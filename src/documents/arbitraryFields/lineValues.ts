import { type PriceSettings, shownPrice } from '../../articles/prices.ts';
import { runForEach } from '../../scripts/scripts.ts';
import type { DocumentType } from '../../session/user.ts';
import { firstNonZero } from '../../text/round.ts';
import { toNumber } from '../../text/typed.ts';
import type { Draft } from '../drafts/draft.ts';
import type { DraftLine, EditedLine } from '../drafts/draftLine.ts';
import { writeLine } from '../drafts/storedLines.ts';
import { type ArbitraryField, type Company, type FieldOwner, fieldsAt, fieldTexts } from './fields.ts';

/** The places of the company's own fields that are shown with a line. */
const linePlaces: ArbitraryField['arbitraryFieldLocation'][] = [
  'NEW_DOCUMENT_ITEM_ITEM_LIST_AFTER_PRICE',
  'NEW_DOCUMENT_ITEM_LIST_AFTER_PRICE',
  'NEW_DOCUMENT_ITEM_LIST_AFTER_QUANTITY',
  'NEW_DOCUMENT_ITEM_PACKAGE_QUANTITY',
  'NEW_DOCUMENT_ITEM_REPLACEMENT',
  'T_HE_MOVE_LIST_ITEM_AFTER_PRICE',
  'T_HE_MOVE_LIST_ITEM_REPLACEMENT',
  'T_HE_ORDER_LIST_ITEM_AFTER_PRICE',
  'T_HE_ORDER_LIST_ITEM_REPLACEMENT',
];

/**
 * The texts of the company's own fields for each line, by field id; `withLineFields` puts them into the draft. One changed line can change
 * the texts of all.
 */
export async function lineFieldValues(
  lines: readonly DraftLine[],
  draft: Pick<Draft, 'customer'>,
  type: DocumentType,
  company: Company,
): Promise<Record<string, string>[]> {
  const fields = type.arbitraryFields.filter(({ arbitraryFieldLocation }) => linePlaces.includes(arbitraryFieldLocation));
  if (!fields.length) return lines.map(() => ({}));
  const contexts = lines.map((line) => contextOf(line, draft, type));
  const texts = await Promise.all(fields.map((field) => fieldTexts(field, contexts, company, '- ')));
  return lines.map((_, line) => Object.fromEntries(fields.map(({ id }, field) => [id, texts[field]?.[line] ?? ''])));
}

/** The texts of the company's own fields for a line that is being entered. */
export async function linePageFields(line: EditedLine, draft: Pick<Draft, 'customer'>, type: DocumentType, company: Company) {
  const context = contextOf(line, draft, type);
  const rows = fieldsAt(type, 'NEW_DOCUMENT_ITEM_ITEM_LIST_AFTER_PRICE').map(async (field) => {
    const [text = ''] = await fieldTexts(field, [context], company, '- ');
    return { id: field.id, label: field.name ?? '', text };
  });
  return Promise.all(rows);
}

const contextOf = (line: EditedLine, { customer }: Pick<Draft, 'customer'>, type: PriceSettings) => ({
  item: writeLine(line),
  itemPrice: firstNonZero(line.entered.price, line.article && shownPrice(line.article, customer, type)),
});

/**
 * Keeps with a line what the company's own fields say of it. Answers for a line that has changed meanwhile are dropped: newer ones are on
 * their way.
 */
export function withLineFields(draft: Draft, line: DraftLine, values: Readonly<Record<string, unknown>>): Draft {
  const keep = (stored: DraftLine) => (isUnchanged(stored, line) ? { ...stored, extra: { ...stored.extra, ...values } } : stored);
  return { ...draft, items: draft.items.map(keep), shadowItems: draft.shadowItems?.map(keep) };
}

const isUnchanged = (one: DraftLine, other: DraftLine) =>
  one.number === other.number && one.article === other.article && one.entered === other.entered && one.serials === other.serials;

/** How many pieces are in a package, where a script of the document type knows it better than the articles do. */
export async function withPackageQuantities<T extends { anUmtoUm2?: number | null }>(
  articles: readonly T[],
  owner: FieldOwner,
): Promise<T[]> {
  const [field] = fieldsAt(owner, 'NEW_DOCUMENT_ITEM_PACKAGE_QUANTITY');
  const outcomes = await runForEach(
    field?.jSValue,
    articles.map((article) => ({ item: [null, article] })),
  );
  return articles.map((article, index) => {
    const quantity = toNumber(outcomes[index]?.text ?? '');
    return quantity && quantity !== 1 ? { ...article, anUmtoUm2: quantity } : article;
  });
}
