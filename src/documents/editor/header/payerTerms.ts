import type { Article } from '../../../articles/article.ts';
import { THeSetItemPagedQuery } from '../../../articles/articles.generated.ts';
import { type Customer, payingSubject } from '../../../customers/customer.ts';
import { handledQuery, unnoticed } from '../../../server/handled.ts';
import type { DocumentType } from '../../../session/user.ts';
import { writeDateTime } from '../../../text/dates.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { showToast } from '../../../ui/dialogs/messages.tsx';
import { typeVariables } from '../../articlePicker/articleFilters.ts';
import { articleCode, type DraftLine } from '../../drafts/draftLine.ts';
import { newLine } from '../lines/newLine.ts';
import type { OpenDocument } from '../openDocument.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';

/** So that a long document doesn't take the line from the next scan. */
const atOnce = 4;

/**
 * When somebody else is to pay, the lines get his terms: otherwise the total on the screen isn't the one that the ERP books. What the user
 * entered himself stays.
 */
export async function askForTerms({ draft, type, fillIn }: OpenDocument, before: Customer | undefined) {
  const { customer, items } = draft;
  const codes = [...new Set(items.map(articleCode))].filter(truthy);
  const known = new Map<string, Article>();
  const variables = {
    ...typeVariables(type),
    acWarehouse: effectiveWarehouse(draft, type)?.acSubject ?? '',
    subject: payingSubject(customer),
    showOnlyInStock: false,
    dateNow: writeDateTime(new Date()),
    first: 10,
  };
  const ask = async () => {
    for (let code = codes.pop(); code; code = codes.pop()) {
      const { tHeSetItemPagedParametrizedDto: found } = await handledQuery(THeSetItemPagedQuery, { ...variables, search: code }, unnoticed);
      const article = found?.nodes?.find((node) => node?.acIdent?.trim() === code);
      if (article) known.set(code, article);
    }
  };
  const isKnown = await Promise.all(Array.from({ length: atOnce }, ask)).then(
    () => true,
    () => false,
  );
  fillIn((newest) => {
    if (newest.customer !== customer) return newest;
    const priced = (line: DraftLine) => withTerms(line, known.get(articleCode(line) ?? ''), before, customer, type);
    return { ...newest, items: newest.items.map(priced) };
  });
  if (!isKnown) showToast(byKey('prices_may_differ'));
}

export function withTerms(
  line: DraftLine,
  article: Article | undefined,
  before: Customer | undefined,
  customer: Customer | undefined,
  type: DocumentType,
): DraftLine {
  if (!article || !line.article) return line;
  const [old, now] = [newLine(line.article, 0, before, type).entered, newLine(article, 0, customer, type).entered];
  const { price, rebate1 } = line.entered;
  const entered = {
    ...line.entered,
    price: price === old.price ? now.price : price,
    rebate1: rebate1 === old.rebate1 ? now.rebate1 : rebate1,
  };
  return { ...line, article, entered };
}
