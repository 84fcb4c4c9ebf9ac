import { isSameText } from '../../text/strings.ts';
import { articleCode, type EnteredLine, type NewLine } from '../drafts/draftLine.ts';

const names = ['price', 'rebate1', 'rebate2', 'rebate3'] as const;

/** The terms that the app fills in by itself, for the one who pays. */
export type Terms = Pick<EnteredLine, (typeof names)[number]>;

/** What a copied line had in its document. */
interface Agreement {
  terms: Terms;
  /** The code of its article. */
  article?: string;
  /** The code of the customer with whom it was agreed. Without one it holds for anybody. */
  customer?: string | null;
  /** It stands in the place of the article's own prices, too. */
  isFixed: boolean;
}

const offer = '_offeredTerms';
const agreement = '_agreedTerms';

/** What was delivered or is expected keeps its terms, also when somebody else is to pay. */
export const withFixedTerms = <T extends NewLine>(line: T): T => ({ ...line, extra: { ...line.extra, [offer]: null } });

/** Somebody has decided what stands on the line, whatever its article costs. */
export const withDecidedTerms = <T extends NewLine>(line: T): T => ({ ...line, extra: { ...line.extra, [offer]: {} } });

/** The line remembers its terms, for when its article or its customer is corrected, and corrected back. */
export function withAgreement<T extends NewLine>(line: T, customer?: string | null): T {
  const { price, rebate1, rebate2, rebate3 } = line.entered;
  const terms = { price, rebate1, rebate2, rebate3 };
  const agreed: Agreement = { terms, article: articleCode(line), customer, isFixed: hasFixedTerms(line) };
  return { ...line, extra: { ...line.extra, [offer]: undefined, [agreement]: agreed } };
}

export const agreementOf = ({ extra }: NewLine) => extra?.[agreement] as Agreement | undefined;

/** The mark by which a line that is entered again remembers what the deleted one did. */
export const agreedMark = (line: NewLine) => ({ [agreement]: agreementOf(line) });

/** The marks that stay when a line gets another article. */
export const termMarks = (line: NewLine) => ({ ...agreedMark(line), [offer]: line.extra?.[offer] });

/** Whether the line keeps them. One that was delivered does only as long as it has its article. */
export function hasFixedTerms(line: NewLine): boolean {
  const agreed = agreementOf(line);
  return line.extra?.[offer] === null || (!!agreed && !agreed.customer && isSameText(agreed.article, articleCode(line)));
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
