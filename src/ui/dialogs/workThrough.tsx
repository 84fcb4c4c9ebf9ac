import LinearProgress from '@mui/material/LinearProgress';
import { create, type StoreApi, type UseBoundStore } from 'zustand';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { withoutOverlay } from '../overlay.ts';
import { DialogFrame } from './DialogFrame.tsx';
import { openDialog } from './dialogs.tsx';

/**
 * Does some work for each of many things, one after the other. The user sees how far it is and may stop it: then there is no answer, nor when
 * the work for one of them comes to nothing, which ends it too.
 */
export async function workThrough<Thing, Result extends object | true>(
  title: string,
  things: readonly Thing[],
  work: (thing: Thing) => Promise<Result | undefined>,
): Promise<Result[] | undefined> {
  const useDone = create(() => 0);
  let isStopped = false;
  let close = () => {};
  void openDialog<void>((end) => {
    close = () => end();
    return <Progress title={title} count={things.length} useDone={useDone} onStop={close} />;
  }).then(() => {
    isStopped = true;
  });
  const results: Result[] = [];
  try {
    return await withoutOverlay(async () => {
      for (const thing of things) {
        const result = await work(thing);
        if (isStopped || !result) return;
        results.push(result);
        useDone.setState(results.length, true);
      }
      return results;
    });
  } finally {
    close();
  }
}

interface ProgressProps {
  title: string;
  count: number;
  useDone: UseBoundStore<StoreApi<number>>;
  onStop: () => void;
}

function Progress({ title, count, useDone, onStop }: ProgressProps) {
  const done = useDone();
  return (
    <DialogFrame
      title={`${title}: ${done} / ${count}`}
      hasWayOut
      onClose={() => {}}
      actions={<BigMaterialButton text={byKey('cancel')} color="inherit" onClick={onStop} />}
    >
      <LinearProgress variant="determinate" value={(100 * done) / count} aria-label={title} />
    </DialogFrame>
  );
}
