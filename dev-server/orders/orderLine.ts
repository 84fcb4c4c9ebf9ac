import type { THeSetItem } from '../core/rows.generated.ts';
import { type LineTerms, lineAmounts } from '../documents/documentAmounts.ts';

/** The fields of an order's line that come from its article, and its amounts. */
export function orderLine(article: THeSetItem, terms: LineTerms) {
  const { anRtprice: _retail, acVatcode: _code, anPvocvat: _tax, ...amounts } = lineAmounts(terms, article);
  return { acIdent: article.acIdent, acName: article.acName, acUm: article.acUm, acUM2: article.acUm2, ...amounts };
}
