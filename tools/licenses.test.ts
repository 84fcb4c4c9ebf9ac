import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';

test('a build with push messages has the licences of the packages that bring them', () => {
  const outDir = mkdtempSync(join(tmpdir(), 'app-'));
  const project = { projectId: 'demo', messagingSenderId: '1', appId: '1:1:web:1', apiKey: 'demo' };
  const env = { ...process.env, NODE_ENV: 'production', VITE_PUSH_PROJECT: JSON.stringify(project), VITE_PUSH_KEY: 'BDemo' };
  const { status, stderr } = spawnSync('vite', ['build', '--outDir', outDir, '--emptyOutDir', '--logLevel', 'error'], {
    env,
    encoding: 'utf8',
  });
  expect({ status, stderr }).toEqual({ status: 0, stderr: '' });
  const texts = readFileSync(join(outDir, 'licenses.md'), 'utf8').split(/^# /m);
  rmSync(outDir, { recursive: true });
  expect(texts.find((text) => text.startsWith('@firebase/messaging '))).toContain('Apache License');
}, 300_000);
