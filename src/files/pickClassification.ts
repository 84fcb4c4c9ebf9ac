import { handledQuery } from '../server/handled.ts';
import { byKey } from '../text/texts.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { GetTMnClassificationsQuery } from './metadata.generated.ts';

/** The classifications whose code begins with `kind`. Nothing when they couldn't be had: the user has read why. */
export async function classifications(kind = '') {
  const { tMnSetClassifications: all } = await handledQuery(GetTMnClassificationsQuery, { cTypeStartsWith: kind }, { allowRetry: true });
  return all?.filter((classification) => classification !== null);
}

/** Lets the user choose one to search by. Null: they want none. Nothing: they couldn't be had, and the earlier choice stays. */
export async function pickClassification(kind = '') {
  const all = await classifications(kind);
  if (!all) return;
  const picked = await showOptionPicker(byKey('select_classification'), all, ({ acType }) => acType, {
    mapToSubtitle: ({ acTypeDesc }) => acTypeDesc,
    showClearButton: true,
  });
  return picked ?? null;
}
