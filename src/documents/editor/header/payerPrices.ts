import type { Article } from '../../../articles/article.ts';
import { byKey } from '../../../text/texts.ts';
import { showToast } from '../../../ui/dialogs/messages.tsx';
import { articleForPayer } from '../../articlePicker/articleByCode.ts';
import { articleCode } from '../../drafts/draftLine.ts';
import type { OpenDocument } from '../openDocument.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';
import { unsettledLines, withPayerPrices } from './payerTerms.ts';

/** So that a long document doesn't take the line from the next scan. */
const atOnce = 4;

/**
 * Has the lines get what was agreed with the payer, and what the warehouse has of them. Until it is known, or known to be missing, the document can't
 * be concluded.
 */
export function loadPayerPrices(document: OpenDocument) {
  const { view } = document;
  const loading = load(document).finally(() => {
    // Another customer or warehouse may have been chosen meanwhile, whose prices are still on their way.
    if (view.getState().payerPrices === loading) view.setState({ payerPrices: undefined });
  });
  view.setState({ payerPrices: loading });
}

async function load(document: OpenDocument): Promise<void> {
  const { type, fillIn } = document;
  const draft = document.now();
  const { customer } = draft;
  const wanted = new Map(unsettledLines(draft).flatMap((line) => (line.article ? [[articleCode(line), line.article]] : [])));
  const found = new Map<string | undefined, Article>();
  const all = wanted.size;
  const warehouse = effectiveWarehouse(draft, type)?.acSubject ?? '';
  const ask = async () => {
    for (const [code, article] of wanted) {
      wanted.delete(code);
      const priced = await articleForPayer(article, { type, warehouse, customer });
      if (priced) found.set(code, priced);
    }
  };
  // After one question has failed, the others needn't be asked.
  await Promise.all(Array.from({ length: atOnce }, ask)).catch(() => wanted.clear());
  const lacksPayerPrices = found.size < all || undefined;
  let isWanted = false;
  fillIn((newest) => {
    isWanted = newest.customer === customer && newest.warehouse === draft.warehouse;
    return isWanted ? { ...withPayerPrices(newest, found, type), lacksPayerPrices } : undefined;
  });
  if (isWanted && lacksPayerPrices) showToast(byKey('payer_prices_not_loaded'));
}
