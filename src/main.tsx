import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import { start } from './app/start.ts';

// At once, so that the first page stands there when the first picture goes.
void start(() => flushSync(() => createRoot(document.getElementById('app') as HTMLElement).render(<App />)));
