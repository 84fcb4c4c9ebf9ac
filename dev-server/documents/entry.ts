import { refuse } from '../core/domain.ts';
import type { CreateGenericDocumentFromAnotherDtoInput, DocumentType } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { documentTypeWith } from './documentKeys.ts';

type Entry = Pick<CreateGenericDocumentFromAnotherDtoInput, 'documentType' | 'pantheonReceiverAcSubject' | 'pantheonPayerAcSubject'>;

/** Orders and production orders are created by mutations of their own, everything else as a goods move. */
const familyOf = ({ functionality }: DocumentType) => (functionality === 'ORDERS' || functionality === 'WOEX' ? functionality : 'MOVES');

/** The type of a document that the app sends, once it is clear that it can be created so and that the company knows the customer. */
export function typeOfEntry(store: Store, entry: Entry, family: ReturnType<typeof familyOf>): DocumentType {
  const type = documentTypeWith(store, entry.documentType);
  if (familyOf(type) !== family) refuse(`dto.documentType: dokument vrste ${type.type} ne može nastati ovdje.`);
  for (const field of ['pantheonReceiverAcSubject', 'pantheonPayerAcSubject'] as const) {
    const code = entry[field]?.trim();
    if (code && !isKnown(store, code, type)) refuse(`dto.${field}: kupac ${code} ne postoji.`);
  }
  return type;
}

/** Goods also go from one warehouse to another, and to a colleague. */
const isKnown = (store: Store, code: string, { functionality }: DocumentType) =>
  !!store.row('THeSetSubj', { acSubject: code }) || (functionality === 'TRANSFER' && !!store.row('THeSetSubjContact', { acUserId: code }));
