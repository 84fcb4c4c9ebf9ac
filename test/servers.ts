// Once for all browser tests: the built app, and a new sample company behind it.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, preview } from 'vite';
import type { TestProject } from 'vitest/node';

declare module 'vitest' {
  export interface ProvidedContext {
    app: string;
    server: string;
  }
}

export default async function start(project: TestProject) {
  const outDir = mkdtempSync(join(tmpdir(), 'app-'));
  const company = fork('dev-server/index.ts', ['--memory'], { env: { ...process.env, API_PORT: '0' } });
  const [server] = await once(company, 'message');
  process.env.API_URL = server;
  // Vitest says "test", and the build would take React's slow version.
  process.env.NODE_ENV = 'production';
  process.env.VITE_TRIAL_DEVICES = 'yes';
  await build({ build: { outDir, emptyOutDir: true }, logLevel: 'error' });
  const app = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: 'error' });
  project.provide('app', app.resolvedUrls?.local[0] ?? '');
  project.provide('server', server);
  return async () => {
    await app.close();
    company.kill();
    rmSync(outDir, { recursive: true });
  };
}
