// For the browser tests the app is built once. Each worker has a sample company of its own with the app before it, so that what one test sells,
// and the troubles that it asks for, disturb no other.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { normalizePath, type PreviewServer } from 'vite';
import type { TestProject } from 'vitest/node';
import { buildApp, serveApp } from '../tools/builtApp.ts';
import { chromium } from '../tools/chromium.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The addresses of each worker's own company. */
    companies: { app: string; server: string }[];
    /** The folder with the app's files. */
    appFiles: string;
  }
}

export default async function start(project: TestProject) {
  // Installs it where there is none: here, since several tests will want it at once.
  chromium();
  const outDir = mkdtempSync(join(tmpdir(), 'app-'));
  const files = project.vitest.state.getPaths().filter((file) => file.startsWith(normalizePath(import.meta.dirname)));
  const starting = Array.from({ length: Math.min(project.config.maxWorkers, files.length) }, startServer);
  await buildApp(outDir);
  const servers = await Promise.all(starting);
  const apps: PreviewServer[] = [];
  for (const { address } of servers) {
    process.env.API_URL = address;
    apps.push(await serveApp(outDir));
  }
  const companies = servers.map(({ address }, index) => ({ server: address, app: apps[index]?.resolvedUrls?.local[0] ?? '' }));
  project.provide('companies', companies);
  project.provide('appFiles', outDir);
  return async () => {
    await Promise.all(apps.map((app) => app.close()));
    for (const { stop } of servers) stop();
    rmSync(outDir, { recursive: true });
  };
}

async function startServer() {
  const server = fork('dev-server/index.ts', ['--memory'], { env: { ...process.env, API_PORT: '0' } });
  const [address] = await once(server, 'message');
  return { address, stop: () => server.kill() };
}
