import { writeAcKey } from '../../src/documents/documentKeys.ts';
import { asReadableKey } from '../../src/text/documentKey.ts';
import { refuse } from '../core/domain.ts';
import type { DocumentType } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';

/** Year, type and number run together: 2630000000001. */
export const keyOf = (year: number, type: string | null, number: number) =>
  writeAcKey({ year: String(year).slice(-2), docType: type ?? '', docNumber: String(number) });

/** As people in this company read it: 26-3000-0000001. */
export const readableKey = (acKey: string | null) => asReadableKey(acKey, { pantheonAnDocKeyLenDocType: 4, pantheonAnDocKeyLenNumber: 7 });

export const numberIn = (acKey: string | null | undefined) => Number(acKey?.slice(6) ?? 0);

/** The next free key. A device that numbers its documents itself gets the number it asks for, unless another document has it. */
export function nextKey(
  store: Store,
  table: 'THeMove' | 'THeOrder' | 'THfWoex' | 'TMnDocument',
  type: string | null,
  year: number,
  wanted?: number | null,
) {
  if (wanted && wanted > 0 && !store.row(table, { acKey: keyOf(year, type, wanted) })) return keyOf(year, type, wanted);
  const ofTypeAndYear = { gte: keyOf(year, type, 0), lte: keyOf(year, type, 9_999_999) };
  return keyOf(year, type, numberIn(store.row(table, { acKey: ofTypeAndYear }, { acKey: 'DESC' })?.acKey) + 1);
}

export const documentTypeWith = (store: Store, id: number): DocumentType =>
  store.row('DocumentType', { id }) ?? refuse('Vrsta dokumenta ne postoji.');

/** The ERP's number of the user who asks. */
export const erpNumberOf = (store: Store, userId: string) => store.row('PantheonUser', { userId })?.pantheonAnUserId ?? null;
