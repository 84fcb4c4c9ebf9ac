// Joins the texts that lie beside the screens into one module per language: virtual:texts/hr, /it and /en. The built app also has
// virtual:texts/hr/first and so on, with those of the sign-in page.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';
import { type Language, languages } from '../src/text/languages.ts';
import { firstTexts } from './firstTexts.ts';

const root = join(import.meta.dirname, '..');

/** The project's files of this pattern. Their paths have slashes on every system, as in imports. */
export const filesLike = (pattern: string): string[] =>
  globSync(pattern, { cwd: root })
    .map((file) => file.replaceAll('\\', '/'))
    .sort();

/** Every texts.json with its keys: key → text by language. */
export function readTexts(): { file: string; texts: Record<string, Record<Language, string>> }[] {
  return filesLike('src/**/texts.json').map((file) => {
    try {
      return { file, texts: JSON.parse(readFileSync(join(root, file), 'utf8')) };
    } catch (error) {
      throw new Error(`${file}: ${(error as Error).message}`);
    }
  });
}

/** What index.html says in each language when the program, and its texts with it, is what could not be loaded. */
const onFailedStart = ['app_did_not_start', 'start_again'];

function failedStart(): string {
  const all = Object.assign({}, ...readTexts().map(({ texts }) => texts));
  return JSON.stringify(Object.fromEntries(languages.map((language) => [language, onFailedStart.map((key) => all[key][language])])));
}

export function texts(): Plugin {
  const prefix = 'virtual:texts/';
  let isBuilt = false;
  return {
    name: 'texts',
    configResolved({ command }) {
      isBuilt = command === 'build';
    },
    transformIndexHtml: (html) => html.replace('"%START_FAILURE%"', failedStart),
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
