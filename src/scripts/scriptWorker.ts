import { loadEngine, type ScriptRun } from './engine.ts';

try {
  const run = await loadEngine();
  addEventListener('message', ({ data }: MessageEvent<ScriptRun>) => postMessage(run(data)));
  postMessage('ready');
} catch (error) {
  // Thrown from here, the page would not hear of it.
  setTimeout(() => {
    throw error;
  });
}
