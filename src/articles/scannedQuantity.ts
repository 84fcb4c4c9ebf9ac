import { type Barcode, isSameCode } from '../scanning/codes/barcode.ts';
import type { CompanySettings, DocumentType } from '../session/user.ts';
import { roundToSensible } from '../text/round.ts';
import type { Article } from './article.ts';

type Counted = Partial<Pick<Article, 'acUm' | 'acUm2' | 'anDimWeight' | 'anUmtoUm2' | 'acQtyInCode' | 'anQtyInCodeDecPlace'>>;

interface ArticleCode {
  acCode: string | null;
  packageQuantity: number | null;
}

/** As much of an article as is known where something is scanned for it. */
export interface ScannedArticle extends Counted {
  tHeSetItemExtItemSubj?: readonly (ArticleCode | null)[] | null;
}

type CodeSettings = Pick<CompanySettings, 'pantheonAnQtyInCodeLen' | 'pantheonAcQtyInCodeCont'> | null | undefined;
type EntrySettings = Pick<DocumentType, 'prioritisePackageQuantityEntryField'>;

interface ScannedQuantity {
  /** In the article's unit. */
  quantity: number;
  /** Told by the labels or by the code. Otherwise it is one piece or package, and the document type may know better. */
  known: boolean;
}

/**
 * Which quantity of an article a scan means. The several labels of one article, given in any order, are read as one: of each thing that they
 * tell, the first value counts.
 */
export function scannedQuantity(
  labels: readonly Barcode[],
  article: ScannedArticle,
  company: CodeSettings,
  type: EntrySettings,
): ScannedQuantity {
  const first = (tell: (label: Barcode) => number | undefined) => labels.map(tell).find((value) => value && value > 0);
  const factor = packageFactor(labels, article, type);

  const weight = first(({ kg }) => kg);
  const weighed = weight && fromWeight(weight, article);
  if (weighed) return told(weighed);

  const [units, qty] = [first((label) => label.units), first((label) => label.qty)];
  const count = labels.some(({ articleNumber }) => articleNumber) ? (units ?? qty) : (qty ?? units);
  if (count) return told(count * factor);

  const inCode = first((label) => quantityInCode(label, article, company));
  if (inCode) return told(fromWeight(inCode, article) ?? inCode * factor);

  return { quantity: factor, known: false };
}

/** Computing leaves something behind the last digit: 0.3 kg of screws at 0.1 kg are three. */
const told = (quantity: number): ScannedQuantity => ({ quantity: roundToSensible(quantity, 9), known: true });

/** Kilograms in the article's unit; nothing when it isn't weighed. */
function fromWeight(kilograms: number, { acUm, acUm2, anDimWeight, anUmtoUm2 }: ScannedArticle): number | undefined {
  const [unit, secondUnit] = [acUm, acUm2].map((name) => name?.trim().toUpperCase());
  if (unit === 'KG') return kilograms;
  if (unit === 'KOM' && anDimWeight) return kilograms / anDimWeight;
  if (secondUnit === 'KG' && anUmtoUm2) return kilograms * anUmtoUm2;
}

/** The company's own codes can begin with the article and go on with its quantity, as those from a scale do. GS1 labels tell it otherwise. */
function quantityInCode({ gtin, elements }: Barcode, article: ScannedArticle, company: CodeSettings): number | undefined {
  const { acQtyInCode, anQtyInCodeDecPlace: decimals = 0 } = article;
  const start = company?.pantheonAnQtyInCodeLen;
  const ending = company?.pantheonAcQtyInCodeCont?.trim() ?? '';
  if (acQtyInCode?.trim() !== 'T' || elements || !start || ending === 'Z') return;
  const hasCheckDigit = ['E', '1', 'I'].includes(ending);
  const digits = gtin.slice(start, hasCheckDigit ? -1 : undefined);
  return /^\d+$/.test(digits) && digits.length >= decimals ? Number(digits) / 10 ** decimals : undefined;
}

/** How many pieces one scan stands for: a carton has a code of its own. */
function packageFactor(labels: readonly Barcode[], { tHeSetItemExtItemSubj, anUmtoUm2 }: ScannedArticle, type: EntrySettings) {
  const scanned = tHeSetItemExtItemSubj?.findLast(
    (entry) => entry?.packageQuantity && labels.some(({ articleNumber, gtin }) => isSameCode(entry.acCode, articleNumber ?? gtin)),
  );
  return scanned?.packageQuantity || (type.prioritisePackageQuantityEntryField && anUmtoUm2) || 1;
}
