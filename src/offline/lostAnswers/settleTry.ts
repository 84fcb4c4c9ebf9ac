import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { type Outcome, type SentKind, type Try, whatCameOf } from './earlierTries.ts';

/** The end of a try. */
export interface Settled {
  /** The record that came of it; none when it isn't there, and may be sent. */
  name?: string;
  /** The user has said so, and may be wrong. */
  isChosen?: boolean;
}

/**
 * What came of a try, for a user who waits. Where neither the server nor this device can tell, they do. Nothing when nobody can say yet, or when the
 * user has gone back: then they know why.
 */
export async function settleTry<Sent, There>(kind: SentKind<Sent, There>, tried: Try<Sent>): Promise<Settled | undefined> {
  const isHere = stayingHere();
  try {
    const outcome = await withOverlay(() => whatCameOf(kind, tried));
    if (isHere()) return await settledBy(kind, outcome);
  } catch (failure) {
    await showError(`${byKey('last_try_got_no_answer')} ${failureText(failure)}`);
  }
}

/** The same for who has looked already. */
export async function settledBy<Sent, There>(kind: SentKind<Sent, There>, outcome: Outcome<There>): Promise<Settled | undefined> {
  if (outcome.state === 'there') return { name: outcome.name };
  if (outcome.state === 'missing') return {};
  const chosen = outcome.state === 'undecided' ? await chooseFrom(kind, outcome.options) : null;
  if (chosen === undefined) return;
  if (chosen) return { name: kind.nameOf(chosen), isChosen: true };
  if (outcome.until === undefined) return { isChosen: true };
  await tellUnderWay(outcome.until);
}

/** Tells that what was sent may still come, and how long to wait. */
export function tellUnderWay(until: number): Promise<void> {
  const seconds = Math.max(1, Math.ceil((until - Date.now()) / 1000));
  return showInfo(byKey('server_may_still_save_x', seconds > 90 ? `${Math.ceil(seconds / 60)} min` : `${seconds} s`));
}

async function chooseFrom<Sent, There>({ describe }: SentKind<Sent, There>, records: There[]): Promise<There | null | undefined> {
  const isHere = stayingHere();
  const options = await withOverlay(() => Promise.all(records.map(async (record) => ({ record, ...(await describe?.(record)) }))));
  if (!isHere()) return;
  const chosen = await showOptionPicker(byKey('is_it_among_these'), options, ({ title }) => title, {
    text: byKey('last_try_got_no_answer'),
    mapToSubtitle: ({ text }) => text,
    noneOfThese: byKey('it_is_not_there'),
  });
  return chosen === null ? null : chosen?.record;
}
