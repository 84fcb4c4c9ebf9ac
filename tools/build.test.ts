import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';

test('a build for users begins with few scripts, has the licences of its packages, and no device that only plays its part', () => {
  const outDir = mkdtempSync(join(tmpdir(), 'app-'));
  const project = { projectId: 'demo', messagingSenderId: '1', appId: '1:1:web:1', apiKey: 'demo' };
  const push = { VITE_PUSH_PROJECT: JSON.stringify(project), VITE_PUSH_KEY: 'BDemo' };
  const { status, stderr } = spawnSync('vite', ['build', '--outDir', outDir, '--emptyOutDir', '--logLevel', 'error'], {
    env: { ...process.env, NODE_ENV: 'production', VITE_TRIAL_DEVICES: '', ...push },
    encoding: 'utf8',
    // There, programs of packages are scripts.
    shell: process.platform === 'win32',
  });
  expect({ status, stderr }).toEqual({ status: 0, stderr: '' });
  const texts = readFileSync(join(outDir, 'licenses.txt'), 'utf8').split(/^# /m);
  const scripts = readdirSync(join(outDir, 'assets')).filter((file) => file.endsWith('.js'));
  const page = readFileSync(join(outDir, 'index.html'), 'utf8');
  const first = page.match(/(?<=(src|href)=")\/assets\/[^"]+\.js/g) ?? [];
  const size = first.reduce((sum, file) => sum + gzipSync(readFileSync(join(outDir, file))).length, 0);
  const code = scripts.map((file) => readFileSync(join(outDir, 'assets', file), 'utf8')).join();
  rmSync(outDir, { recursive: true });
  expect(first).toContainEqual(expect.stringContaining('start'));
  expect(size).toBeLessThan(200 * 1024);
  const license = (name: string) => texts.find((text) => text.startsWith(`${name} `));
  expect(license('@firebase/messaging')).toContain('Apache License');
  // Within other packages.
  expect(license('zint')).toContain('Robin Stuart');
  expect(license('fontkit')).toContain('Permission is hereby granted');
  // Words of the card terminal, the printer and the recorder of what leaves the app.
  expect(['Trial terminal', 'printedTickets', 'handedOver'].filter((word) => code.includes(word))).toEqual([]);
}, 300_000);
