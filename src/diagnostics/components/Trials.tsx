/*
 * Runs the function behind a tapped button, waits for it if it is asynchronous, and shows its
 * answer as JSON.
 */
import Button from '@mui/material/Button';
import { useState } from 'react';

/** A button for each function, and what the last one answered. */
export function Trials({ functions }: { functions: Record<string, () => unknown> }) {
  // One answer for all buttons: whichever function ends last replaces it. JSON.stringify gives
  // undefined for undefined, hence the fallback text.
  const [answer, setAnswer] = useState('');
  return (
    <>
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>
        {Object.entries(functions).map(([label, run]) => (
          <Button key={label} variant="outlined" onClick={async () => setAnswer(JSON.stringify(await run()) ?? 'no answer')}>
            {label}
          </Button>
        ))}
      </div>
      <output>{answer}</output>
    </>
  );
}
