import { THeStockSerialNosPagedParametrizedQuery } from '../../articles/stock.generated.ts';
import { codebookQuery } from '../../codebooks/codebookQuery.ts';
import { isUnnumbered } from '../../serialNumbers/serialsInDraft.ts';
import { unnoticed } from '../../server/handled.ts';
import { customersPatience } from '../../server/silence.ts';
import { articleCode } from '../drafts/draftLine.ts';
import type { OpenDocument } from './openDocument.ts';
import { effectiveWarehouse } from './opening/newDraft.ts';

/**
 * Learns which serial numbers the document's warehouse has of articles whose lines name none. Lines that were copied know those of the warehouse
 * and of the day from which they were copied.
 */
export async function lookForSerials({ type, now, note }: Pick<OpenDocument, 'type' | 'now' | 'note'>): Promise<void> {
  const draft = now();
  const acWarehouse = effectiveWarehouse(draft, type)?.acSubject;
  const codes = new Set(draft.items.flatMap((line) => (isUnnumbered(line, draft, type) && articleCode(line)) || []));
  if (!codes.size || !acWarehouse) return;
  const found = await Promise.all(
    [...codes].map(async (acIdent) => {
      const variables = { acIdent, acWarehouse, search: '', first: 50, usedSerials: [] };
      const answer = await codebookQuery(THeStockSerialNosPagedParametrizedQuery, variables, type, {
        ...unnoticed,
        patience: customersPatience,
      }).catch(() => null);
      return [acIdent, answer?.tHeStockSerialNosPagedParametrized?.nodes] as const;
    }),
  );
  const stocks = new Map(found);
  const items = now().items.map((line) => {
    const tHeStockSerialNos = stocks.get(articleCode(line) ?? '');
    return line.article && tHeStockSerialNos ? { ...line, article: { ...line.article, tHeStockSerialNos } } : line;
  });
  note({ items });
}
