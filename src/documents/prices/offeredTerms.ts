import type { EnteredLine, NewLine } from '../drafts/draftLine.ts';

/** The terms that the app fills in by itself, for the one who pays. */
export type Terms = Pick<EnteredLine, 'price' | 'rebate1'>;

const offer = '_offeredTerms';

/** What was delivered keeps its terms, also when somebody else is to pay. */
export const withFixedTerms = <T extends NewLine>(line: T): T => ({ ...line, extra: { ...line.extra, [offer]: null } });

export const hasFixedTerms = ({ extra }: NewLine) => extra?.[offer] === null;

/**
 * The line with what another payer is offered. What the user entered in place of an offer stays for good: it may be just what the next one is
 * offered. `before`: the last offer, for a line that had no other payer yet.
 */
export function withOffer<T extends NewLine>(line: T, terms: Terms, before: Terms): T {
  const last = (line.extra?.[offer] as Partial<Terms> | undefined) ?? before;
  const names = (['price', 'rebate1'] as const).filter((name) => line.entered[name] === last[name]);
  const taken = Object.fromEntries(names.map((name) => [name, terms[name]]));
  return { ...line, entered: { ...line.entered, ...taken }, extra: { ...line.extra, [offer]: taken } };
}
