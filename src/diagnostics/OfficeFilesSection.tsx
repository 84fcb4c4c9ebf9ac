/*
 * Lists a trial for each bundled sample beside one for a file of the tester's choice, and both
 * kinds end on the officeFile page.
 */
import { pickAnyFiles } from '../files/pickAnyFiles.tsx';
import { open } from '../ui/navigation.tsx';
import { Trials } from './Trials.tsx';

/** Where each of the samples is to be had. */
const samples = import.meta.glob<string>('../office/samples/*.*x', { query: '?url', import: 'default' });

export default function OfficeFilesSection() {
  return (
    <Trials
      functions={{
        'any file': async () => {
          const [file] = await pickAnyFiles({ single: true });
          if (file) await open('officeFile', { file });
        },
        ...Object.fromEntries(Object.keys(samples).map((path) => [nameOf(path), () => openSample(path)])),
      }}
    />
  );
}

/**
 * The greedy match cuts through the last slash, so '../office/samples/a.docx' gives 'a.docx'.
 */
const nameOf = (path: string) => path.replace(/.*\//, '');

async function openSample(path: string) {
  // The glob holds loaders, so a sample's address is looked up only when its trial runs.
  const address = await samples[path]?.();
  if (address) await open('officeFile', { file: new File([await (await fetch(address)).blob()], nameOf(path)) });
}
