import { build, preview } from 'vite';

/** Makes the app as users get it, except that it has the devices that only play their part. Made again in the same folder it is a new version. */
export async function buildApp(outDir: string) {
  // Vitest says "test", and the build would take React's slow version.
  process.env.NODE_ENV = 'production';
  process.env.VITE_TRIAL_DEVICES = 'yes';
  await build({ build: { outDir, emptyOutDir: true }, logLevel: 'error' });
}

export const serveApp = (outDir: string, port = 0) => preview({ build: { outDir }, preview: { port }, logLevel: 'error' });
