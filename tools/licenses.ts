// Brings along the licence texts of the packages that users get, as these demand. Vite's own list (`build.license`) lacks those that only
// workers have, and fonts.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Plugin, Rolldown } from 'vite';

/** Each with the folders of which the app has files: programs from elsewhere have their licence beside them. */
const packages = new Map<string, Set<string>>();

/** Programs of others that are compiled into a package's own. */
const compiled: Record<string, string[]> = { 'zxing-wasm': ['zxing-cpp', 'zint'] };

/** The licences of what is within a package, and isn't installed by itself. */
const licensesWithin: Record<string, string> = {
  'core-js': 'MIT',
  events: 'MIT',
  'file-saver': 'MIT',
  zint: 'BSD-3-Clause',
  'zxing-cpp': 'Apache-2.0',
};

function note(bundle: Rolldown.PluginContext) {
  for (const id of bundle.getModuleIds()) {
    const module = id.replace('\0', '');
    const [, folder = '', name] = /(.*\/node_modules\/)((?:@[^/]+\/)?[^/]+)\//.exec(module) ?? [];
    if (!name) continue;
    packages.set(folder + name, (packages.get(folder + name) ?? new Set([folder + name])).add(dirname(module)));
    for (const part of [...(compiled[name] ?? []), ...packedIn(bundle.getModuleInfo(id)?.code ?? '')])
      if (!packages.has(folder + part)) packages.set(folder + part, new Set([folder + part]));
  }
}

/** A file that its makers have put together from several packages says where each part comes from. */
const packedIn = (code: string) => [...code.matchAll(/ \.\/node_modules\/((?:@[^/\s]+\/)?[^/\s]+)\//g)].map(([, name = '']) => name);

/** Every web server knows this ending: some refuse files with others, and without one of its files the app isn't kept on the device. */
const fileName = 'licenses.txt';

export const licenses = (): Plugin => ({
  name: 'licenses',
  apply: 'build',
  generateBundle() {
    note(this);
    this.emitFile({ type: 'asset', fileName, source: [...packages.keys()].sort().map(textOf).join('\n') });
  },
});

/** Workers are built before the app that starts them. */
export const licensesOfWorkers = (): Plugin => ({
  name: 'licenses-of-workers',
  generateBundle() {
    note(this);
  },
});

/** Texts of packages that have forgotten to bring theirs: by the package's name, or by the licence's where all share the same words. */
const forgotten = join(import.meta.dirname, 'licenses');

function textOf(folder: string): string {
  const { name, version, license } = aboutPackage(folder);
  const files = [...(packages.get(folder) ?? [])].filter(existsSync).flatMap((place) => licensesIn(place));
  if (!files.length) files.push([name, license].map((known) => join(forgotten, `${known}.txt`)).find(existsSync) ?? missing(name));
  const texts = new Set(files.map((file) => readFileSync(file, 'utf8').trim()));
  return [`# ${[name, version].filter(Boolean).join(' ')} (${license})`, ...texts, ''].join('\n\n');
}

function aboutPackage(folder: string): { name: string; version?: string; license?: string } {
  const file = join(folder, 'package.json');
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8'));
  const name = folder.slice(folder.lastIndexOf('/node_modules/') + '/node_modules/'.length);
  return { name, license: licensesWithin[name] };
}

function missing(name: string): never {
  throw new Error(`${name} brings no licence text: put it into tools/licenses/${name}.txt`);
}

const licensesIn = (folder: string) =>
  readdirSync(folder)
    .filter((file) => /^(licen[cs]e|notice)/i.test(file))
    .map((file) => join(folder, file));
