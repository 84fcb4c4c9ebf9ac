// Joins the texts that lie beside the screens into one module per language: virtual:texts/hr, /it and /en. The built app also has
// virtual:texts/hr/first and so on, with those of the sign-in page.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import type { Language } from '../src/text/languages.ts';
import { firstTexts } from './firstTexts.ts';

const root = join(import.meta.dirname, '..');

/** Every texts.json with its keys: key → text by language. */
export function readTexts(): { file: string; texts: Record<string, Record<Language, string>> }[] {
  return globSync('src/**/texts.json', { cwd: root })
    .sort()
    .map((file) => ({ file, texts: JSON.parse(readFileSync(join(root, file), 'utf8')) }));
}

export function texts(): Plugin {
  const prefix = 'virtual:texts/';
  let isBuilt = false;
  return {
    name: 'texts',
    configResolved({ command }) {
      isBuilt = command === 'build';
    },
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    async load(id) {
      if (!id.startsWith(`\0${prefix}`)) return;
      const [language, part] = id.slice(prefix.length + 1).split('/') as [Language, 'first'?];
      const isWanted = part && isBuilt ? await firstTexts(this) : () => true;
      const wanted = readTexts().flatMap(({ file, texts }) => {
        this.addWatchFile(join(root, file));
        return Object.entries(texts).flatMap(([key, text]) => (isWanted(key, file) ? [[key, text[language]]] : []));
      });
      return `export default ${JSON.stringify(Object.fromEntries(wanted))}`;
    },
  };
}
