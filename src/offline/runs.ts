import { create } from 'zustand';
import { startPerformanceTrace } from '../reports/traces.ts';
import { currentSession, isSessionChanging } from '../session/session.ts';
import { type SubmissionIdentity, submissionIdentity } from '../session/submissionIdentity.ts';
import type { CompanySettings } from '../session/user.ts';
import { useLocalData } from '../storage/localData.ts';
import type { Queries } from '../storage/queries.ts';

/** The user for whom documents are stored and sent, for as long as they are signed in. */
export interface Sender {
  readonly db: Queries['db'];
  readonly identity: SubmissionIdentity;
  readonly company: CompanySettings;
  /** The session's. */
  readonly mark: string;
  /** False once the session has ended, or is ending: then nothing more may be sent. */
  isCurrent(): boolean;
}

export function currentSender(): Sender | undefined {
  const { mark, user } = currentSession() ?? {};
  const { data } = useLocalData.getState();
  const company = user?.companySettings;
  const identity = submissionIdentity(user?.id, company?.id);
  if (mark === undefined || !data || !company || !identity) return;
  return {
    db: data.db,
    identity,
    company,
    mark,
    isCurrent: () => currentSession()?.mark === mark && !isSessionChanging(),
  };
}

/** The queue's work that is under way now. */
export const useRuns = create<Partial<Record<RunName, boolean>>>(() => ({}));

type RunName = 'documents' | 'signed documents' | 'e-invoices';

/**
 * Work of which only one run goes at a time. A call meanwhile joins that run, which then works once more, for what was added. Each run begins with a
 * new memory of what it has done.
 */
export function oneAtATime<Memory>(
  name: RunName,
  begin: () => Memory,
  work: (sender: Sender, memory: Memory) => Promise<void>,
): () => Promise<void> {
  let running: { mark: string; isAskedAgain: boolean; done: Promise<void> } | undefined;

  async function run(sender: Sender, asked: { isAskedAgain: boolean }) {
    const memory = begin();
    useRuns.setState({ [name]: true });
    const trace = startPerformanceTrace('background', 'unsyncedDocuments.syncAll', name);
    try {
      while (asked.isAskedAgain && sender.isCurrent()) {
        asked.isAskedAgain = false;
        await work(sender, memory);
      }
      trace.finish('ok');
    } finally {
      trace.finish('internalError');
      if (running === asked) {
        running = undefined;
        useRuns.setState({ [name]: false });
      }
    }
  }

  return () => {
    const sender = currentSender();
    if (!sender) return Promise.resolve();
    if (running?.mark === sender.mark) {
      running.isAskedAgain = true;
      return running.done;
    }
    const started = { mark: sender.mark, isAskedAgain: true, done: Promise.resolve() };
    running = started;
    started.done = run(sender, started);
    return started.done;
  };
}
