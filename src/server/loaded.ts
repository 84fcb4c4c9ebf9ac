import { tellFailure } from './tellFailure.ts';

/** The answer of an operation that leaves its failures to the caller. After a failure it is nothing, and the user has read why. */
export async function loaded<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load();
  } catch (failure) {
    await tellFailure(failure);
  }
}
