import { QueryClient, type QueryKey } from '@tanstack/react-query';
import { create } from 'zustand';
import { memory } from '../storage/small/memory.ts';

/** An answer is old at once, also after the device's clock was set back: by the clock it comes from the future then. */
const staleTime = Number.NEGATIVE_INFINITY;

/**
 * While somebody signs out, their last page is still there for a moment: it asks nothing more. A query with an `enabled` of its own
 * would ask all the same: `skipToken` leaves one out.
 */
const enabled = () => memory.get('auth_token') !== undefined;

/** Answers of the server, kept whole by operation and variables. Each session and each server has its own. */
export const useAnswers = create(() => ({ client: newClient() }));

function newClient() {
  const queries = { enabled, retry: false, refetchOnWindowFocus: false, networkMode: 'always', staleTime } as const;
  return new QueryClient({ defaultOptions: { queries } });
}

export function forgetAnswers() {
  useAnswers.getState().client.clear();
  useAnswers.setState({ client: newClient() });
}

/**
 * Shows at once what the server has just accepted: `change` makes it of what is known, if anything is. An answer that is still on its way is older,
 * and doesn't undo that.
 */
export async function changeAnswer<Answer>(queryKey: QueryKey, change: (known: Answer | undefined) => Answer | undefined): Promise<void> {
  const { client } = useAnswers.getState();
  await client.cancelQueries({ queryKey });
  client.setQueryData<Answer>(queryKey, change);
}
