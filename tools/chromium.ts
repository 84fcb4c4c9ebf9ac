import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium as playwright } from 'playwright-core';

/** The first one draws no window that nobody sees: it needs a third of the processor. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** How Playwright starts the browser: quiet towards the network, and with patience, as a busy machine needs it. Where there is none, it is installed. */
export function chromium() {
  const args = ['--disable-background-networking', '--disable-component-update', '--disable-sync', '--disable-quic'];
  return { executablePath: find() ?? install(), args, timeout: 120_000 };
}

/** The system's, or the one that Playwright has fetched. */
function find() {
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => names.map((name) => join(folder, name)));
  return process.env.CHROMIUM || [...onPath, playwright.executablePath()].find((file) => existsSync(file));
}

function install() {
  console.log('Installing Chromium for the browser tests …');
  const isRoot = process.getuid?.() === 0;
  const fromDebian = isRoot && run('apt-get', 'update', '-qq') && run('apt-get', 'install', '-y', '-qq', 'chromium-headless-shell');
  if (!fromDebian) run('playwright-core', 'install', '--no-shell', 'chromium', ...(isRoot ? ['--with-deps'] : []));
  const installed = find();
  if (!installed) throw new Error('The browser tests need Chromium: install it, or name its program in CHROMIUM.');
  return installed;
}

const run = (command: string, ...args: string[]) =>
  spawnSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'], shell: process.platform === 'win32' }).status === 0;
