import { dueDay, serialFields } from '../../serialNumbers/serialFields.ts';
import type {
  CreateGenericDocumentFromAnotherItemDtoInput,
  CreateGenericDocumentItemDtoInput,
  CreateGenericDocumentItemDtoSerialDtoInput,
  CreateGenericDocumentItemDtoSerialDtoPalletDtoInput,
} from '../../server/types.generated.ts';
import type { DocumentTypePair } from '../../session/user.ts';
import { inUtc } from '../../text/companyDays.ts';
import { readDateTime, writeDateTime, writeDay } from '../../text/dates.ts';
import { sum } from '../../text/round.ts';
import { type DraftLine, type EnteredLine, isSameArticle, type Pallet, type PickedSerial } from '../drafts/draftLine.ts';

/** A line of a document that is made without a source document. */
export const lineInput = (line: DraftLine): CreateGenericDocumentItemDtoInput => ({
  ...sharedInput(line),
  scans: scanInputs(line.entered),
});

/** A line of a document that is saved as a goods move or woex document, or made from others. */
export const lineFromAnotherInput = (
  line: DraftLine,
  shadows: readonly DraftLine[],
  pair: DocumentTypePair | undefined,
  now: Date,
): CreateGenericDocumentFromAnotherItemDtoInput => ({
  originPantheonAnNo: line.entered.originPantheonAnNo,
  originPantheonDetails: sourceLines(line, shadows, pair),
  ...sharedInput(line),
  serialNumbers: serialInputs(line, now),
  scans: scanInputs(line.entered),
});

const sharedInput = ({ article, entered }: DraftLine) => ({
  quantity: entered.quantity,
  rebate1: entered.rebate1,
  rebate2: entered.rebate2,
  rebate3: entered.rebate3,
  pantheonAcIdent: article?.acIdent ?? undefined,
  note: entered.note ?? '',
  price: entered.price,
  packQuantity: entered.packQuantity,
});

/** The lines of other documents from which a line was made. Where those are added up, the line that was expected from them knows all of them. */
function sourceLines(line: DraftLine, shadows: readonly DraftLine[], pair: DocumentTypePair | undefined) {
  const expected = pair?.accumulateQuantityOnDocumentWhenMultipleSourceDocuments
    ? shadows.find((shadow) => isSameArticle(shadow, line))
    : undefined;
  return expected?.entered.originPantheonDetails ?? line.entered.originPantheonDetails;
}

/**
 * The serial numbers that go with a line. When it was shortened, its only batch is there for less; of several nobody may know which are left: then the
 * ERP chooses them.
 */
export function sentSerials({ serials, entered: { quantity } }: DraftLine): readonly PickedSerial[] | undefined {
  const [only, ...others] = serials?.serials ?? [];
  const counted = sum(serials?.serials.map((serial) => serial.quantity) ?? []);
  if (Math.abs(counted) <= Math.abs(quantity)) return serials?.serials;
  return only && quantity && !others.length ? [{ ...only, quantity }] : undefined;
}

export const serialInputs = (line: DraftLine, now: Date) => sentSerials(line)?.map((picked) => serialInput(picked, line, now));

function serialInput(
  { serialNumber, quantity, stock, relatedPallet }: PickedSerial,
  { article }: DraftLine,
  now: Date,
): CreateGenericDocumentItemDtoSerialDtoInput {
  const day = article && dueDay(serialFields(article), serialNumber);
  return {
    serialNumber,
    quantity,
    type: article?.acSerialNo ?? undefined,
    dateDue: stock?.adDateDue ?? (day ? inUtc(writeDay(day)) : writeDateTime(now)),
    pallet: relatedPallet && palletInput(relatedPallet),
  };
}

const palletInput = ({
  shortCode,
  ssccCode,
  createdAt,
  userId,
  acRegion,
  acSubject,
}: Pallet): CreateGenericDocumentItemDtoSerialDtoPalletDtoInput => ({
  shortCode,
  sSCCCode: ssccCode,
  createdAt: writeDateTime(readDateTime(createdAt)),
  userId,
  acRegion,
  acSubject,
});

const scanInputs = ({ scans }: EnteredLine) =>
  scans?.map(({ scanContent, scanDate, fullScanContent }) => ({
    scanContent,
    scanDate: readDateTime(scanDate).toISOString(),
    fullScanContent,
  }));
