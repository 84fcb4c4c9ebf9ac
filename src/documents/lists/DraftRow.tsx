import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { moveToBin, selectEntries } from '../../storage/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { formatDate, formatDateTime } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { fiscalNumber } from '../documentKeys.ts';
import { customerTitle } from '../documentTypes.ts';
import type { Draft } from '../drafts/draft.ts';
import { draftForm, mayBeDeleted, readDraft } from '../drafts/storedDraft.ts';
import { openEditor } from '../editor/openEditor.ts';
import css from './DraftsPage.module.css';

interface DraftRowProps {
  entry: { key: string; revision: string };
  type: DocumentType;
  /** The list gives way to the draft. */
  onOpen: () => void;
}

/** Reads its own draft, and again only when that has changed: a draft can have a megabyte. */
export function DraftRow({ entry: { key, revision }, type, onOpen }: DraftRowProps) {
  const place = { context: 'generic_documents', key, userDocId: type.id } as const;
  const { data: stored } = useQuery({
    queryKey: ['draft', key, type.id, revision],
    queryFn: async () => (await selectEntries(localData().db, place).executeTakeFirst()) ?? null,
    placeholderData: keepPreviousData,
    gcTime: 0,
  });
  if (!stored) return null;
  const { draft, damage } = readDraft(draftForm, stored);
  const remove = mayBeDeleted(stored) ? () => moveToBin(localData().db, place) : undefined;
  const name = byKey('x_with_date_y', type.type, formatDateTime(draft?.dateTime) || ' - ');
  if (!draft)
    return <ListItem errored onDelete={remove} deleteName={name} header={key.slice(0, 8)} body={byKey('damaged_draft')} footer={damage} />;

  const open = () => {
    onOpen();
    const pair = currentUser()?.documentTypePairs?.find((known) => known?.id === draft.pairId) ?? undefined;
    return openEditor({ type, pair, stored: { ...draft, documentCounter: undefined } });
  };
  return (
    <ListItem
      data-testid={`draft-${key}`}
      errored={draft.isUnsavedButFinalized}
      onClick={draft.isUnsavedButFinalized ? undefined : open}
      onDelete={remove}
      deleteName={name}
      header={
        <div className={css.title}>
          <ListItemHeaderText text={`${numberOf(draft, type)} (${key.split('-')[0]})`} />
          <ListItemHeaderText text={formatDateTime(draft.localCreatedAt ?? draft.dateTime)} />
        </div>
      }
      body={<Figures draft={draft} type={type} />}
      footer={footerOf(draft)}
    />
  );
}

const numberOf = ({ documentCounter }: Draft, type: DocumentType) => (type.mustFiscalize ? fiscalNumber(documentCounter, type) : type.type);

function Figures({ draft, type }: { draft: Draft; type: DocumentType }) {
  const { customer, warehouse, dateTime, fromDocAcKey } = draft;
  const isInventory = type.functionality === 'INVENTORY';
  const [who, label] = isInventory ? [warehouse, byKey('warehouse')] : [customer, customerTitle(type)];
  return (
    <div className={css.figures}>
      <ListItemBodyText text={who?.acSubject?.trim() || '-'} label={label} />
      {truthy(fromDocAcKey) && (
        <ListItemBodyText text={asAcKey(fromDocAcKey, currentUser()?.companySettings)} label={byKey('from_document')} />
      )}
      {!isInventory && <ListItemBodyText text={formatDate(dateTime) || '-'} label={byKey('date')} />}
    </div>
  );
}

/** A finished document goes out by itself. Until then nobody may change it. */
function footerOf({ isUnsavedButFinalized, syncError, description }: Draft) {
  if (isUnsavedButFinalized) return [byKey('waits_for_the_server'), syncError?.trim()].filter(truthy).join(': ');
  // Why the server refused it the last time.
  return [syncError, description].find(truthy)?.trim();
}
