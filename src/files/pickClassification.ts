import { handledQuery } from '../server/handled.ts';
import { byKey } from '../text/texts.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { GetTMnClassificationsQuery } from './metadata.generated.ts';

/**
 * How the company files its documents, of the kinds whose code begins so. Null: the user wants none. Nothing: they couldn't be had, and what was
 * chosen before stays.
 */
export async function pickClassification(kind = '') {
  const { tMnSetClassifications: all } = await handledQuery(GetTMnClassificationsQuery, { cTypeStartsWith: kind }, { allowRetry: true });
  if (!all) return;
  const known = all.filter((classification) => classification !== null);
  const picked = await showOptionPicker(byKey('select_classification'), known, ({ acType }) => acType, {
    mapToSubtitle: ({ acTypeDesc }) => acTypeDesc,
    showClearButton: true,
  });
  return picked ?? null;
}
