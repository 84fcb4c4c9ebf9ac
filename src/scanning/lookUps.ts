import { createStore } from 'zustand/vanilla';
import { inTime } from '../server/inTime.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';

/** In milliseconds: so long the user waits for scanned codes before going on without them. */
const patience = 3000;

/** A scanned code of which nobody knows yet what it stands for. */
export interface LookUp {
  readonly code: string;
}

/** The codes that were scanned for a page and haven't taken effect there yet. */
export function lookUps() {
  const pending = createStore<readonly LookUp[]>(() => []);
  /** The codes that came to nothing while the user waited. */
  let refused: string[] = [];
  let goOn = (_isFree: boolean) => {};
  let settling: Promise<boolean> | undefined;

  /** They lead to nothing any more. Answers which codes that are. */
  function drop(): string[] {
    const codes = pending.getState().map(({ code }) => code);
    pending.setState([], true);
    return codes;
  }

  async function wait(): Promise<boolean> {
    if (!pending.getState().length) return true;
    refused = [];
    const answer = new Promise<boolean>((resolve) => {
      goOn = resolve;
    });
    const isFree = await withOverlay(() => inTime(answer, patience));
    if (isFree === false) return false;
    const missing = [...refused, ...drop()];
    if (missing.length) await showError(byKey('codes_x_were_not_taken', missing.join(', ')));
    return true;
  }

  return {
    pending,
    drop,
    begin(code: string): LookUp {
      const lookUp = { code };
      pending.setState((all) => [...all, lookUp], true);
      return lookUp;
    },
    /** It is known what the code stands for. False: nobody waits for that any more. */
    end(lookUp: LookUp): boolean {
      const all = pending.getState();
      pending.setState(
        all.filter((other) => other !== lookUp),
        true,
      );
      // After it has taken effect, which may be a question.
      setTimeout(() => pending.getState().length || goOn(true));
      return all.includes(lookUp);
    },
    refuse: ({ code }: LookUp) => void refused.push(code),
    /** One of the codes wants something from the user, and goes before what they were about to do. */
    interrupt: () => goOn(false),
    /**
     * Waits for the scanned codes before the user goes on, but not for long, and tells them what is missing. False: one of the codes wants
     * something from the user first.
     */
    settle(): Promise<boolean> {
      settling ??= wait().finally(() => {
        settling = undefined;
      });
      return settling;
    },
  };
}

export type LookUps = ReturnType<typeof lookUps>;
