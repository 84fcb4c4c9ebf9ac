import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { readReason } from '../../server/failure.ts';
import { currentUser } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { restoreFromBin, selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { concat, truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { Figures, ListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import type { DraftBase } from '../drafts/draft.ts';
import { unwrittenText } from '../drafts/keeper.ts';
import { mayBeDeleted } from '../drafts/storedDraft.ts';
import type { DraftCard } from './cards.ts';
import { DamagedRow } from './DamagedRow.tsx';
import { type DraftList, discardDrafts, type ListedDraft } from './drafts.ts';
import { readers } from './kinds.ts';

interface DraftRowProps extends DraftList {
  entry: { key: string; revision: string };
  inBin: boolean;
  /** The list gives way to the draft. */
  onOpen: () => void;
}

/** Reads its own draft, and again only when that has changed: a draft can have a megabyte. */
export function DraftRow({ entry: { key, revision }, type, context, inBin, onOpen }: DraftRowProps) {
  const place: ListedDraft = { context, key, userDocId: type.id, inBin };
  const { data: stored } = useQuery({
    queryKey: ['draft', place, revision],
    queryFn: async () => (await selectEntries(localData().db, place).executeTakeFirst()) ?? null,
    placeholderData: keepPreviousData,
    gcTime: 0,
  });
  const read = stored && readers[context]?.(stored);
  if (!read) return null;
  const remove = mayBeDeleted(stored) ? () => discardDrafts(place) : undefined;
  if (!read.draft) return <DamagedRow place={place} text={stored.text} damage={read.damage} onDelete={remove} />;

  const user = currentUser();
  const { draft } = read;
  const ownType = documentTypes(user).find(({ id }) => id === draft.docId);
  const card = read.card({ type: ownType ?? type, user });
  const restore = async () => {
    await restoreFromBin(localData().db, place);
    showToast(byKey('document_restored'));
  };
  const newest = () => {
    const text = unwrittenText(place);
    const newer = text === undefined ? read : readers[context]?.({ ...stored, text });
    return newer?.draft ? newer : read;
  };
  const goOn = ownType && (inBin ? restore : () => newest().open(ownType, onOpen));
  return (
    <ListItem
      data-testid={`draft-${key}`}
      errored={draft.isUnsavedButFinalized}
      onClick={draft.isUnsavedButFinalized ? () => open('unsentDocument', { draft, place }) : goOn}
      onDelete={remove}
      name={card.name}
      header={<ListItemHeader text={ownType ? card.title : byKey('you_dont_have_this_document_type', draft.docId)} end={card.time} />}
      body={card.figures.map((line, index) => <FigureLine key={index} line={line} />)}
      footer={footerOf(draft, card)}
    />
  );
}

function FigureLine({ line }: { line: DraftCard['figures'][number] }) {
  const filled = line.filter(({ text }) => truthy(text));
  if (!filled.length) return null;
  return (
    <Figures>
      {filled.map(({ text, label }) => (
        <ListItemBodyText key={label} text={text?.trim()} label={label} />
      ))}
    </Figures>
  );
}

/** A finished document goes out by itself; until then nobody may change it. Of another one, why it isn't saved matters more than its note. */
function footerOf({ isUnsavedButFinalized, syncError }: DraftBase, { note }: DraftCard) {
  const { reason } = readReason(syncError);
  if (isUnsavedButFinalized) return concat([byKey('waits_for_the_server'), reason], ': ');
  return [reason, note].find(truthy)?.trim();
}
