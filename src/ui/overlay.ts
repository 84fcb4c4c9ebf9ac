import { create } from 'zustand';

/** One veil over the whole app while something is under way. It shows as long as one piece of work wants it. */
export const useOverlay = create<{ works: readonly symbol[]; isReplaced: boolean }>(() => ({ works: [], isReplaced: false }));

/** Shows the veil; call the answer to lift it again. */
export function showOverlay(): () => void {
  const work = Symbol('work');
  useOverlay.setState(({ works }) => ({ works: [...works, work] }));
  return () => useOverlay.setState(({ works }) => ({ works: works.filter((other) => other !== work) }));
}

export async function withOverlay<T>(work: () => Promise<T>): Promise<T> {
  const lift = showOverlay();
  try {
    return await work();
  } finally {
    lift();
  }
}

/** For work that shows by itself how far it is: under a veil nobody could stop it. */
export async function withoutOverlay<T>(work: () => Promise<T>): Promise<T> {
  useOverlay.setState({ isReplaced: true });
  try {
    return await work();
  } finally {
    useOverlay.setState({ isReplaced: false });
  }
}

/** Takes the veil away for a message, which must not hide under it, even while work goes on. */
export const liftOverlay = () => useOverlay.setState({ works: [] });
