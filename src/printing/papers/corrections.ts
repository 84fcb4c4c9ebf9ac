import { readAcKey } from '../../documents/documentKeys.ts';
import { isBill, isCreditNote } from '../../documents/documentTypes.ts';
import { linkedLines } from '../../documents/linkedLines.ts';
import { FiscalNumberQuery } from '../../offline/documentNumbers.generated.ts';
import type { Operation } from '../../server/operation.ts';
import type { THeMovePDFQuery as SavedMove } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { asReadableKey, type KeyLengths } from '../../text/documentKey.ts';
import type { TextKey } from '../../text/texts.ts';
import { onPaper } from './onPaper.ts';
import { THeMovePDFQuery } from './printedMove.generated.ts';

// A paper that takes goods or money back has to name the bill that was paid.

/** A document that another one takes back or credits. */
export interface CorrectedDocument {
  acKey: string;
  /** The one that its customer knows. */
  fiscalNumber?: string;
}

/** A goods move with all that its papers show. */
export interface PrintableMove extends SavedMove {
  corrected?: readonly CorrectedDocument[];
}

type Ask = <Result, Variables>(operation: Operation<Result, Variables>, variables: Variables) => Promise<Result>;

export async function askForPrintable(acKey: string, ask: Ask): Promise<PrintableMove> {
  const saved = await ask(THeMovePDFQuery, { ackey: acKey });
  const corrected = await Promise.all(keysOfCorrected(saved).map((key) => askForNumber(key, ask)));
  return corrected.length ? { ...saved, corrected } : saved;
}

export async function askForNumber(acKey: string, ask: Ask): Promise<CorrectedDocument> {
  const { singleVHeMoveFiscalisation: fiscal } = await ask(FiscalNumberQuery, { acKey });
  return { acKey, fiscalNumber: fiscal?.acHrfiskalNumber?.trim() || undefined };
}

/** Whether a document of this `type` credits the one with this key. Another credit note can only be repeated, or taken back. */
export const credits = (type: DocumentType | undefined, acKey: string | null | undefined) =>
  !!type && isCreditNote(type) && !!acKey && readAcKey(acKey).docType !== type.type;

/** Whatever goes the other way than an earlier document takes that back. */
function keysOfCorrected({ singleTHeMove: move }: SavedMove): string[] {
  const type = documentTypes(currentUser()).find((type) => type.type === move?.acDocType);
  const keys = withoutNulls(move?.tHeMoveItem).flatMap((line) =>
    linkedLines(line).flatMap(({ acKey, anQty, acKeyNavigation: other }) => {
      const isEarlier = !!other?.adTimeIns && !!move?.adTimeIns && other.adTimeIns < move.adTimeIns;
      return acKey && isEarlier && (credits(type, acKey) || line.anQty * anQty < 0) ? acKey : [];
    }),
  );
  return [...new Set(keys)];
}

export interface Correction {
  corrected?: readonly CorrectedDocument[];
  company: KeyLengths | null | undefined;
}

/** "Storno računa 433/VP1/1". */
export function correctionText({ corrected = [], company }: Correction, type: DocumentType, label: (key: TextKey) => string = onPaper) {
  if (!corrected.length) return;
  const isOfBill = isBill(type) || corrected.some(({ fiscalNumber }) => fiscalNumber);
  const key = credits(type, corrected[0]?.acKey) ? 'credits_invoice' : isOfBill ? 'cancels_invoice' : 'cancels_document';
  return `${label(key)} ${corrected.map(({ acKey, fiscalNumber }) => fiscalNumber ?? asReadableKey(acKey, company)).join(', ')}`;
}
