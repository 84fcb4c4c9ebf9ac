import { type PriceSettings, shownPrice } from '../../articles/prices.ts';
import { runForEach } from '../../scripts/scripts.ts';
import type { DocumentType } from '../../session/user.ts';
import { firstNonZero } from '../../text/round.ts';
import { toNumber } from '../../text/typed.ts';
import type { Draft } from '../drafts/draft.ts';
import type { DraftItem, NewItem } from '../drafts/draftItem.ts';
import { writeItem } from '../drafts/storedItems.ts';
import { type ArbitraryField, type Company, type FieldOwner, fieldsAt, fieldTexts } from './fields.ts';

/** Where a company's own fields are shown with an item. */
const withItem: ArbitraryField['arbitraryFieldLocation'][] = [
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

/** What these fields say of each item, by field id: `setItemFields` takes it into the draft. One changed item can change what they say of all. */
export async function itemFieldValues(
  items: readonly DraftItem[],
  draft: Pick<Draft, 'customer'>,
  type: DocumentType,
  company: Company,
): Promise<Record<string, string>[]> {
  const fields = type.arbitraryFields.filter(({ arbitraryFieldLocation }) => withItem.includes(arbitraryFieldLocation));
  if (!fields.length) return items.map(() => ({}));
  const contexts = items.map((item) => contextOf(item, draft, type));
  const texts = await Promise.all(fields.map((field) => fieldTexts(field, contexts, company, '- ')));
  return items.map((_, item) => Object.fromEntries(fields.map(({ id }, field) => [id, texts[field]?.[item] ?? ''])));
}

/** What these fields say while a line is entered. */
export async function itemPageFields(
  item: NewItem & { number?: number },
  draft: Pick<Draft, 'customer'>,
  type: DocumentType,
  company: Company,
) {
  const context = contextOf(item, draft, type);
  const rows = fieldsAt(type, 'NEW_DOCUMENT_ITEM_ITEM_LIST_AFTER_PRICE').map(async (field) => {
    const [text = ''] = await fieldTexts(field, [context], company, '- ');
    return { id: field.id, label: field.name ?? '', text };
  });
  return Promise.all(rows);
}

const contextOf = (item: NewItem & { number?: number }, { customer }: Pick<Draft, 'customer'>, type: PriceSettings) => ({
  item: writeItem(item),
  itemPrice: firstNonZero(item.entered.price, item.article && shownPrice(item.article, customer, type)),
});

/** Keeps what the fields say. Answers for an item that has changed meanwhile are dropped: newer ones are on their way. */
export function setItemFields(draft: Draft, item: DraftItem, values: Readonly<Record<string, unknown>>): Draft {
  const keep = (stored: DraftItem) => (isUnchanged(stored, item) ? { ...stored, extra: { ...stored.extra, ...values } } : stored);
  return { ...draft, items: draft.items.map(keep), shadowItems: draft.shadowItems?.map(keep) };
}

const isUnchanged = (one: DraftItem, other: DraftItem) =>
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
