import { open } from '../../app/navigation.tsx';
import { currentUser } from '../../session/session.ts';
import type { Draft } from '../drafts/draft.ts';
import { type Beginning, newDraft, reopened } from './newDraft.ts';
import { openDocument } from './openDocument.ts';

interface Opening extends Omit<Beginning, 'currency'> {
  /** One that was kept for later. */
  stored?: Draft;
}

/** Opens the editor with a new document, or with one that was kept; answers when it is closed. */
export async function openEditor({ stored, ...beginning }: Opening): Promise<void> {
  const company = currentUser()?.companySettings;
  const currency = company?.primaryCurrency?.trim() || 'EUR';
  const now = new Date();
  const draft = stored ? reopened(stored, beginning, now) : newDraft({ ...beginning, currency }, now);
  await open('documentEditor', { document: openDocument({ ...beginning, company, draft, isStored: !!stored }) });
}
