import { stayingHere } from '../ui/navigation.tsx';
import { tellFailure } from './tellFailure.ts';

/** The answer of an operation that leaves its failures to the caller. After a failure it is nothing, and the user has read why. */
export async function loaded<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load();
  } catch (failure) {
    await tellFailure(failure);
  }
}

/** The same for what opens something: nothing either when the user has gone elsewhere meanwhile. */
export async function loadedHere<T>(load: () => Promise<T>): Promise<T | undefined> {
  const isHere = stayingHere();
  const answer = await loaded(load);
  return isHere() ? answer : undefined;
}
