import { changeAnswer, useAnswers } from '../../server/answers.ts';
import { NoAnswer } from '../../server/failure.ts';
import { answerKey, handledQuery, toldByCaller } from '../../server/handled.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import type { Customer } from '../customer.ts';
import { SingleTHeSetSubjQuery } from '../customers.generated.ts';
import { type Change, codeOf } from './record.ts';

const keyOf = (acSubject: string) => answerKey(SingleTHeSetSubjQuery, { acSubject });

/** The customer as the server has them. Until that has come, the chosen row of a list stands in, which may know little. */
export function useCustomer(chosen: Customer) {
  const { data, error, isFetching } = useAnswer(SingleTHeSetSubjQuery, { acSubject: codeOf(chosen) });
  const loaded = data?.singleTHeSetSubj;
  /** Only the whole record may be changed: what is missing in another one would be emptied on the server. */
  const demandWhole = async (): Promise<Customer | undefined> => {
    if (loaded) return loaded;
    const isHere = stayingHere();
    const whole = await latestCustomer(codeOf(chosen), isHere);
    return isHere() ? whole : undefined;
  };
  return { customer: loaded ?? chosen, isWhole: !!loaded, error: loaded ? undefined : error, isFetching, demandWhole };
}

/**
 * Answers the customer as the server has them by now, and shows that on their card too: a colleague may have changed something since. Without an
 * answer the user reads why, if they still wait for it.
 */
export async function latestCustomer(acSubject: string, isAwaited = () => true): Promise<Customer | undefined> {
  try {
    const { singleTHeSetSubj: latest } = await handledQuery(SingleTHeSetSubjQuery, { acSubject }, toldByCaller);
    if (latest) return latest;
    if (isAwaited()) await showError(byKey('customer_not_found'));
  } catch (failure) {
    if (!isAwaited()) return;
    await (failure instanceof NoAnswer ? showError(byKey('customer_needs_server')) : tellFailure(failure));
  }
}

type KnownCustomer = { singleTHeSetSubj: Customer | null };

/** The customer as the server last said, and with what it has accepted since. */
export const knownCustomer = (code: string) => useAnswers.getState().client.getQueryData<KnownCustomer>(keyOf(code))?.singleTHeSetSubj;

/** Shows at once what the server has accepted, and then what it has by now. */
export async function showChange(code: string, change: Change) {
  await changeAnswer<KnownCustomer>(keyOf(code), (known) =>
    known?.singleTHeSetSubj ? { singleTHeSetSubj: change(known.singleTHeSetSubj) } : known,
  );
  void reloadCustomer(code);
}

/** Asks again for all that the server didn't answer, the debts too. */
export const retryFailed = () =>
  useAnswers.getState().client.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' });

/** Loads the customer again, after something may have changed. */
export const reloadCustomer = (code: string) => useAnswers.getState().client.invalidateQueries({ queryKey: keyOf(code) });
