import { withoutNulls } from '../server/withoutNulls.ts';
import { type DocumentType, type DocumentTypePair, documentTypes, type User } from '../session/user.ts';
import type { Refusal } from '../text/refusal.ts';
import { readScannedKey, type ScannedKey, writeAcKey } from './documentKeys.ts';

/** A new document that is made from the one whose printed code was scanned. */
interface DocumentFromScan {
  /** The type of the scanned one. */
  from: DocumentType;
  acKeys: string[];
  modifierChar: string | undefined;
  /** Without these, the new document is of the same type. */
  to?: DocumentType;
  pair?: DocumentTypePair;
  /** The pair says whether the user picks the goods or gets them in the editor. */
  using?: DocumentTypePair['functionality'];
}

/** The document that a scanned code asks for, or the reason why this user can't have it. */
export function documentFromScan(code: string, user: User | undefined, now: Date): DocumentFromScan | Refusal {
  const scanned = scannedKeyIn(code);
  if (!scanned) return { refusal: 'error_ackey_not_valid' };
  if (isOfFuture(scanned.acKey.year, now)) return { refusal: 'scanned_code_is_no_document' };
  const types = documentTypes(user);
  if (!types.length) return { refusal: 'document_types_not_set' };
  const ofCode = (code: string) => types.filter(({ type }) => type === code);

  const pairs = withoutNulls(user?.documentTypePairs);
  const sources = ofCode(scanned.acKey.docType);
  if (!sources.length) return { refusal: 'error_ackey_document_type_not_found' };
  const asked = { acKeys: [writeAcKey(scanned.acKey)], modifierChar: scanned.modifierChar };
  if (!scanned.toDocType) {
    // As in the menu: a user who only reads documents of a type makes none by scanning.
    const from = sources.find(({ id, create }) => create || pairs.some(({ toId }) => toId === id));
    return from ? { ...asked, from } : { refusal: 'may_not_create_this_document_type' };
  }

  const targets = ofCode(scanned.toDocType);
  if (!targets.length) return { refusal: 'error_ackey_document_type_to_not_found' };
  for (const pair of pairs) {
    const from = sources.find(({ id }) => id === pair.fromId);
    const to = targets.find(({ id }) => id === pair.toId);
    if (from && to) return { ...asked, from, to, pair, using: pair.functionality };
  }
  return { refusal: 'error_ackey_document_type_pair_not_found' };
}

/** Articles of Croatian makers begin with 385, and may look like a document of 2038. */
function isOfFuture(year: string, now: Date): boolean {
  const yearsAhead = (Number(year) + 100 - (now.getFullYear() % 100)) % 100;
  return yearsAhead > 1 && yearsAhead < 50;
}

function scannedKeyIn(code: string): ScannedKey | undefined {
  try {
    return readScannedKey(code);
  } catch {
    return undefined;
  }
}
