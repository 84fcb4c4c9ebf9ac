import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { type Page, chromium as playwright } from 'playwright-core';
import { build, type PreviewServer, preview } from 'vite';
import { chromium } from '../../tools/chromium.ts';

/**
 * A page with the local database and nothing else, and a device that keeps its files when the browser dies. The page can fetch the answers
 * by their names.
 */
export async function databaseOnDevice(answers: Record<string, string> = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'database-'));
  const outDir = join(folder, 'page');
  await build({ build: { outDir, rollupOptions: { input: 'test/database/page.html' } }, logLevel: 'error' });
  for (const [name, text] of Object.entries(answers)) writeFileSync(join(outDir, name), text);
  const server = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: 'error' });
  const kills: Kill[] = [];
  return {
    start: () => startBrowser(join(folder, 'profile'), server, kills),
    /** Takes a file away that the page needs; call the answer to bring it back. */
    withdraw(name: RegExp): () => void {
      const assets = join(outDir, 'assets');
      const file = join(assets, readdirSync(assets).find((each) => name.test(each)) ?? '');
      renameSync(file, `${file}.away`);
      return () => renameSync(`${file}.away`, file);
    },
    async end() {
      // A test that was broken off leaves its browser behind.
      for (const kill of kills) kill('SIGKILL');
      await server.close();
      rmSync(folder, { recursive: true, maxRetries: 10, retryDelay: 100 });
    },
  };
}

type Kill = (signal: 'SIGTERM' | 'SIGKILL') => void;

/** Playwright tells no process id of a browser with a lasting profile, so the browser is started here. */
async function startBrowser(profile: string, server: PreviewServer, kills: Kill[]) {
  const { executablePath, args, timeout } = chromium();
  const options = [`--user-data-dir=${profile}`, '--remote-debugging-port=0', '--headless=new', '--no-first-run', '--no-sandbox'];
  // Debian starts the browser by a script: only a group of their own ends with both.
  const browserProcess = spawn(executablePath, [...args, ...options, 'about:blank'], {
    stdio: ['ignore', 'ignore', 'pipe'],
    detached: true,
  });
  const kill: Kill = (signal) => {
    try {
      process.kill(-(browserProcess.pid as number), signal);
    } catch {
      // It has ended already.
    }
  };
  kills.push(kill);
  // The pipe closes when the last of the group has ended.
  const ended = once(browserProcess, 'close');
  const address = await new Promise<string>((found) => {
    createInterface(browserProcess.stderr).on('line', (line) => line.startsWith('DevTools listening on ') && found(line.slice(22)));
  });
  const browser = await playwright.connectOverCDP(address, { timeout });
  const [context] = browser.contexts();
  context?.setDefaultTimeout(timeout);
  const page = (await context?.newPage()) as Page;
  await page.goto(new URL('test/database/page.html', server.resolvedUrls?.local[0]).href);
  return {
    page,
    /** As when the battery is taken out: nothing gets the time to finish. */
    async kill() {
      kill('SIGKILL');
      await ended;
    },
    async close() {
      await browser.close();
      kill('SIGTERM');
      await ended;
    },
  };
}
