// Builds the service worker, and tells it which files the app has.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Plugin, type Rolldown } from 'vite';

const name = 'service-worker.js';
const digest = (content: string | Buffer) => createHash('sha256').update(content).digest('base64');

export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    // The files count as they are on the disk, after everybody's last touch.
    async writeBundle({ dir = '' }, bundle) {
      const files = Object.keys(bundle);
      const contents = files.sort().map((file) => [file === 'index.html' ? '/' : `/${file}`, readFileSync(join(dir, file))] as const);
      const hashes = Object.fromEntries(contents.map(([address, content]) => [address, `sha256-${digest(content)}`]));
      const size = contents.reduce((sum, [, content]) => sum + content.length, 0);
      const program = Object.values(bundle).find((file) => file.type === 'chunk' && file.isEntry && file.name === 'app');
      const version = `/${program?.fileName} ${digest(JSON.stringify(hashes))}`;
      writeFileSync(join(dir, name), `const __APP_FILES__=${JSON.stringify({ version, hashes, size })};${await builtWorker()}`);
    },
  };
}

/** All in one file: on its way through the browser it can't load others. */
async function builtWorker(): Promise<string> {
  const lib = { entry: 'src/app/serviceWorker.ts', formats: ['iife' as const], name: 'serviceWorker' };
  const [built] = (await build({
    configFile: false,
    logLevel: 'error',
    build: { write: false, lib, target: 'chrome111' },
  })) as Rolldown.RolldownOutput[];
  return built?.output[0].code ?? '';
}
