// Joins the texts that lie beside the screens into one module per language: virtual:texts/hr, /it and /en.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import type { Language } from '../src/text/languages.ts';

const root = join(import.meta.dirname, '..');

/** Every texts.json with its keys: key → text by language. */
export function readTexts(): { file: string; texts: Record<string, Record<Language, string>> }[] {
  return globSync('src/**/texts.json', { cwd: root })
    .sort()
    .map((file) => ({ file, texts: JSON.parse(readFileSync(join(root, file), 'utf8')) }));
}

export function texts(): Plugin {
  const prefix = 'virtual:texts/';
  return {
    name: 'texts',
    resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
    load(id) {
      if (!id.startsWith(`\0${prefix}`)) return;
      const language = id.slice(prefix.length + 1) as Language;
      const all = readTexts().flatMap(({ file, texts }) => {
        this.addWatchFile(join(root, file));
        return Object.entries(texts).map(([key, text]) => [key, text[language]]);
      });
      return `export default ${JSON.stringify(Object.fromEntries(all))}`;
    },
  };
}
