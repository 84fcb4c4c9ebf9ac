import { nextNumber } from '../../../offline/documentNumbers.ts';
import { dprint } from '../../../reports/log.ts';
import { currentUser } from '../../../session/session.ts';
import { companyCurrency } from '../../../session/user.ts';
import { noteToConclude } from '../../../storage/drafts/toConclude.ts';
import { memory } from '../../../storage/small/memory.ts';
import { canOpen, loadAhead, open, stayingHere } from '../../../ui/navigation.tsx';
import { chosenCategory } from '../../articlePicker/articleFilters.ts';
import type { SourceDocument } from '../../copying/copyDocuments.ts';
import { replacedNumber } from '../../documentKeys.ts';
import type { Draft, SourceContent } from '../../drafts/draft.ts';
import { hasDraftsInMenu } from '../../functionalities.ts';
import { findCountedElsewhere } from '../countedElsewhere.ts';
import { isPaidByType, payMethodOf, payMethodPatch, presetPayMethod } from '../header/payMethod.ts';
import { type OpenDocument, openDocument } from '../openDocument.ts';
import { takeUpPallet } from '../scanning/pallets.ts';
import { type DraftStart, madeFrom, newDraft, withPresentSettings } from './newDraft.ts';

interface Opening extends Omit<DraftStart, 'currency'> {
  /** One that was kept for later. */
  stored?: Draft;
  /** Documents that it is made from. */
  sources?: readonly SourceDocument[];
  /** What these looked like, where that matters later. */
  contents?: readonly SourceContent[];
  /** It takes back what they did. */
  negateValues?: boolean;
  /** It changes an order that stays as it is. */
  isSecond?: boolean;
}

/**
 * Opens the editor with a new document, or with one that was kept; answers when it is closed. False: it didn't open, and nothing was begun.
 */
export async function openEditor({ stored, sources = [], contents, negateValues, isSecond, ...beginning }: Opening): Promise<boolean> {
  const isHere = stayingHere();
  if (!(await canOpen('documentEditor')) || !isHere()) return false;
  const company = currentUser()?.companySettings;
  const currency = companyCurrency(company);
  const now = new Date();
  const begun = stored ? withPresentSettings(stored, beginning, now) : newDraft({ ...beginning, currency }, now);
  const copy = sources.length ? { ...madeFrom(begun, sources, { ...beginning, negateValues }), sources: contents, isSecond } : begun;
  const draft = !stored && isPaidByType(copy, beginning.type) ? { ...copy, ...payMethodPatch({}) } : copy;
  const document = openDocument({ ...beginning, company, draft, isStored: !!stored });
  if (!stored) memory.clear({ key: chosenCategory });
  // No place in the menu leads to its drafts: the first page names them.
  if (!hasDraftsInMenu(document.type)) void noteToConclude(document.place);
  // Nobody waits for these: what can't be loaded stays empty.
  if (!stored) void fillPayMethod(document, copy).catch((failure) => dprint('No default payment method', failure));
  void fillNumber(document).catch((failure) => dprint('Document number unknown', failure));
  void takeUpPallet(document).catch((failure) => dprint('The last pallet is not readable', failure));
  void findCountedElsewhere(document).catch((failure) => dprint('Other stocktakings unknown', failure));
  // Bills are printed without a connection too.
  if (document.type.mustFiscalize) loadAhead('ticketOnScreen');
  await open('documentEditor', { document });
  return true;
}

async function fillPayMethod({ type, now, fillIn }: OpenDocument, copy: Draft) {
  const { acPayMethod: before } = now();
  // That of the sources counts where the company doesn't have the one of the type. Where that can't be known, only bills wait for it.
  const copied = copy.acPayMethod !== before && payMethodOf(copy);
  const preset = presetPayMethod(now(), type);
  const method = (await (type.mustFiscalize ? preset : preset.catch(() => undefined))) ?? copied;
  // The user may have chosen another one meanwhile.
  if (method) fillIn(({ acPayMethod }) => (acPayMethod === before ? method : undefined));
}

/** The number of a draft that was kept may be taken by now. */
async function fillNumber({ type, now, fillIn }: OpenDocument) {
  const draft = now();
  if (type.mustFiscalize) fillIn({ documentCounter: replacedNumber(draft) ?? draft.documentCounter ?? (await nextNumber(type)) });
}
