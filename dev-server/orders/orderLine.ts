import type { THeSetItem } from '../core/rows.generated.ts';
import { type LineTerms, lineAmounts } from '../documents/documentAmounts.ts';

/** What a line of an order says of its article, and what it costs. */
export function orderLine(article: THeSetItem, terms: LineTerms) {
  const { anRtprice: _retail, acVatcode: _code, anPvocvat: _tax, ...amounts } = lineAmounts(terms, article);
  return { acIdent: article.acIdent, acName: article.acName, acUm: article.acUm, acUM2: article.acUm2, ...amounts };
}
