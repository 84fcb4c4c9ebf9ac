import { askForCodeInUse, type CodeUse } from '../../../pallets/palletCodeInUse.tsx';
import {
  isPalletCounted,
  isPalletUsed,
  knownPallet,
  labelPartner,
  looseLines,
  needsSSCC,
  newPallet,
  palletName,
  palletWithLabel,
  usesPallets,
  withPackedSerials,
  withStartTime,
} from '../../../pallets/pallets.ts';
import { clearLastPallet, clearPalletFromDrafts, draftsWithPallet } from '../../../pallets/palletsOnDevice.ts';
import { scanSSCC } from '../../../pallets/scanSSCC.tsx';
import type { Barcode } from '../../../scanning/codes/barcode.ts';
import { currentUser } from '../../../session/session.ts';
import { getText } from '../../../storage/drafts/keyValues.ts';
import { localData } from '../../../storage/localData.ts';
import { readJson } from '../../../text/json.ts';
import { byKey } from '../../../text/texts.ts';
import { confirm, showToast } from '../../../ui/dialogs/messages.tsx';
import { open } from '../../../ui/navigation.tsx';
import { articleCode } from '../../drafts/draftLine.ts';
import { palletForm } from '../../drafts/storedLines.ts';
import { nameWithCode } from '../../lists/parts.ts';
import type { OpenDocument } from '../openDocument.ts';

export const isFilledByPallets = ({ now, type }: Pick<OpenDocument, 'now' | 'type'>) => usesPallets(now(), type);

/** Whether each pallet needs a logistic label, because the customer wants it. */
export const needsLabel = ({ now, type }: Pick<OpenDocument, 'now' | 'type'>) => needsSSCC(labelPartner(now()), type);

const region = (document: Pick<OpenDocument, 'now'>) => document.now().customer?.acPostNavigation?.acRegion ?? undefined;

/**
 * Begins a pallet; where the customer wants a logistic label on each, it is scanned first. Answers whether there is one now. Whoever wants one while it
 * begins gets that one.
 */
export function startPallet(document: OpenDocument, scannedSSCC?: string): Promise<boolean> {
  const { view } = document;
  const palletStart = view.getState().palletStart ?? begin(document, scannedSSCC).finally(() => view.setState({ palletStart: undefined }));
  view.setState({ palletStart });
  return palletStart;
}

async function begin(document: OpenDocument, scannedSSCC: string | undefined): Promise<boolean> {
  const { type, place } = document;
  const sscc = needsLabel(document) ? (scannedSSCC ?? (await scanSSCC())) : undefined;
  if (needsLabel(document) && !sscc) return false;
  const before = sscc ? palletWithLabel(document.now(), sscc) : undefined;
  if (before) {
    const goesOn = (await confirm(byKey('pallet_x_is_here_go_on', sscc))) === true;
    if (goesOn) document.change({ pallet: before });
    return goesOn;
  }
  const pallet = newPallet(currentUser(), document.now().customer, sscc, new Date());
  // Without pallet entry the label alone tells the pallets apart.
  for (const use of type.palletEntry ? await usesOf(pallet.shortCode, document) : []) {
    if (!(await askForCodeInUse(pallet.shortCode, use))) return false;
    if (use === 'elsewhere') await clearPalletFromDrafts(localData().db, pallet.shortCode, { except: place.key });
  }
  document.change({ pallet });
  return true;
}

/** The user has tapped the pallet's strip: one begins, or the one that was begun ends, if that was meant. */
export async function changePallet(document: OpenDocument) {
  const { pallet } = document.now();
  if (!pallet) return document.type.useVerySmallMobileInterface ? pickPallet(document) : startPallet(document);
  if (!(await document.lookUps.settle())) return;
  // Whether an empty one ends is asked anyway.
  if (!withPackedSerials(document.now()) || (await confirm(byKey('end_pallet_x', palletName(pallet))))) await endPallet(document);
}

async function usesOf(code: string, { now, place }: OpenDocument): Promise<CodeUse[]> {
  const draft = now();
  const uses: CodeUse[] = isPalletUsed(draft, code) ? ['here'] : [];
  const others = await draftsWithPallet(localData().db, code, { except: place.key });
  if (others.length) uses.push(others.some(({ draft: other }) => other.isUnsavedButFinalized) ? 'finished' : 'elsewhere');
  return uses;
}

/** Whether a scanned label counts: the goods of one pallet came only once, unless the user says otherwise. */
export async function mayCountPallet({ now, lookUps }: OpenDocument, { sscc }: Barcode): Promise<boolean> {
  if (!sscc || !isPalletCounted(now(), sscc)) return true;
  lookUps.interrupt();
  return (await confirm(byKey('pallet_x_was_scanned_count_again', sscc))) === true;
}

/** The user takes a pallet that the company has begun. */
async function pickPallet(document: OpenDocument) {
  const picked = await open('palletPicker', { acRegion: region(document) });
  if (picked) document.change({ pallet: knownPallet(picked, new Date()) });
}

/** Ends the pallet: what has none yet lies on it, also what was scanned right before, and the next can begin. */
export async function endPallet(document: OpenDocument) {
  const { pallet } = document.now();
  if (!pallet || !(await document.lookUps.settle())) return;
  const isPacked = withPackedSerials(document.now()) !== undefined;
  const name = palletName(pallet);
  if (!isPacked && !(await confirm(byKey('no_items_without_sscc_clear_pallet_code', name)))) return;
  document.change((draft) => ({ ...(withPackedSerials(draft) ?? draft), pallet: undefined }));
  showToast(isPacked ? byKey('sscc_linked') : byKey('pallet_code_cleared', name));
  await clearLastPallet(localData().db);
}

/** Names the goods that lie on no pallet though they should. What is on none lies on the one that was begun. */
export function missingPallets(document: Pick<OpenDocument, 'now' | 'type'>): string[] {
  const draft = document.now();
  if (!isFilledByPallets(document) || draft.pallet) return [];
  const names = looseLines(draft).map((line) => nameWithCode(line.article?.acName, articleCode(line)));
  if (!names.length) return [];
  const told = byKey('goods_lie_on_no_pallet', [...new Set(names)].join('\n'));
  return draft.updateExisting ? [told, byKey('pallets_of_changed_document')] : [told];
}

/** The last pallet goes on with the next document for the same region. */
export async function takeUpPallet(document: OpenDocument) {
  if (!isFilledByPallets(document) || document.now().pallet) return;
  const stored = readJson(await getText(localData().db, { context: 'last_pallet' }));
  if (!stored) return;
  const pallet = palletForm.read(stored);
  const plain = (text: string | undefined) => text?.trim().toLowerCase() ?? '';
  if (plain(pallet.acRegion) === plain(region(document)))
    document.fillIn((draft) => (draft.pallet ? draft : { ...draft, pallet: withStartTime(pallet, new Date()) }));
}
