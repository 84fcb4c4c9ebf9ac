import { useEffect, useState } from 'react';
import { memory } from '../storage/small/memory.ts';
import { writeLocalDateTime } from '../text/dates.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    memoryTrial: PageProps;
  }
}

/** Tries out whether changes of the app's memory reach those who listen to it. */
export default function MemoryTrialPage(_: PageTable['memoryTrial']) {
  const [heard, setHeard] = useState('');
  useEffect(() => memory.subscribe('test', (value) => setHeard(`test changed to ${value}`)), []);
  return (
    <PageFrame title="Testing Memory Cache">
      <BigMaterialButton
        text="Change test"
        fullWidth
        onClick={() => memory.set('test', `test${writeLocalDateTime(new Date()).replace('T', ' ')}`)}
      />
      <p>{heard}</p>
    </PageFrame>
  );
}
