import { isIssued } from '../../fiscal/issued.ts';
import { currentUser } from '../../session/session.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import type { SourceLine } from '../copying/conversion.ts';
import { changesSince, contentOf } from '../copying/replacedContent.ts';
import type { Draft } from '../drafts/draft.ts';
import type { OpenDocument } from './openDocument.ts';
import { moveSource } from './opening/sources.ts';

/**
 * Asks before a changed document takes the place of one that somebody else has changed meanwhile. False: it stays as it is, and the user knows why.
 * The server has to answer for that; its failures are thrown.
 */
export async function mayReplace({ now }: Pick<OpenDocument, 'now'>): Promise<boolean> {
  const { updateExisting, fromDocAcKey: acKey, replacedContent: before, triedSubmittingGeneric: sent } = now();
  if (!updateExisting || !acKey) return true;
  const [header] = await moveSource.headers({ acKeys: [acKey], updateExisting });
  if (!header) return true;
  const key = asAcKey(acKey, currentUser()?.companySettings);
  if (isIssued(header)) {
    await showError(byKey('issued_document_x_stays', key));
    return false;
  }
  const lines = before ? await moveSource.lines({ ackeys: [acKey], warehouse: '' }) : [];
  if (!before || hasArrived(sent, lines)) return true;
  const changes = changesSince(before, contentOf({ header, lines }));
  return (
    !changes.length || (await confirm(byKey('document_x_was_changed_meanwhile', key, changes.join('\n')), { critical: true })) === true
  );
}

/** Whether the document is as this one was when it was sent, in a try that got no answer. */
function hasArrived(sent: Draft['triedSubmittingGeneric'], lines: readonly SourceLine[]): boolean {
  const written = (code: string | null | undefined, quantity: number) => `${code?.trim()}: ${quantity}`;
  const wanted = sent?.items?.map((line) => written(line?.pantheonAcIdent, line?.quantity ?? 0));
  const there = lines.map(({ acIdent, anQty }) => written(acIdent, anQty));
  return wanted?.sort().join('\n') === there.sort().join('\n');
}
