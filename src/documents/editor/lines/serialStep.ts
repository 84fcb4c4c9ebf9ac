import type { Article } from '../../../articles/article.ts';
import { composeSerial, type FieldTexts, missingFields, serialFields } from '../../../serialNumbers/serialFields.ts';
import { addSerial, counted, missingQuantity, noSerials, type SerialRules } from '../../../serialNumbers/serialNumbers.ts';
import { obviousSerial, rulesInDraft } from '../../../serialNumbers/serialsInDraft.ts';
import { open } from '../../../ui/navigation.tsx';
import { needsSerials } from '../decisions.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';
import { isFilledByPallets } from '../scanning/pallets.ts';
import type { DocumentItemInput, EnteredItem } from './itemPage.ts';

/**
 * The line with its serial numbers: those that it has, that its labels told or that need no question; else the user enters them. Nothing when
 * he left without all of them.
 */
export async function withSerialNumbers(
  item: EnteredItem,
  document: DocumentItemInput['document'],
  texts: FieldTexts = {},
): Promise<EnteredItem | undefined> {
  const { draft, type } = document;
  const { article, entered } = item;
  if (!article) return item;
  const now = new Date();
  const warehouse = effectiveWarehouse(draft, type);
  const rules = rulesInDraft(draft, item, type, warehouse);
  // The quantity may have been changed since they were entered.
  const line = item.serials ? { ...item, serials: counted(item.serials, rules) } : item;
  const told = line.serials?.quantityReached ? undefined : toldSerials(line, article, texts, rules, now);
  if (told?.quantityReached) return { ...item, serials: told };
  if (!needsSerials(line, type)) return line;
  const obvious = rules.direction === 'output' ? obviousSerial(line, rules, now) : undefined;
  if (obvious) return { ...item, serials: obvious };

  const isScanned = Object.keys(texts).length > 0;
  const complete = await open('serialNumbers', {
    type,
    item: { ...item, article },
    warehouse,
    others: rules.taken,
    pallet: isFilledByPallets(document) ? (draft.pallet ?? null) : undefined,
    texts: isScanned ? texts : undefined,
    quantity: isScanned || type.transferEnteredItemQuantityToSerialNumber ? Math.abs(entered.quantity) : undefined,
  });
  return complete && { ...item, serials: complete };
}

function toldSerials({ serials = noSerials }: EnteredItem, article: Article, texts: FieldTexts, rules: SerialRules, now: Date) {
  const fields = serialFields(article);
  if (!fields.length || missingFields(fields, texts).length) return;
  return addSerial(serials, composeSerial(fields, texts), missingQuantity(serials, rules), rules, now).serials;
}
