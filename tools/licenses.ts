// Brings along the licence texts of the packages that users get, as these demand. Vite's own list (`build.license`) lacks those that only
// workers have, and fonts.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const packages = new Set<string>();

function note(modules: Iterable<string>) {
  for (const module of modules) {
    const [folder] = /.*\/node_modules\/(@[^/]+\/)?[^/]+(?=\/)/.exec(module.replace('\0', '')) ?? [];
    if (folder) packages.add(folder);
  }
}

export const licenses = (): Plugin => ({
  name: 'licenses',
  apply: 'build',
  generateBundle() {
    note(this.getModuleIds());
    this.emitFile({ type: 'asset', fileName: 'licenses.md', source: [...packages].sort().map(textOf).join('\n') });
  },
});

/** Workers are built before the app that starts them. */
export const licensesOfWorkers = (): Plugin => ({
  name: 'licenses-of-workers',
  generateBundle() {
    note(this.getModuleIds());
  },
});

function textOf(folder: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const texts = readdirSync(folder).filter((file) => /^(licen[cs]e|notice)/i.test(file));
  return [`# ${name} ${version} (${license})`, ...texts.map((file) => readFileSync(join(folder, file), 'utf8').trim()), ''].join('\n\n');
}
