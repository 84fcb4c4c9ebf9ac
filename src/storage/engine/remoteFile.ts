/*
 * Turns calls into numbered messages to a worker and its answers back into promises. Each question
 * waits in `asked` under its number until the answer with that number arrives. Once the worker
 * breaks down or is stopped, `end` is set, and both waiting and later questions are rejected with
 * it.
 */
import { LocalDataError } from '../trouble.ts';
import type { UserFile } from './userFile.ts';
import type { Failure, Request, Response } from './worker.ts';

type Name = keyof UserFile;

/** SQLite, or the device, refused something. */
export class FileError extends Error {
  /**
   * `connection.ts` tells a full device from a damaged file by the lowest byte of this.
   */
  readonly code?: number;

  constructor({ message, code }: Failure) {
    super(message);
    this.name = 'FileError';
    this.code = code;
  }
}

export interface RemoteFile {
  opened: Promise<void>;
  ask<N extends Name>(name: N, ...args: Parameters<UserFile[N]>): Promise<Awaited<ReturnType<UserFile[N]>>>;
  stop(): void;
}

/** A user's file in its worker. `onElsewhere` hears when another tab has the files; this one gets them later. */
export function remoteFile(userId: string, server: string, onElsewhere: () => void): RemoteFile {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  const asked = new Map<number, { resolve: (result: never) => void; reject: (error: Error) => void }>();
  let questions = 0;
  /** Nobody answers any more. */
  let end: Error | undefined;

  worker.onmessage = ({ data }: MessageEvent<Response>) => {
    if (data === 'elsewhere') return onElsewhere();
    if (data === 'unloaded') return endWith(new LocalDataError('unloaded'));
    const [number, result, failure] = data;
    // Nothing is found here when the question was already rejected by `endWith`.
    const question = asked.get(number);
    asked.delete(number);
    if (failure) question?.reject(new FileError(failure));
    else question?.resolve(result as never);
  };
  worker.onerror = ({ message }) => endWith(new LocalDataError('unloaded', message));

  function endWith(error: Error) {
    // The first reason stays: a `stop` after a breakdown still rejects with 'unloaded', not
    // 'closed'.
    end ??= error;
    for (const { reject } of asked.values()) reject(end);
    asked.clear();
  }

  function send<Result>(name: Name, args: unknown[]): Promise<Result> {
    if (end) return Promise.reject(end);
    return new Promise<Result>((resolve, reject) => {
      const number = ++questions;
      asked.set(number, { resolve, reject });
      // Answers and files are too large to copy: they move.
      const moved = args.flatMap((arg) => (arg instanceof Uint8Array ? [arg.buffer] : []));
      // The caller's arrays are empty after this, and the whole buffer goes even if the array
      // shows only a part of it.
      worker.postMessage([number, name, args] satisfies Request, moved as ArrayBuffer[]);
    });
  }

  return {
    opened: send<void>('open', [userId, server]),
    ask: (name, ...args) => send(name, args),
    stop() {
      // This cuts off work under way, so whoever wants the file closed properly asks for `close`
      // and waits first.
      worker.terminate();
      endWith(new LocalDataError('closed'));
    },
  };
}
