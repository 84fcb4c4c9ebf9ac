import { create } from 'zustand';
import type { TextKey } from './keys.generated.ts';
import { type Language, languages } from './languages.ts';
import { asTyped } from './typed.ts';

export type { TextKey };

type Tables = Record<Language, () => Promise<{ default: Record<string, string> }>>;

const tables: Tables = {
  hr: () => import('virtual:texts/hr'),
  it: () => import('virtual:texts/it'),
  en: () => import('virtual:texts/en'),
};
/** The few that the sign-in page can show. */
const firstTables: Tables = {
  hr: () => import('virtual:texts/hr/first'),
  it: () => import('virtual:texts/it/first'),
  en: () => import('virtual:texts/en/first'),
};

/** The language of the texts. All that shows texts is drawn again when it changes. */
export const useLanguage = create<{ language: Language }>(() => ({ language: 'hr' }));

let texts: Record<string, string> = {};
let hasAll = false;
let wanted: Language = 'hr';

/** The language that the app shows for a code such as "hr" or "it_IT"; English for any that it does not have. */
export function languageFor(code: string): Language {
  const [start = ''] = code.toLowerCase().split(/[_-]/);
  return languages.find((language) => language === start) ?? 'en';
}

export const setLanguage = (language: Language) => speak(language, tables);

/** Enough for the sign-in page, which is there sooner so. */
export const setFirstLanguage = (language: Language) => speak(language, firstTables);

/** Fetches all texts for a page that will follow; what is shown now isn't drawn again. */
export const preloadTexts = () => tables[wanted]();

/** Every other page waits for them. */
export async function allTexts() {
  if (!hasAll) await setLanguage(wanted);
}

async function speak(language: Language, from: Tables) {
  wanted = language;
  const { default: loaded } = await from[language]();
  // Another one may have been asked for meanwhile.
  if (language !== wanted || loaded === texts) return;
  texts = loaded;
  hasAll = from === tables;
  document.documentElement.lang = language;
  useLanguage.setState({ language });
}

type Value = string | number | null | undefined;

/** The text of a key in the user's language, with {0}, {1} … replaced by the values. */
export function byKey(key: TextKey, ...values: Value[]): string {
  return fill(texts[key] ?? key, values);
}

/** A message of the server or of the network: often a key, sometimes a known failure, else a sentence to show as it is. */
export function messageText(message: string, ...values: Value[]): string {
  if (Object.hasOwn(texts, message)) return byKey(message as TextKey, ...values);
  if (/Connection timed out|exceeded the configured timeout of/.test(message)) return byKey('server_did_not_answer_in_time');
  // Browsers say so in English.
  if (/dynamically imported module|Unable to preload CSS/.test(message)) return byKey('part_of_app_not_loaded');
  if (message.includes('Connection reset by peer')) return byKey('vamo_server_not_reachable');
  if (/Request body too large|max request body size/.test(message)) return byKey('request_body_too_large');
  return fill(message, values);
}

function fill(text: string, values: Value[]) {
  const written = values.map((value) => (typeof value === 'number' ? asTyped(value) : (value ?? '')));
  // By a function: "$" has a meaning in a text to put in.
  return written.reduce<string>((filled, value, index) => filled.replaceAll(`{${index}}`, () => value), text);
}
