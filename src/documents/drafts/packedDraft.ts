import { encoded } from '../../storage/keyValues.ts';
import { oncePer } from '../oncePer.ts';
import type { Draft } from './draft.ts';
import type { DraftItem } from './draftItem.ts';
import { draftForm, mayBeDeleted } from './storedDraft.ts';
import { itemForm } from './storedItems.ts';

/** A draft as it goes to the disk. */
export interface PackedDraft {
  bytes: Uint8Array;
  isDeletable: boolean;
}

export const packedText = (text: string): PackedDraft => ({ bytes: encoded(text), isDeletable: mayBeDeleted({ text, isDeletable: 1 }) });

/**
 * A document is written after each change, and one with hundreds of lines has a megabyte. So unchanged lines keep the bytes that they had, and
 * whether it may be deleted is read in its head alone.
 */
export function packedDraft({ items, shadowItems, ...header }: Draft): PackedDraft {
  const { items: _, ...written } = draftForm.write({ ...header, items: [] }) as Record<string, unknown>;
  const head = JSON.stringify(written);
  const lists = [
    encoded(`${head === '{}' ? '{' : `${head.slice(0, -1)},`}"items":[`),
    ...listed(items),
    ...(shadowItems ? [encoded('],"shadowItems":['), ...listed(shadowItems)] : []),
    encoded(']}'),
  ];
  return { bytes: joined(lists), isDeletable: mayBeDeleted({ text: head, isDeletable: 1 }) };
}

const itemBytes = oncePer((item: DraftItem) => encoded(JSON.stringify(itemForm.write(item))));
const comma = encoded(',');
const listed = (items: readonly DraftItem[]) => items.flatMap((item, index) => (index ? [comma, itemBytes(item)] : [itemBytes(item)]));

function joined(parts: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    whole.set(part, end);
    end += part.length;
  }
  return whole;
}
