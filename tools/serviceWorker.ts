// Builds the service worker, and tells it which files the app has.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const name = 'service-worker.js';
const digest = (content: string | Buffer) => createHash('sha256').update(content).digest('base64');

export function serviceWorker(): Plugin {
  return {
    name: 'service-worker',
    apply: 'build',
    buildStart() {
      this.emitFile({ type: 'chunk', id: 'src/app/serviceWorker.ts', fileName: name });
    },
    // The files count as they are on the disk, after everybody's last touch.
    writeBundle({ dir = '' }, bundle) {
      const files = Object.keys(bundle).filter((file) => file !== name);
      const contents = files.sort().map((file) => [file === 'index.html' ? '/' : `/${file}`, readFileSync(join(dir, file))] as const);
      const hashes = Object.fromEntries(contents.map(([address, content]) => [address, `sha256-${digest(content)}`]));
      const size = contents.reduce((sum, [, content]) => sum + content.length, 0);
      const program = Object.values(bundle).find((file) => file.type === 'chunk' && file.isEntry && file.name === 'app');
      const version = `/${program?.fileName} ${digest(JSON.stringify(hashes))}`;
      const worker = readFileSync(join(dir, name), 'utf8');
      writeFileSync(join(dir, name), `const __APP_FILES__=${JSON.stringify({ version, hashes, size })};${worker}`);
    },
  };
}
