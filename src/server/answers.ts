import { QueryClient } from '@tanstack/react-query';
import { create } from 'zustand';

/** An answer is old at once, also after the device's clock was set back: by the clock it comes from the future then. */
const staleTime = Number.NEGATIVE_INFINITY;

/** Answers of the server, kept whole by operation and variables. Each session and each server has its own. */
export const useAnswers = create(() => ({ client: newClient() }));

function newClient() {
  return new QueryClient({ defaultOptions: { queries: { retry: false, refetchOnWindowFocus: false, networkMode: 'always', staleTime } } });
}

export function forgetAnswers() {
  useAnswers.getState().client.clear();
  useAnswers.setState({ client: newClient() });
}
