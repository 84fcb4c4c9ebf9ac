// Brings along the licence texts of the packages that users get, as these demand. Vite's own list (`build.license`) lacks those that only
// workers have, and fonts.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Plugin } from 'vite';

/** Each with the folders of which the app has files: programs from elsewhere have their licence beside them. */
const packages = new Map<string, Set<string>>();

function note(modules: Iterable<string>) {
  for (const module of modules) {
    const [folder] = /.*\/node_modules\/(@[^/]+\/)?[^/]+(?=\/)/.exec(module.replace('\0', '')) ?? [];
    if (folder) packages.set(folder, (packages.get(folder) ?? new Set([folder])).add(dirname(module.replace('\0', ''))));
  }
}

export const licenses = (): Plugin => ({
  name: 'licenses',
  apply: 'build',
  generateBundle() {
    note(this.getModuleIds());
    this.emitFile({ type: 'asset', fileName: 'licenses.md', source: [...packages.keys()].sort().map(textOf).join('\n') });
  },
});

/** Workers are built before the app that starts them. */
export const licensesOfWorkers = (): Plugin => ({
  name: 'licenses-of-workers',
  generateBundle() {
    note(this.getModuleIds());
  },
});

/** Texts of packages that have forgotten to bring theirs: by the package's name, or by the licence's where all share the same words. */
const forgotten = join(import.meta.dirname, 'licenses');

function textOf(folder: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const files = [...(packages.get(folder) ?? [])].filter(existsSync).flatMap((place) => licensesIn(place));
  if (!files.length) files.push([name, license].map((known) => join(forgotten, `${known}.txt`)).find(existsSync) ?? missing(name));
  const texts = new Set(files.map((file) => readFileSync(file, 'utf8').trim()));
  return [`# ${name} ${version} (${license})`, ...texts, ''].join('\n\n');
}

function missing(name: string): never {
  throw new Error(`${name} brings no licence text: put it into tools/licenses/${name}.txt`);
}

const licensesIn = (folder: string) =>
  readdirSync(folder)
    .filter((file) => /^(licen[cs]e|notice)/i.test(file))
    .map((file) => join(folder, file));
