import { currentUser } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { selectEntries } from '../../storage/drafts/keyValues.ts';
import { selectToConclude } from '../../storage/drafts/toConclude.ts';
import { localData } from '../../storage/localData.ts';
import { concat, truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { readers } from './kinds.ts';

/** Names the documents that waited for a connection, and opens the one that the user goes on with. */
export async function chooseToConclude(): Promise<void> {
  // A second tap would open a second list, which still offers what was concluded from the first one.
  const options = await withOverlay(findToConclude);
  const chosen = await showOptionPicker(byKey('documents_to_conclude_x', options.length), options, ({ type }) => type.acName, {
    mapToSubtitle: ({ card }) => concat([card.figures[0]?.find(({ text }) => truthy(text))?.text, card.time], ' · '),
  });
  await chosen?.open(chosen.type, () => undefined);
}

async function findToConclude() {
  const { db } = localData();
  const user = currentUser();
  const types = documentTypes(user);
  const places = await selectToConclude(db, types).execute();
  const drafts = places.map(async ({ context, key, userDocId }) => {
    const type = types.find(({ id }) => id === userDocId);
    const stored = await selectEntries(db, { context, key, userDocId: type?.id, inBin: false }).executeTakeFirst();
    const read = stored && readers[context]?.(stored);
    return type && read?.draft ? { type, open: read.open, card: read.card({ type, user }) } : [];
  });
  return (await Promise.all(drafts)).flat();
}
