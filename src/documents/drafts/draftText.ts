import type { Draft } from './draft.ts';
import type { DraftItem } from './draftItem.ts';
import { draftForm } from './storedDraft.ts';
import { itemForm } from './storedItems.ts';

const texts = new WeakMap<DraftItem, string>();

/** A line is a new object when it changes: the others keep the text that they had. */
function textOf(item: DraftItem): string {
  const known = texts.get(item);
  if (known) return known;
  const text = JSON.stringify(itemForm.write(item));
  texts.set(item, text);
  return text;
}

const listText = (items: readonly DraftItem[]) => `[${items.map(textOf).join(',')}]`;

/** A draft as it is stored. It is written after each change, so a long one must not be put into words anew each time. */
export function draftText({ items, shadowItems, ...head }: Draft): string {
  const text = JSON.stringify(draftForm.write({ ...head, items: [] }));
  const lists = `"items":${listText(items)}${shadowItems ? `,"shadowItems":${listText(shadowItems)}` : ''}`;
  return text.replace('"items":[]', () => lists);
}
