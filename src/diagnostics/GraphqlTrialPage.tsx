import RunIcon from '@mui/icons-material/PlayArrow';
import StopIcon from '@mui/icons-material/Stop';
import IconButton from '@mui/material/IconButton';
import { useState } from 'react';
import { FailedAnswer, failureText } from '../server/failure.ts';
import { send } from '../server/transport.ts';
import { TextField } from '../ui/fields/TextField.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { LongText } from '../ui/longText/LongText.tsx';
import { jsonParts } from '../ui/longText/parts.ts';
import type { PageTable } from '../ui/navigation.tsx';
import { HeaderText } from '../ui/rows/textBlocks.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    graphqlTrial: PageProps;
  }
}

/** Any question to the server, sent once for each tap. Neither it nor the answer gets into the log. */
export default function GraphqlTrialPage(_: PageTable['graphqlTrial']) {
  const [text, setText] = useState('');
  const [sent, setSent] = useState('');
  const [answer, setAnswer] = useState('');
  const [isRunning, setIsRunning] = useState(false);
  const run = async () => {
    setIsRunning(true);
    setSent(text);
    setAnswer('');
    setAnswer(await answerTo(text));
    setIsRunning(false);
  };
  const canRun = !isRunning && text.trim() !== '' && text !== sent;
  return (
    <PageFrame
      title="GraphQL Interface Testing"
      actions={
        <IconButton color="inherit" aria-label="Run" data-testid="run" disabled={!canRun} onClick={run}>
          {isRunning ? <StopIcon /> : <RunIcon />}
        </IconButton>
      }
    >
      <TextField
        label="GraphQL Query"
        hint="Enter GraphQL Query"
        onChange={setText}
        minLines={10}
        maxLines={20}
        disabled={isRunning}
        spellCheck={false}
        autoCapitalize="none"
        data-testid="query"
      />
      <HeaderText text="GraphQL Response" />
      <LongText text={answer} findParts={jsonParts} />
    </PageFrame>
  );
}

async function answerTo(text: string): Promise<string> {
  try {
    return JSON.stringify(await send({ name: '', kind: 'query', variables: [], text }, {}), null, 2);
  } catch (failure) {
    return failure instanceof FailedAnswer ? JSON.stringify(failure.errors, null, 2) : failureText(failure);
  }
}
