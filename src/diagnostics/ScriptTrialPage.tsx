/*
 * Runs a typed script and shows its result below the field, or an error dialog if it fails. Script
 * and result live in the state of the page, so both are gone once it is closed.
 */
import RunIcon from '@mui/icons-material/PlayArrow';
import IconButton from '@mui/material/IconButton';
import { useState } from 'react';
import { runScript } from '../scripts/scripts.ts';
import { failureText } from '../server/failure.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { TextField } from '../ui/fields/TextField.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';

/**
 * This merges into the table of the navigation module, where PageProps is found too, hence no
 * import for it.
 */
declare module '../ui/navigation.tsx' {
  interface PageTable {
    scriptTrial: PageProps;
  }
}

/**
 * A function called on the spot, so the value of the script is the returned XML text. The engine
 * has to supply xmlbuilder.
 */
const sample = `(function () {
  const root = xmlbuilder.create({ version: '1.0' }).ele('root', { att: 'val' });
  root.ele('foo').ele('bar').txt('foobar');
  root.ele('baz');
  return root.end({ prettyPrint: true });
})()`;

/** Tries a script in the engine that runs the company's. */
export default function ScriptTrialPage(_: PageTable['scriptTrial']) {
  const [script, setScript] = useState(sample);
  const [result, setResult] = useState('');
  const run = async () => {
    // Cleared first, so that a failed run does not leave the former result standing.
    setResult('');
    try {
      // The await inside the try is what brings a rejected run to the catch. A null or undefined
      // result becomes empty text.
      setResult((await withOverlay(() => runScript(script, {}, { isTyped: true }))) ?? '');
    } catch (error) {
      await showError(failureText(error));
    }
  };
  return (
    <PageFrame
      title="JavaScript Testing"
      actions={
        <IconButton color="inherit" aria-label="Run" data-testid="run_script" onClick={run}>
          <RunIcon />
        </IconButton>
      }
    >
      <TextField
        label="JavaScript Code"
        hint="Enter JavaScript code here"
        value={script}
        onChange={setScript}
        minLines={10}
        maxLines={20}
        spellCheck={false}
        autoCapitalize="none"
        data-testid="script"
      />
      <pre data-testid="script_result" style={{ whiteSpace: 'pre-wrap' }}>
        {result}
      </pre>
    </PageFrame>
  );
}
