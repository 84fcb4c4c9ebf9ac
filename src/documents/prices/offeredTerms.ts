import { isSameText } from '../../text/strings.ts';
import { articleCode, type EnteredLine, type NewLine } from '../drafts/draftLine.ts';

const names = ['price', 'rebate1', 'rebate2', 'rebate3'] as const;

/** The terms that the app fills in by itself, for the one who pays. */
export type Terms = Pick<EnteredLine, (typeof names)[number]>;

/** What a copied line had in its document. */
interface CopiedTerms {
  terms: Terms;
  /** The code of its article. */
  article?: string;
  /** The code of the customer with whom it was agreed. Without one it holds for anybody. */
  customer?: string | null;
  /** It stands in the place of the article's own prices, too. */
  isFixed: boolean;
}

const offer = '_offeredTerms';
/** Drafts are kept with this name: with another one they would forget their prices. */
const copiedTerms = '_agreedTerms';

export const termsIn = ({ entered: { price, rebate1, rebate2, rebate3 } }: NewLine): Terms => ({ price, rebate1, rebate2, rebate3 });

/** What was delivered or is expected keeps its terms, also when somebody else is to pay. */
export const withFixedTerms = <T extends NewLine>(line: T): T => ({ ...line, extra: { ...line.extra, [offer]: null } });

/** Somebody has decided what stands on the line, whatever its article costs. */
export const withDecidedTerms = <T extends NewLine>(line: T): T => ({ ...line, extra: { ...line.extra, [offer]: {} } });

/** The line remembers its terms, for when its article or its customer is corrected, and corrected back. */
export function withCopiedTerms<T extends NewLine>(line: T, customer?: string | null): T {
  const copied: CopiedTerms = { terms: termsIn(line), article: articleCode(line), customer, isFixed: hasFixedTerms(line) };
  return { ...line, extra: { ...line.extra, [offer]: undefined, [copiedTerms]: copied } };
}

export const copiedTermsOf = ({ extra }: NewLine) => extra?.[copiedTerms] as CopiedTerms | undefined;

/** The mark by which a line that is entered again remembers what the deleted one did. */
export const copiedTermsMark = (line: NewLine) => ({ [copiedTerms]: copiedTermsOf(line) });

/** The marks that stay when a line gets another article. */
export const termMarks = (line: NewLine) => ({ ...copiedTermsMark(line), [offer]: line.extra?.[offer] });

/** Whether the line keeps them. One that was delivered does only as long as it has its article. */
export function hasFixedTerms(line: NewLine): boolean {
  const copied = copiedTermsOf(line);
  return line.extra?.[offer] === null || (!!copied && !copied.customer && isSameText(copied.article, articleCode(line)));
}

/**
 * The line with what it is offered for another payer, or with another article. What the user entered in place of an offer stays for good: it may be just
 * what the next one is offered. `before`: the last offer, for a line that had no other yet.
 */
export function withOffer<T extends NewLine>(line: T, terms: Terms, before: Terms): T {
  const last = (line.extra?.[offer] as Partial<Terms> | undefined) ?? before;
  const taken = Object.fromEntries(names.filter((name) => line.entered[name] === last[name]).map((name) => [name, terms[name]]));
  return { ...line, entered: { ...line.entered, ...taken }, extra: { ...line.extra, [offer]: taken } };
}
