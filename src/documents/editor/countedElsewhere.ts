import { GetExistingInventoryIdentsQuery } from '../../moves/moves.generated.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { customersPatience } from '../../server/silence.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { articleCode } from '../drafts/draftLine.ts';
import { nameWithCode } from '../lists/parts.ts';
import type { OpenDocument } from './openDocument.ts';

/** Learns which articles others have counted lately: the editor marks them. The draft knows those that were counted when it was begun. */
export async function findCountedElsewhere({ type, view, fillIn }: Pick<OpenDocument, 'type' | 'view' | 'fillIn'>): Promise<void> {
  if (type.existingInventoryCheckDays == null) return;
  const { existingInventoryIdents } = await handledQuery(
    GetExistingInventoryIdentsQuery,
    { documentId: type.id },
    { ...unnoticed, patience: customersPatience },
  );
  const counted = withoutNulls(existingInventoryIdents);
  view.setState({ countedElsewhere: new Set(counted) });
  fillIn(({ countedBefore }) => (countedBefore ? undefined : { countedBefore: counted }));
}

/**
 * Names the articles of a stocktaking that others have counted too since it was begun, also while it was kept for later. None when nobody has, or
 * when the server can't say.
 */
export async function countedMeanwhile(document: Pick<OpenDocument, 'type' | 'view' | 'now' | 'fillIn'>): Promise<string[]> {
  const { items, triedAt, countedBefore } = document.now();
  // It may have been counted by this very document, whose saving got no answer.
  if (triedAt) return [];
  const before = new Set(countedBefore);
  await findCountedElsewhere(document).catch(reportError);
  const { countedElsewhere: now } = document.view.getState();
  const isNews = (code: string | null | undefined) => !!code && now.has(code) && !before.has(code);
  const counted = items.flatMap((line) => (isNews(line.article?.acIdent) ? nameWithCode(line.article?.acName, articleCode(line)) : []));
  return counted.length ? [byKey('counted_elsewhere_meanwhile', [...new Set(counted)].join('\n'))] : [];
}
