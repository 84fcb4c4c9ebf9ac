import { pickingDraftForm } from '../../picking/pickingDraft.ts';
import { resumePicking } from '../../picking/pickOrder.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import type { DocumentContext } from '../../storage/drafts/keyValues.ts';
import type { StoredForm } from '../../storage/drafts/storedForms.ts';
import { open } from '../../ui/navigation.tsx';
import { resumeWorkOrder } from '../../workorders/editor/starting.ts';
import { type WorkOrderDraft, workOrderDraftForm } from '../../workorders/workOrderDraft.ts';
import { goOnWithEInvoice } from '../concluding/eInvoice.ts';
import { type BerthDraft, berthDraftForm } from '../drafts/berthDraft.ts';
import type { Draft, DraftBase } from '../drafts/draft.ts';
import { type DamagedDraft, draftForm, isBeingIssued, readDraft, type StoredDraft } from '../drafts/storedDraft.ts';
import { startDocument } from '../editor/opening/newDocument.ts';
import { openEditor } from '../editor/opening/openEditor.ts';
import { berthCard, type DraftCard, genericCard, type Owner, pickingCard, workOrderCard } from './cards.ts';

/** A draft that could be read, whatever its kind. */
interface Readable {
  draft: DraftBase;
  card: (owner: Owner) => DraftCard;
  /** Goes on with it. `leave` closes the list, which doesn't stay below the editor. */
  open: (type: DocumentType, leave: () => void) => unknown;
}

type Read = (stored: StoredDraft & { key: string }) => Readable | DamagedDraft;

interface Kind<T> {
  form: StoredForm<T>;
  card: (draft: T, owner: Owner) => DraftCard;
  /** `key` is what the device keeps it by. */
  open: (draft: T, type: DocumentType, leave: () => void, key: string) => unknown;
}

const reader =
  <T extends DraftBase>({ form, card, open }: Kind<T>): Read =>
  (stored) => {
    const read = readDraft(form, stored);
    if (read.damage !== undefined) return read;
    const { draft } = read;
    const goOn: Readable['open'] = (type, leave) =>
      isBeingIssued(draft) ? goOnWithEInvoice(draft, type) : open(draft, type, leave, stored.key);
    return { draft, card: (owner) => card(draft, owner), open: goOn };
  };

/** How a draft is read and shown. Where it lies says of which kind it is. */
export const readers: { [Context in DocumentContext | 'unsaved_entries']?: Read } = {
  generic_documents: reader({ form: draftForm, card: genericCard, open: reopen }),
  picking_documents: reader({ form: pickingDraftForm, card: pickingCard, open: resumePicking }),
  work_orders: reader({ form: workOrderDraftForm, card: workOrderCard, open: resume }),
  unsaved_entries: reader({
    form: workOrderDraftForm,
    card: workOrderCard,
    open: (_draft, type, _leave, acKey) => open('workOrder', { type, acKey }),
  }),
  qoj_invoices: reader({ form: berthDraftForm, card: berthCard, open: onItsPage }),
};

/** Opens the draft on the page where new ones of its kind begin too. */
function onItsPage(draft: BerthDraft, type: DocumentType, _: () => void, uid: string) {
  return startDocument({ type, draft: { ...draft, uid } });
}

function resume(draft: WorkOrderDraft, type: DocumentType, leave: () => void, key: string) {
  return resumeWorkOrder({ draft, key }, type, leave);
}

/** Its number is settled anew: others may have been issued since. */
function reopen(draft: Draft, type: DocumentType, leave: () => void) {
  leave();
  const pair = currentUser()?.documentTypePairs?.find((known) => known?.id === draft.pairId) ?? undefined;
  return openEditor({ type, pair, stored: { ...draft, documentCounter: undefined } });
}
