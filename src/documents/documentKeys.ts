import { fiscalDay } from '../fiscal/fiscalTime.ts';
import type { DocumentType } from '../session/user.ts';

// The development server writes its keys in this way too, and runs without a browser: nothing here may need the session or the screen.

/** The key by which the ERP knows a document: 24, 3000 and 0000123, written as 2430000000123. */
interface DocumentKey {
  year: string;
  docType: string;
  docNumber: string;
}

/** Reads a document's key, also from a printed code, which leaves out the number's leading zeros. */
export const readAcKey = (text: string): DocumentKey => ({ year: text.slice(0, 2), docType: text.slice(2, 6), docNumber: text.slice(6) });

export const writeAcKey = ({ year, docType, docNumber }: DocumentKey) => `${year}${docType}${docNumber.padStart(7, '0')}`;

/** A document that a printed code names, and perhaps the type that is to be made of it. */
export interface ScannedKey {
  acKey: DocumentKey;
  /** The code of the document type to create. */
  toDocType?: string;
  /** The character that selects some of the document's lines. */
  modifierChar?: string;
}

/** Reads a printed code: 2430000000123, 243000123, 243000123-3100 or 243000123-3100-X. */
export function readScannedKey(text: string): ScannedKey {
  const [key = '', toDocType, modifierChar] = text.split('-');
  if (key.length < 7) throw new Error('Encoded AcKey length must be at least 7');
  return { acKey: readAcKey(key), toDocType, modifierChar: modifierChar?.trim() };
}

/** The key of a document that is made on this device, without the server. */
export const makeAcKey = ({ type }: Pick<DocumentType, 'type'>, counter: number, now: Date) =>
  writeAcKey({ year: String(fiscalDay(now).getFullYear()).slice(2), docType: type ?? '', docNumber: String(counter) });

/** The number after the one in a document's key; documents entered without a connection are numbered on from there. */
export function asCounter(acKey: string): number {
  const { docNumber } = readAcKey(acKey);
  if (!/^\d+$/.test(docNumber)) throw new Error(`No number in the document key ${acKey}`);
  return Number(docNumber) + 1;
}

interface Numbered {
  documentCounter?: number;
  updateExisting?: boolean;
  fromDocAcKey?: string;
}

/** The number of the document whose place the draft takes: it keeps that. */
export const replacedNumber = ({ updateExisting, fromDocAcKey }: Numbered) =>
  updateExisting && fromDocAcKey ? asCounter(fromDocAcKey) - 1 : undefined;

/**
 * The key of a document that is issued at this moment: its number belongs to the year of that moment. A document that takes the place of another one
 * keeps that one's.
 */
export function issuedKey(draft: Numbered, type: Pick<DocumentType, 'type'>, issuedAt: Date): string | undefined {
  const { updateExisting, fromDocAcKey, documentCounter } = draft;
  if (updateExisting && fromDocAcKey) return fromDocAcKey;
  return documentCounter === undefined ? undefined : makeAcKey(type, documentCounter, issuedAt);
}

/**
 * A bill's number for the tax authority, "17/PP1/2": counter, business premises and cash register. A document type may lack the marks of the last
 * two; then `missingMark` stands there.
 */
export function fiscalNumber(
  counter: number | null | undefined,
  { acWorkPlace, acFiscalDevice }: Pick<DocumentType, 'acWorkPlace' | 'acFiscalDevice'>,
  { missingMark = '' } = {},
): string {
  const marks = [acWorkPlace, acFiscalDevice].map((mark) => mark?.trim() ?? missingMark);
  return [counter ?? '-', ...marks].join('/');
}
