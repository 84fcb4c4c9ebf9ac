import { dprint } from '../reports/log.ts';
import { inTime } from '../server/inTime.ts';
import { partMissing } from '../server/partMissing.ts';
import { turns } from '../server/turns.ts';
import type { ScriptOutcome, ScriptRun } from './engine.ts';
import { isSecret } from './secrets.ts';

interface Secrecy {
  /** Somebody has typed the script: it stays out of the log, with what comes of it. */
  isTyped?: boolean;
}

/**
 * Runs a script of the company with a record as its `ctx`, away from the app. Answers the text of its last expression, or nothing when it gives
 * none. A script that fails, or has to be stopped, throws.
 */
export async function runScript(script: string | null | undefined, record: object, secrecy?: Secrecy): Promise<string | undefined> {
  const [{ text, error } = {}] = await runForEach(script, [record], secrecy);
  if (error !== undefined) throw new Error(error);
  return text;
}

/**
 * Runs a script of the company with each of many records as its `ctx`, which is far quicker than one by one. One that fails doesn't keep
 * the others from their result.
 */
export async function runForEach(
  script: string | null | undefined,
  records: readonly object[],
  { isTyped }: Secrecy = {},
): Promise<ScriptOutcome[]> {
  if (!script?.trim() || !records.length) return records.map(() => ({}));
  if (!isTyped) dprint(script);
  const texts = records.map((record) => JSON.stringify(record, withoutSecrets));
  const length = texts.reduce((sum, text) => sum + text.length, 0);
  // A cheap terminal reads about a megabyte in a second.
  const outcomes = await inTurn(() => run({ script, records: texts, milliseconds: 1000 + length / 1000 }));
  if (isTyped) return outcomes;
  for (const error of new Set(outcomes.map(({ error }) => error))) if (error !== undefined) dprint(`Error evaluating JS: ${error}`);
  return outcomes;
}

const withoutSecrets = (name: string, value: unknown) => (isSecret(name) ? undefined : value);

/** One job at a time, so that it is known which one has to be ended. */
const inTurn = turns();

let worker: Worker | undefined;

/** Never fails: what went wrong is the outcome of each record. */
async function run(job: ScriptRun): Promise<ScriptOutcome[]> {
  try {
    if (!worker) {
      worker = new Worker(new URL('./scriptWorker.ts', import.meta.url), { type: 'module' });
      await nextMessage(worker).catch((error) => {
        throw partMissing(error);
      });
    }
    // The engine stops most scripts by itself; a second later it is taken for stuck.
    const answer = inTime(nextMessage<ScriptOutcome[]>(worker), job.milliseconds + 1000);
    worker.postMessage(job);
    const outcomes = await answer;
    // In the words of the engine when it stops a script.
    if (!outcomes) throw new Error('InternalError: interrupted');
    return outcomes;
  } catch (failure) {
    worker?.terminate();
    worker = undefined;
    return job.records.map(() => ({ error: (failure as Error).message }));
  }
}

function nextMessage<T>(from: Worker): Promise<T> {
  return new Promise((resolve, reject) => {
    from.onmessage = ({ data }) => resolve(data);
    from.onerror = (event) => {
      event.preventDefault();
      reject(new Error(event.message));
    };
  });
}
