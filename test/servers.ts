// Once for all browser tests: the built app, and a new sample company behind it.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { buildApp, serveApp } from '../tools/builtApp.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    app: string;
    /** The folder with its files. */
    appFiles: string;
    server: string;
  }
}

export default async function start(project: TestProject) {
  const outDir = mkdtempSync(join(tmpdir(), 'app-'));
  const company = fork('dev-server/index.ts', ['--memory'], { env: { ...process.env, API_PORT: '0' } });
  const [server] = await once(company, 'message');
  process.env.API_URL = server;
  await buildApp(outDir);
  const app = await serveApp(outDir);
  project.provide('app', app.resolvedUrls?.local[0] ?? '');
  project.provide('appFiles', outDir);
  project.provide('server', server);
  return async () => {
    await app.close();
    company.kill();
    rmSync(outDir, { recursive: true });
  };
}
