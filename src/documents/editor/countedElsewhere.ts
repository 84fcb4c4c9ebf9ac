import { GetExistingInventoryIdentsQuery } from '../../moves/moves.generated.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { articleCode } from '../drafts/draftLine.ts';
import { nameWithCode } from '../lists/parts.ts';
import type { OpenDocument } from './openDocument.ts';

/** In milliseconds. A stocktaking can be concluded without the answer. */
const patience = 3000;

/** Learns which articles others have counted lately: the editor marks them. */
export async function findCountedElsewhere({ type, view }: Pick<OpenDocument, 'type' | 'view'>): Promise<void> {
  if (type.existingInventoryCheckDays == null) return;
  const { existingInventoryIdents } = await handledQuery(
    GetExistingInventoryIdentsQuery,
    { documentId: type.id },
    { ...unnoticed, patience },
  );
  view.setState({ countedElsewhere: new Set(withoutNulls(existingInventoryIdents)) });
}

/** Names the articles of a stocktaking that others have counted too since it was opened. None when nobody has, or when the server can't say. */
export async function countedMeanwhile(document: Pick<OpenDocument, 'type' | 'view' | 'now'>): Promise<string[]> {
  const { items, triedAt } = document.now();
  // It may have been counted by this very document, whose saving got no answer.
  if (triedAt) return [];
  const { countedElsewhere: before } = document.view.getState();
  await findCountedElsewhere(document).catch(reportError);
  const { countedElsewhere: after } = document.view.getState();
  const isNews = (code: string | null | undefined) => !!code && after.has(code) && !before.has(code);
  const counted = items.flatMap((line) => (isNews(line.article?.acIdent) ? nameWithCode(line.article?.acName, articleCode(line)) : []));
  return counted.length ? [byKey('counted_elsewhere_meanwhile', [...new Set(counted)].join('\n'))] : [];
}
