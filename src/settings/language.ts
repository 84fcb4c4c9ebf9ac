import { changeSettings, currentUser } from '../session/session.ts';
import { type Language, languages } from '../text/languages.ts';
import { byKey } from '../text/texts.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';

/** Each language in its own words, so that people who read only that one find it. */
const names: Record<Language, string> = { hr: 'Hrvatski', it: 'Italiano', en: 'English' };

export const languageName = (code: string | null | undefined) => (code ? (names[code as Language] ?? code) : byKey('default'));

export async function pickLanguage() {
  const language = await showOptionPicker(byKey('language'), languages, languageName, {
    chosen: currentUser()?.mobileSettings?.language as Language | null,
    showClearButton: true,
  });
  if (language !== undefined) changeSettings({ language });
}
