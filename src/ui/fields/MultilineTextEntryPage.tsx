/*
 * Runs a typed text through `onPlay` and shows the answer below the field. `text` follows the
 * typing, and `result` serves twice: as the output and as the mark of what need not run again.
 * During a run the field is disabled and a progress bar takes the place of the output.
 */
import PlayIcon from '@mui/icons-material/PlayArrow';
import StopIcon from '@mui/icons-material/Stop';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../dialogs/messages.tsx';
import { PageFrame } from '../frames/PageFrame.tsx';
import { TextField } from './TextField.tsx';

declare module '../navigation.tsx' {
  interface PageTable {
    multilineTextEntry: PageProps<MultilineTextEntryProps>;
  }
}

interface MultilineTextEntryProps {
  /** Does something with the text; its answer is shown below. */
  onPlay: (text: string) => Promise<string | undefined>;
}

/** A long text, and what comes out when it is run. */
export default function MultilineTextEntryPage({ onPlay }: MultilineTextEntryProps) {
  const [text, setText] = useState('');
  // Equal to `text`, it disables the run button; after an edit the two differ and the button works
  // again, though the old output still stands.
  const [result, setResult] = useState('');
  const [isRunning, setIsRunning] = useState(false);

  const play = async () => {
    setIsRunning(true);
    // Without an answer, the same text need not run again.
    setResult(text);
    try {
      // Only `undefined` leaves the text itself as the output. An empty answer replaces it, so the
      // same text can run again.
      const answer = await onPlay(text);
      if (answer !== undefined) setResult(answer);
    } catch (error) {
      // Now the same text can be tried again.
      setResult('');
      dprint('Error onPlay', error);
      void showError(failureText(error));
    } finally {
      // Comes after success and failure alike; otherwise field and button would stay disabled
      // after an error.
      setIsRunning(false);
    }
  };

  const action = isRunning ? (
    <IconButton color="inherit" aria-label={byKey('running')} disabled>
      <StopIcon />
    </IconButton>
  ) : (
    <IconButton color="inherit" aria-label={byKey('run')} disabled={!text || text === result} onClick={play}>
      <PlayIcon />
    </IconButton>
  );
  return (
    <PageFrame title={byKey('multiline_text_entry')} actions={action}>
      <TextField
        label={byKey('multiline_text')}
        hint={byKey('enter_multiline_text_here')}
        minLines={10}
        maxLines={20}
        disabled={isRunning}
        onChange={setText}
      />
      {isRunning ? <LinearProgress /> : <output style={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}>{result}</output>}
    </PageFrame>
  );
}
