import { reportError } from '../../reports/reports.ts';
import { customersPatience } from '../../server/silence.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { changesSince } from '../copying/sourceChanges.ts';
import { contentOf, type SourceTerms } from '../copying/sourceContent.ts';
import type { Draft } from '../drafts/draft.ts';
import { readableKey } from '../readableKey.ts';
import type { OpenDocument } from './openDocument.ts';
import { loadSources } from './opening/sources.ts';
import { canAsk, warningsBefore } from './warningsBefore.ts';

/**
 * Looks again at the documents that this one is made of, before it is concluded: what has changed there since it was begun, and what was done
 * already that it would do once more. One sentence each, for above the question whether to conclude it. Nothing when it can't be concluded any more,
 * and the user knows why.
 *
 * Nobody is held up while the server can't say. Only a change of a saved document waits for it: what fails then is thrown.
 */
export async function lookAgain(document: Editing): Promise<string[] | undefined> {
  const findChanges = document.now().updateExisting ? changesInReplaced : changesInSources;
  const [changes, warnings] = await Promise.all([findChanges(document), warningsBefore(document)]);
  return changes && [...warnings, ...changes];
}

type Editing = Pick<OpenDocument, 'type' | 'now'>;

async function changesInSources({ type, now }: Editing): Promise<string[]> {
  const { sources = [], negateValues } = now();
  const [first] = sources;
  if (!first || !canAsk()) return [];
  // All are of one kind, and the same of their goods were meant.
  const { kind, modifierChar } = first;
  const wanted = { acKeys: sources.map(({ acKey }) => acKey), negateValues, modifierChar };
  const found = await loadSources[kind](wanted, customersPatience).catch(reportError);
  return found ? changesIn(found, { type, now }) : [];
}

function changesIn(found: readonly SourceTerms[], { type, now }: Editing): string[] {
  const draft = now();
  const { sources = [], updateExisting, negateValues } = draft;
  return sources.flatMap((before) => {
    const key = readableKey(before.acKey);
    const source = found.find(({ header }) => header.acKey === before.acKey);
    if (!source) return byKey('document_x_was_deleted_meanwhile', key);
    const { hasNoTerms, presetQuantity } = before;
    const content = contentOf({ ...source, hasNoTerms, presetQuantity }, { updateExisting, negateValues });
    const changes = changesSince(before, content, { draft, type, found }).join('\n');
    return [
      ...(content.hasEnded && !before.hasEnded ? [byKey('order_x_was_ended_meanwhile', key)] : []),
      ...(changes ? [byKey(updateExisting ? 'your_document_undoes_changes_in_x' : 'document_x_was_changed_meanwhile', key, changes)] : []),
    ];
  });
}

/** Nothing when that document has to stay as it is. */
async function changesInReplaced({ type, now }: Editing): Promise<string[] | undefined> {
  const { fromDocAcKey: acKey = '', triedSubmittingGeneric: sent } = now();
  const found = await loadSources.Move({ acKeys: [acKey], updateExisting: true });
  if (found.some(({ isFinal }) => isFinal)) {
    await showError(byKey('issued_document_x_stays', readableKey(acKey)));
    return;
  }
  return hasArrived(sent, found) ? [] : changesIn(found, { type, now });
}

/** Whether the document is as this one was when it was sent, in a try that got no answer. */
function hasArrived(sent: Draft['triedSubmittingGeneric'], found: readonly SourceTerms[]): boolean {
  const written = (code: string | null | undefined, quantity: number) => `${code?.trim()}: ${quantity}`;
  const wanted = sent?.items?.map((line) => written(line?.pantheonAcIdent, line?.quantity ?? 0));
  const there = found.flatMap(({ lines }) => lines).map(({ acIdent, anQty }) => written(acIdent, anQty));
  return wanted?.sort().join('\n') === there.sort().join('\n');
}
