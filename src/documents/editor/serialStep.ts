import { composeSerial, type FieldTexts, missingFields, serialFields } from '../../scanning/serialNumbers/serialFields.ts';
import { addSerial, missingQuantity, noSerials } from '../../scanning/serialNumbers/serialNumbers.ts';
import { obviousSerial, rulesInDraft } from '../../scanning/serialNumbers/serialsInDraft.ts';
import { needsSerials } from './decisions.ts';
import type { DocumentItemInput, EnteredItem } from './itemPage.ts';
import { effectiveWarehouse } from './newDraft.ts';

/** The line with all its serial numbers. */
export async function withSerialNumbers(
  item: EnteredItem,
  { draft, type }: DocumentItemInput['document'],
  told: FieldTexts = {},
): Promise<EnteredItem> {
  const rules = rulesInDraft(draft, item, type, effectiveWarehouse(draft, type));
  const { serials = noSerials } = item;
  // The quantity may have been changed since they were entered.
  const line = { ...item, serials: { ...serials, quantityReached: missingQuantity(serials, rules) === 0 } };
  if (!needsSerials(line, type)) return item.serials ? line : item;
  const now = new Date();
  const fields = serialFields(item.article ?? { acColumnNavigation: null });
  const isTold = fields.length > 0 && !missingFields(fields, told).length;
  const known = isTold
    ? addSerial(serials, composeSerial(fields, told), missingQuantity(serials, rules), rules, now).serials
    : rules.direction === 'output' && obviousSerial(item, rules, now);
  return known ? { ...item, serials: known } : item;
}
