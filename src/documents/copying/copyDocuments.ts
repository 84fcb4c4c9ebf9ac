import type { DeliveryMethod } from '../../customers/methods.ts';
import type { CorrectedDocument } from '../../printing/papers/corrections.ts';
import type { THeMovesQuery_tHeMove, THfWoexsQuery_tHfWoex } from '../../server/types.generated.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { readDay } from '../../text/companyDays.ts';
import { writeLocalDateTime } from '../../text/dates.ts';
import { firstNonZero } from '../../text/round.ts';
import type { Draft, ReservedGoods } from '../drafts/draft.ts';
import { termsOf } from '../drafts/draftLine.ts';
import { isActiveArticle } from '../drafts/shadowLines.ts';
import { articleForm } from '../drafts/storedLines.ts';
import type { SourceLine } from './conversion.ts';
import { copiedLines, shadowLikeness, withAddedUp, withLineNumbers, withShadowNumbers } from './copiedLines.ts';

export type GoodsHeader = Partial<
  Pick<
    THeMovesQuery_tHeMove,
    | 'acKey'
    | 'acNote'
    | 'acDoc1'
    | 'adDateDoc1'
    | 'acDoc2'
    | 'adDateDoc2'
    | 'acPayMethod'
    | 'acPayMethodNavigation'
    | 'tHeMovePaymentRecords'
    | 'adDate'
    | 'adDateDue'
    | 'acContactPrsn'
  >
> & {
  delivery?: Pick<DeliveryMethod, 'acDelivery' | 'acName'>;
  /** What still lies in stock for the orders that a goods move was made of. Known where the new document takes its place. */
  reserved?: readonly ReservedGoods[];
  /** Known where the new document takes this one back, or credits it. */
  corrected?: CorrectedDocument;
  /** An order for which the ERP waits no more. */
  hasEnded?: boolean;
};

/** A document of the server with its lines, turned into the kind that is made from it. */
export type SourceDocument = {
  lines: readonly SourceLine[];
  /** Its goods only went from one of the company's warehouses to another: what stands there says nothing of what a customer pays. */
  hasNoTerms?: boolean;
  /** What a customer has ordered is ordered again: for another one it costs what they get. */
  isCustomersOrder?: boolean;
  /** What the pair of document types says of each line, in place of its own quantity. */
  presetQuantity?: number | null;
  reserved?: readonly ReservedGoods[];
} & ({ kind: 'Order' | 'Move'; header: GoodsHeader } | { kind: 'Woex'; header: THfWoexsQuery_tHfWoex });

export interface Copying {
  type: Pick<DocumentType, 'type'>;
  pair?: DocumentTypePair;
  /** The new document takes back what the old ones did. */
  negateValues?: boolean;
}

/** Whether a new document would have anything of this one. */
export function hasGoods({ kind, lines }: SourceDocument, { negateValues }: Pick<Copying, 'negateValues'>): boolean {
  if (negateValues) return lines.some(({ anQty }) => anQty);
  // A production order brings its product.
  return kind === 'Woex' || lines.some(({ acIdentNavigation }) => isActiveArticle({ article: acIdentNavigation }));
}

/** Copies documents into a draft, one after the other: where their headers differ, the last one counts. */
export const withCopies = (draft: Draft, sources: readonly SourceDocument[], copying: Copying): Draft =>
  sources.reduce((copied, source) => withLines(withHeader(copied, source, copying), source, copying), draft);

function withLines(draft: Draft, source: SourceDocument, { pair, negateValues = false }: Copying): Draft {
  const { items, shadowItems = [] } = draft;
  const isShadowCopy = !!pair?.copyingFromAnotherIsAShadowCopy;
  const lines = source.hasNoTerms ? source.lines.map((line) => ({ ...line, ...noTerms })) : source.lines;
  const copied = copiedLines(lines, {
    keepsPrices: source.kind === 'Order' || source.hasNoTerms,
    isShadowCopy,
    negateValues,
    isWhole: negateValues || draft.updateExisting,
    createdAt: draft.localCreatedAt,
  });
  const [added, expected] = [withLineNumbers(copied.items, items), withShadowNumbers(copied.shadowItems, shadowItems)];
  if (!pair?.accumulateQuantityOnDocumentWhenMultipleSourceDocuments)
    return { ...draft, items: [...items, ...added], shadowItems: [...shadowItems, ...expected] };
  return {
    ...draft,
    items: withAddedUp(items, added, termsOf),
    shadowItems: withAddedUp(shadowItems, expected, shadowLikeness),
  };
}

const noTerms = { anPrice: 0, anRebate1: 0, anRebate2: 0, anRebate3: 0 };

function withHeader(draft: Draft, { kind, header, reserved }: SourceDocument, { type }: Copying): Draft {
  const { acKey } = header;
  return {
    ...draft,
    reserved: reserved ? [...(draft.reserved ?? []), ...reserved] : draft.reserved,
    docType: type.type ?? undefined,
    note: header.acNote ?? undefined,
    fromDocAcKey: acKey ?? undefined,
    fromDocAcKeys: acKey ? [...(draft.fromDocAcKeys ?? []), acKey] : draft.fromDocAcKeys,
    ...(kind === 'Woex' ? production(header) : referencesAndPayment(header, draft)),
  };
}

const production = ({ anPlanQty, anProducedQty, acIdentNavigation }: THfWoexsQuery_tHfWoex): Partial<Draft> => ({
  woexItemPlannedQuantity: anPlanQty ?? undefined,
  woexItemProducedQuantity: firstNonZero(anProducedQty, anPlanQty),
  woexIdent: acIdentNavigation ? articleForm.read(acIdentNavigation) : undefined,
});

const referencesAndPayment = (header: GoodsHeader, { corrected = [] }: Draft): Partial<Draft> => ({
  corrected: header.corrected ? [...corrected, header.corrected] : undefined,
  acDoc1: header.acDoc1 ?? undefined,
  adDateDoc1: localDate(header.adDateDoc1),
  acDoc2: header.acDoc2 ?? undefined,
  adDateDoc2: localDate(header.adDateDoc2),
  acPayMethod: header.acPayMethod ?? undefined,
  acPayMethodName: header.acPayMethodNavigation?.acName ?? undefined,
  acPayMethodFiscalGroup: header.acPayMethodNavigation?.acFiscalGroup ?? undefined,
  acPayMethodPaymentType: header.acPayMethodNavigation?.acPaymentType ?? undefined,
});

const localDate = (date: string | null | undefined) => (date ? writeLocalDateTime(readDay(date)) : undefined);
