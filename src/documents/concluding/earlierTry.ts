import type { Customer } from '../../customers/customer.ts';
import { isForOneOf } from '../../offline/arrivedDocuments.ts';
import { mayBeUnderWay } from '../../offline/tries.ts';
import { failureText } from '../../server/failure.ts';
import { clockTolerance } from '../../server/silence.ts';
import { documentTypes, type User } from '../../session/user.ts';
import { readDateTime } from '../../text/dates.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { formatDateTime, formatMoney, formatNumberAs } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { roundToSensible, sum } from '../../text/round.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { showsTotals } from '../documentTypes.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode } from '../drafts/draftLine.ts';
import type { Found, Search } from './concludedKinds.ts';

/** The part of a draft that tells which document may have come of it. */
type Tried = Pick<Draft, 'triedAt' | 'triedSubmittingGeneric' | 'docType' | 'adDate' | 'date' | 'currency'> & {
  customer?: Partial<Pick<Customer, 'acSubject' | 'acPayer'>>;
};

/** The values of a draft that the server certainly doesn't have. */
export const notTried = { triedAt: undefined, triedSubmittingGeneric: undefined } satisfies Partial<Draft>;

/** Stands for: the document isn't there. */
const notThere = Symbol('not there');

/**
 * Finds the document that the server may have made of a draft whose saving got no answer: the user says which of those entered since it is. Answers
 * its key, or a record without one when it isn't there; nothing when neither the user nor the server can say, or the user has gone back.
 */
export async function findEarlierTry(
  draft: Tried,
  find: (search: Search) => Promise<Found[]>,
  user: User | undefined,
): Promise<{ acKey?: string } | undefined> {
  const { triedAt, docType = '', adDate, date } = draft;
  if (!triedAt) return {};
  const isHere = stayingHere();
  try {
    // Documents are listed by their own date, which the user may have chosen.
    const days = [triedAt, adDate, date].flatMap((each) => (each ? readDateTime(each).getTime() : []));
    const userNumber = user?.pantheonUser?.pantheonAnUserId ?? undefined;
    const found = await withOverlay(() => find({ docType, from: new Date(Math.min(...days) - day).toISOString(), userNumber }));
    if (!isHere()) return;
    // The total that was sent says nothing of a document that shows no prices: the ERP sets them.
    const type = documentTypes(user).find((each) => each.type === docType);
    const total = type && !showsTotals(type) ? undefined : draft.triedSubmittingGeneric?.fiscalTotal;
    const possible = found.filter((each) => mayBe(each, { customer: draft.customer, total }, readDateTime(triedAt)));
    if (!possible.length) return await unlessUnderWay(draft);
    const picked = await showOptionPicker<Found | typeof notThere>(
      byKey('is_the_document_among_these'),
      [...possible, notThere],
      (option) => (option === notThere ? byKey('document_is_not_there') : asAcKey(option.acKey, user?.companySettings)),
      {
        text: byKey('last_try_got_no_answer'),
        mapToSubtitle: (option) =>
          option === notThere
            ? undefined
            : concat([formatDateTime(option.time), option.total == null ? undefined : formatMoney(option.total, draft.currency)], ' · '),
      },
    );
    if (picked === undefined) return;
    return picked === notThere ? await unlessUnderWay(draft) : { acKey: picked.acKey };
  } catch (failure) {
    await showError(`${byKey('last_try_got_no_answer')} ${failureText(failure)}`);
  }
}

/** The answer for a document that isn't there. One that may still come would be saved twice: then there is none, and the user reads why. */
async function unlessUnderWay(draft: Tried): Promise<object | undefined> {
  if (!mayBeUnderWay(draft)) return {};
  await showInfo(byKey('server_may_still_save_document'));
}

/** In milliseconds: so far somebody may have set the clock of this device wrong. */
const day = 24 * 60 * 60_000;

/**
 * A document of the server may have come of this draft, whose saving got no answer: it is of the same customer, and was entered since. One of the
 * same total may also have been entered before, by a clock that is wrong.
 */
function mayBe({ time, partners, total }: Found, sent: Pick<Tried, 'customer'> & Pick<Found, 'total'>, triedAt: Date): boolean {
  const after = time ? readDateTime(time).getTime() - triedAt.getTime() : 0;
  const isSameTotal = total == null || sent.total == null || Math.abs(total - sent.total) < 0.05;
  return after >= (isSameTotal ? -day : -clockTolerance) && isForOneOf(partners, [sent.customer?.acSubject, sent.customer?.acPayer]);
}

/** The changes of a draft's lines since it was sent. A document that came of it lacks them. */
export function changedSinceTry({ triedSubmittingGeneric: sent, items }: Pick<Draft, 'triedSubmittingGeneric' | 'items'>): string[] {
  if (!sent) return [];
  const before = (sent.items ?? []).map((line) => ({
    code: line?.pantheonAcIdent?.trim() ?? '',
    name: '',
    quantity: -(line?.quantity ?? 0),
  }));
  const now = items.map((line) => ({ code: articleCode(line) ?? '', name: line.article?.acName?.trim(), quantity: line.entered.quantity }));
  return [...groupBy([...now, ...before], ({ code }) => code)].flatMap(([code, lines]) => {
    const more = roundToSensible(sum(lines.map(({ quantity }) => quantity)));
    return more ? `${concat([lines[0].name, code], ', ')}: ${more > 0 ? '+' : ''}${formatNumberAs(more, '0.###')}` : [];
  });
}
