import type { OpenDraft } from '../../documents/drafts/keeper.ts';
import type { SentForm } from '../../offline/lostAnswers/sentForms.ts';
import type { DocumentType } from '../../session/user.ts';
import { deleteForGood, getBytes, putBytes, putText, selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import type { Db } from '../../storage/queries.ts';
import type { Writer } from '../../storage/writers.ts';
import { readJson } from '../../text/json.ts';
import { missesEntries } from '../header/header.ts';
import { workOrderDraftForm } from '../workOrderDraft.ts';
import { leadingDraft } from './draft.ts';
import type { WorkOrderState } from './workOrder.ts';

// A started work order lives on the server. In a cellar nothing gets there, and the phone ends the app in the pocket: so the device keeps what is
// entered until it is saved, or until the user leaves without saving it. The first page names such a work order, also when it has ended meanwhile.

/** A line whose form is open. */
export interface OpenLine {
  /** The list in which it stands. */
  list: string;
  /** The one that is changed; none for a new one. */
  line?: object;
  /** The entries with which the form began, and those that the user has changed. */
  start: object;
  changes?: object;
  sending: SentForm<object>;
}

export type Unsaved = Pick<WorkOrderState, 'edited' | 'known' | 'openLine'>;

const textPlace = (acKey: string) => ({ context: 'unsaved_entries', key: acKey }) as const;
const picturePlace = (acKey: string) => ({ context: 'unsaved_entries', key: `${acKey}-picture` }) as const;

/** The picture that stands in the form. Of those that were sent before, only the size counts. */
export const pictureIn = ({ start, changes }: Pick<OpenLine, 'start' | 'changes'>) => ({ ...start, ...changes }) as { picture?: File };

/** Of a picture stands there only how large it is. */
export const writtenEntries = (entries: object | undefined): string =>
  JSON.stringify(entries, (_, value) => (value instanceof File ? { size: value.size } : value));

/** Writes what is unsaved on a started work order, whenever that changes. */
export function keepUnsavedEntries({ store }: Pick<OpenDraft<WorkOrderState>, 'store'>, type: DocumentType): Writer {
  let isKept = false;
  let keptPicture: File | undefined;
  const writer = localData().writer(async (db) => {
    const state = store.getState();
    const { acKey, edited, known, openLine } = state;
    if (!acKey) return;
    if (!openLine && !missesEntries(state)) {
      if (isKept) await forgetUnsavedEntries(db, acKey);
      isKept = false;
      return;
    }
    const { picture } = openLine ? pictureIn(openLine) : {};
    if (picture && picture !== keptPicture) await putBytes(db, picturePlace(acKey), new Uint8Array(await picture.arrayBuffer()));
    keptPicture = picture;
    const unsaved = { ...(workOrderDraftForm.write(leadingDraft(state, type)) as object), edited, known, openLine } satisfies Unsaved;
    await putText(db, { ...textPlace(acKey), userDocId: type.id }, writtenEntries(unsaved));
    isKept = true;
  });
  store.subscribe((state, before) => {
    if (state.edited !== before.edited || state.openLine !== before.openLine) writer.writeSoon();
  });
  return writer;
}

/** What was entered when the app ended. */
export async function readUnsavedEntries(db: Db, acKey: string): Promise<Unsaved | undefined> {
  // Earlier versions didn't note the document type: what they have kept stands beside it, and is older.
  const unsaved: Unsaved | undefined = readJson((await selectEntries(db, textPlace(acKey)).execute()).at(-1)?.text);
  const { openLine } = unsaved ?? {};
  if (!unsaved || !openLine || !pictureIn(openLine).picture) return unsaved;
  const bytes = await getBytes(db, picturePlace(acKey));
  const picture = bytes && new File([new Uint8Array(bytes)], 'picture.jpg', { type: 'image/jpeg' });
  return { ...unsaved, openLine: { ...openLine, changes: { ...openLine.changes, picture } } };
}

export async function forgetUnsavedEntries(db: Db, acKey: string): Promise<void> {
  await deleteForGood(db, textPlace(acKey));
  await deleteForGood(db, picturePlace(acKey));
}
