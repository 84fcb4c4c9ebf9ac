import type { BerthDraft, BerthLine } from '../documents/drafts/berthDraft.ts';
import { quantityForField } from '../documents/formatQuantity.ts';
import type { DocumentType } from '../session/user.ts';
import { fromNumber } from '../text/format.ts';
import { toNumber } from '../text/typed.ts';

/** The values in the fields of a line's page. */
interface LineEntries {
  days: string;
  quantity: string;
  rebate1: string;
  rebate2: string;
  rebate3: string;
  note: string;
  /** In metres, with which the days were counted. */
  boatLength: number;
}

/** The customer's own rebate, with which a line begins. A hidden one isn't given: the clerk couldn't see or change it. */
export const firstRebate = (customer: BerthDraft['customer'], { adminIgnoreRebate1 }: Pick<DocumentType, 'adminIgnoreRebate1'>): number =>
  (!adminIgnoreRebate1 && customer?.anRebate) || 0;

export function lineEntries(
  { number, entered }: BerthLine,
  { customer }: Pick<BerthDraft, 'customer'>,
  type: Pick<DocumentType, 'quantityDecimalPlaces' | 'adminIgnoreRebate1'>,
): LineEntries {
  return {
    days: fromNumber(entered?.numberOfDays, 0),
    quantity: quantityForField(entered?.quantity, type),
    rebate1: fromNumber(number ? entered?.rebate1 : firstRebate(customer, type)),
    rebate2: fromNumber(entered?.rebate2),
    rebate3: fromNumber(entered?.rebate3),
    note: entered?.acNote ?? '',
    boatLength: entered?.boatLength ?? 0,
  };
}

/** A berth is paid by days and metres: those of the boat as it is now, which may have been corrected since the line was entered. */
export function withDays(entries: LineEntries, days: string, { boatLength }: Pick<BerthDraft, 'boatLength'>): LineEntries {
  const number = toNumber(days);
  if (number === undefined || !Number.isInteger(number) || !boatLength) return { ...entries, days };
  return { ...entries, days, boatLength, quantity: fromNumber(number * boatLength) };
}

/** What another service counts: pieces say nothing of days and metres, nor these of pieces. */
export const withService = (entries: LineEntries, before: BerthLine['service'], service: BerthLine['service']): LineEntries =>
  hasDays(before) === hasDays(service) ? entries : { ...entries, days: '', quantity: '' };

/** Whether a service is paid by days and metres. */
export const hasDays = (service: BerthLine['service']) => service?.acShowDays !== 'F';

/**
 * The line as its fields say. A number that nobody touched keeps all its decimals; a rebate or days that were emptied are none. `start` has the
 * fields as they were at first.
 */
export function withEntries(line: BerthLine, entries: LineEntries, start: LineEntries): BerthLine {
  const { entered } = line;
  const number = (name: 'quantity' | 'days' | 'rebate1' | 'rebate2' | 'rebate3', before: number | undefined) =>
    line.number && entries[name] === start[name] ? (before ?? 0) : (toNumber(entries[name]) ?? 0);
  return {
    ...line,
    entered: {
      anPrice: 0,
      anRebate: 0,
      ...entered,
      acIdent: line.service?.acIdent,
      quantity: number('quantity', entered?.quantity),
      numberOfDays: number('days', entered?.numberOfDays),
      rebate1: number('rebate1', entered?.rebate1),
      rebate2: number('rebate2', entered?.rebate2),
      rebate3: number('rebate3', entered?.rebate3),
      acNote: entries.note,
      boatLength: entries.boatLength,
    },
  };
}
