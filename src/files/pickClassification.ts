import { handledQuery } from '../server/handled.ts';
import { byKey } from '../text/texts.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { stayingHere } from '../ui/navigation.tsx';
import { GetTMnClassificationsQuery } from './metadata.generated.ts';

/** The classifications whose code begins with `kind`. Nothing when they couldn't be had, and the user has read why, or when they have gone back. */
export async function classifications(kind = '') {
  const isHere = stayingHere();
  const { tMnSetClassifications: all } = await handledQuery(GetTMnClassificationsQuery, { cTypeStartsWith: kind }, { allowRetry: true });
  return isHere() ? all?.filter((classification) => classification !== null) : undefined;
}

/** Lets the user choose one to search by. Null: they want none. Nothing: there were none to choose from, and the earlier choice stays. */
export async function pickClassification(kind = '') {
  const all = await classifications(kind);
  if (!all) return;
  const picked = await showOptionPicker(byKey('select_classification'), all, ({ acType }) => acType, {
    mapToSubtitle: ({ acTypeDesc }) => acTypeDesc,
    showClearButton: true,
  });
  return picked ?? null;
}
