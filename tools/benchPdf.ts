import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium as playwright } from 'playwright-core';
import { build, preview } from 'vite';
import { chromium } from './chromium.ts';

/** How long an invoice of 300 lines takes to become a PDF, in milliseconds: the first one, and those after it. */
export async function measurePdf() {
  const outDir = mkdtempSync(join(tmpdir(), 'pdf-'));
  await build({ build: { outDir, rollupOptions: { input: 'test/pdf/page.html' } }, logLevel: 'error' });
  const server = await preview({ build: { outDir }, preview: { port: 0 }, logLevel: 'error' });
  const browser = await playwright.launch(chromium());
  try {
    const page = await browser.newPage();
    await page.goto(new URL('test/pdf/page.html', server.resolvedUrls?.local[0]).href);
    const first = await page.evaluate(() => pdf.timeOf(300));
    const later: number[] = [];
    for (let time = 0; time < 11; time++) later.push(await page.evaluate(() => pdf.timeOf(300)));
    return { first, later: later.sort((one, other) => one - other)[5] ?? 0 };
  } finally {
    await browser.close();
    await server.close();
    rmSync(outDir, { recursive: true });
  }
}
