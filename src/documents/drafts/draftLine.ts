import type { Article } from '../../articles/article.ts';
import type { CreateGenericDocumentFromAnotherItemDtoInput, THeStockSerialNoFragmentFragment } from '../../server/types.generated.ts';
import { readDateTime } from '../../text/dates.ts';
import { roundToCents } from '../../text/round.ts';

export type StockSerial = THeStockSerialNoFragmentFragment;

/** The values that were entered for a line, as they are sent: quantity, price, rebates, note, scans and the source lines. */
export type EnteredLine = CreateGenericDocumentFromAnotherItemDtoInput;

/** One line of a draft. */
export interface DraftLine {
  /** The first line entered has 1. Lines copied from a source document count from 0; those only expected from it are negative. */
  readonly number: number;
  readonly article?: Article;
  readonly entered: EnteredLine;
  readonly serials?: LineSerials;
  /** The values of the company's own line fields by their id, and the marks that this app keeps with a line. */
  readonly extra?: Readonly<Record<string, unknown>>;
}

/** A line that isn't in a document yet. */
export type NewLine = Omit<DraftLine, 'number'>;

/** A line that is being entered or changed. One without a number isn't in a document yet. */
export type EditedLine = NewLine & { readonly number?: number };

export interface LineSerials {
  /** In the order in which they were entered or picked; each serial number stands once. */
  readonly serials: readonly PickedSerial[];
  /** Serial numbers of which this line takes all that is left in stock. */
  readonly usedSerials: readonly string[];
  /** Whether they make up the line's quantity. */
  readonly quantityReached: boolean;
}

export interface PickedSerial {
  readonly serialNumber: string;
  readonly quantity: number;
  readonly createdAt: string;
  /** The stock that it was taken from; none when it comes into stock with this document. */
  readonly stock?: StockSerial;
  readonly relatedSSCC?: string;
  readonly relatedPallet?: Pallet;
}

/** Sorts lines by the time at which they were entered, the earliest first. */
export const byTimeOfEntry = (one: PickedSerial, other: PickedSerial) =>
  readDateTime(one.createdAt).getTime() - readDateTime(other.createdAt).getTime();

export interface Pallet {
  readonly shortCode: string;
  /** The code on the pallet's logistic label. */
  readonly ssccCode?: string;
  readonly createdAt: string;
  /** The ERP's number of the user. */
  readonly userId?: number;
  readonly acRegion?: string;
  readonly acSubject?: string;
}

/** The values of a line before anything is entered for it. */
export const emptyLine = (article?: Article): EnteredLine => ({
  originPantheonAnNo: 0,
  quantity: 0,
  rebate1: 0,
  rebate2: 0,
  rebate3: 0,
  pantheonAcIdent: article?.acIdent ?? '',
  note: '',
  price: 0,
  packQuantity: 0,
  scans: [],
});

/** How many pieces a package has; 0 for what isn't sold in packages. */
export function packageSize({ article }: Pick<DraftLine, 'article'>): number {
  const size = article?.anUmtoUm2 ?? 0;
  return size === 1 ? 0 : size;
}

/** How many packages a line's quantity makes, in the form in which they are entered and sent. */
export const packagesOf = (line: NewLine, quantity = line.entered.quantity): number =>
  packageSize(line) ? roundToCents(quantity / packageSize(line)) : 0;

/** The packages of a part of the goods, or of more of them. */
export const packagesInProportion = (packages: number, quantity: number, part: number): number =>
  quantity ? roundToCents((packages * part) / quantity) : packages;

/** The code of a line's article, without the blanks with which the ERP fills it up. */
export const articleCode = ({ article }: Pick<DraftLine, 'article'>): string | undefined => article?.acIdent?.trim();

export const isSameArticle = (one: Pick<DraftLine, 'article'>, other: Pick<DraftLine, 'article'>) =>
  articleCode(one) === articleCode(other);

/** Names a line of a document that the server has. */
export type LineId = `${string}/${number}`;

export const lineId = ({ acKey, anNo }: { acKey?: string | null; anNo: number }): LineId => `${acKey}/${anNo}`;

/** The names of a line's sources, for another line that has the same. */
export const originOf = ({ entered: { originPantheonAnNo, originPantheonDetails } }: Pick<DraftLine, 'entered'>) => ({
  originPantheonAnNo,
  originPantheonDetails,
});

/** The lines of other documents that this one was made of. */
export const sourcesOf = ({ entered }: { entered?: Pick<EnteredLine, 'originPantheonDetails'> }): LineId[] =>
  (entered?.originPantheonDetails ?? []).map(lineId);

/** The first of them. */
export const sourceOf = (line: Partial<NewLine>): LineId | undefined => sourcesOf(line)[0];

export const isOfSameSource = (one: Partial<NewLine>, other: Partial<NewLine>) => !!sourceOf(one) && sourceOf(one) === sourceOf(other);

/** Article, price and rebates of a line as one text. Lines can become one where it is the same: each unit costs the same in all of them. */
export const termsOf = (line: NewLine, price = line.entered.price): string => {
  const { rebate1, rebate2, rebate3 } = line.entered;
  return [articleCode(line), price, rebate1, rebate2, rebate3].join('\n');
};
