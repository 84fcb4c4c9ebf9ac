import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first one draws no window that nobody sees: it needs a third of the processor. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** How Playwright starts the system's browser: quiet towards the network, and with patience, as a busy machine needs it. */
export function chromium() {
  const found = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => names.map((name) => join(folder, name)));
  const executablePath = process.env.CHROMIUM ?? found.find((file) => existsSync(file));
  if (!executablePath) throw new Error('No Chromium found: install it, or name its program in CHROMIUM.');
  const args = ['--disable-background-networking', '--disable-component-update', '--disable-sync', '--disable-quic'];
  return { executablePath, args, timeout: 120_000 };
}
