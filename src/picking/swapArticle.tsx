import TypeIcon from '@mui/icons-material/Keyboard';
import CameraIcon from '@mui/icons-material/PhotoCamera';
import type { Article } from '../articles/article.ts';
import { scannedQuantity } from '../articles/scannedQuantity.ts';
import type { Customer } from '../customers/customer.ts';
import { beep } from '../device/sounds.ts';
import { articleByCode } from '../documents/articlePicker/articleByCode.ts';
import { lineInput } from '../documents/concluding/lineInputs.ts';
import type { DocumentLineOutcome } from '../documents/editor/lines/linePage.ts';
import { newLine } from '../documents/editor/lines/newLine.ts';
import { looseDocument } from '../documents/editor/openDocument.ts';
import { newDraft } from '../documents/editor/opening/newDraft.ts';
import { AddSingleTHeOrderMutation } from '../orders/orders.generated.ts';
import { scanBarcode } from '../scanning/camera/camera.ts';
import { type Barcode, parseBarcode } from '../scanning/codes/barcode.ts';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import { holdScansFor, refuseScan, useScans } from '../scanning/scans.ts';
import { failureText, NoAnswer } from '../server/failure.ts';
import { handledMutation } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import { companyCurrency } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showActions } from '../ui/actions.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import { showManualInputDialog } from '../ui/dialogs/manualInput.tsx';
import { showToast } from '../ui/dialogs/messages.tsx';
import { OptionRow } from '../ui/dialogs/optionPicker.tsx';
import { open, stayingHere } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { giveOutBooked } from './conclude.ts';
import { loadOrder } from './loadOrder.ts';
import type { OpenPicking } from './openPicking.ts';
import { lineKey } from './orderLines.ts';
import { focusedLine } from './picking.ts';
import type { PickingLine } from './pickingDraft.ts';

/** The article isn't there: the worker goes on with the next one, or takes another one in its place. */
export const skipOrSwap = (picking: OpenPicking) =>
  showActions(byKey('choose'), [
    { id: 'skip', run: () => void picking.happen({ type: 'skip' }) },
    { id: 'pick_swap_item', run: () => swapArticle(picking) },
  ]);

type Way = 'camera' | 'manual' | ScannedCode;

async function swapArticle(picking: OpenPicking): Promise<void> {
  if ((await findAdded(picking)) !== false) return;
  const way = await openDialog<Way>((close) => <WaysToFindDialog close={close} />);
  if (way === 'camera') return swapBy(await scanBarcode(), picking);
  if (way !== 'manual') return swapBy(way, picking);
  const text = await showManualInputDialog(byKey('enter_swap_item_barcode'), { lines: 1 });
  await swapBy(text ? { text, symbology: 'UNDEFINED' } : undefined, picking, { isTyped: true });
}

function WaysToFindDialog({ close }: { close: (way?: Way) => void }) {
  useScans((text, symbology) => close({ text, symbology }));
  return (
    <DialogFrame title={byKey('scan_swap_barcode_item_or_choose_one_of_options')} wide onClose={() => close()}>
      <OptionRow title={byKey('camera')} icon={<CameraIcon color="action" />} onPick={() => close('camera')} />
      <OptionRow title={byKey('manual_input')} icon={<TypeIcon color="action" />} onPick={() => close('manual')} />
    </DialogFrame>
  );
}

async function swapBy(scanned: ScannedCode | undefined, picking: OpenPicking, { isTyped = false } = {}): Promise<void> {
  const code = scanned && parseBarcode(scanned, { skipGS1: picking.to.skipGS1BarcodeCheck });
  const replaced = focusedLine(picking.state.getState());
  if (!code || !replaced) return;
  // The next pieces are scanned while the article is still looked up.
  const outcome = await holdScansFor(() => enterSubstitute(code, picking, isTyped));
  if (outcome === 'unknown') return swapArticle(picking);
  if (outcome) await addToOrder(outcome, replaced.id, picking);
}

async function enterSubstitute(code: Barcode, { from, to, state }: OpenPicking, isTyped: boolean) {
  const company = currentUser()?.companySettings;
  const { warehouse = '', consigneeObject } = state.getState().draft;
  const customer = { ...consigneeObject, anRebate: consigneeObject?.anRebate ?? 0, anDaysForPayment: 0 } as Customer;
  const isHere = stayingHere();
  let article: Article | undefined;
  try {
    article = await withOverlay(() =>
      articleByCode(code.articleNumber ?? code.gtin, { type: to, company, warehouse, customer: consigneeObject ? customer : undefined }),
    );
  } catch (failure) {
    refuseScan(failureText(failure));
    return;
  }
  if (!isHere()) return;
  if (!article) {
    beep.error();
    showToast(byKey('no_item_found_with_barcode', code.gtin));
    return 'unknown';
  }
  beep.success();
  const currency = companyCurrency(company);
  // A picking counts pieces, also where the order is entered in packages.
  const type = { ...from, prioritisePackageQuantityEntryField: false };
  const document = looseDocument({ type, company, draft: newDraft({ type, customer, currency }, new Date()) });
  const quantity = isTyped ? 0 : scannedQuantity([code], article, company, type).quantity;
  return open('documentLine', { document, line: newLine(article, quantity, customer, type), features: {} });
}

/** A line that the order gets in place of another. */
interface Added {
  replaced: number;
  code: string;
  /** The lines that were there before. */
  known: ReadonlySet<string>;
  /** Its number. None when the server's answer was lost: then it may not be there. */
  anNo?: number;
}

/** Lines that the picking doesn't show yet. */
const notSeen = new WeakMap<OpenPicking, Added>();

async function addToOrder({ line }: DocumentLineOutcome, replaced: number, picking: OpenPicking): Promise<void> {
  const { from, acKey, state } = picking;
  const known = new Set(state.getState().draft.items?.map(({ id, code }) => lineKey(id, code)));
  const variables = { docId: from.id, acKey, item: lineInput({ ...line, number: 0 }) };
  const answer = await handledMutation(AddSingleTHeOrderMutation, variables, { mustBeDone: true }).catch((failure: Error) => failure);
  // The user has read why.
  if (answer instanceof Error && !(answer instanceof NoAnswer)) return;
  const anNo = answer instanceof Error ? undefined : answer.addSingleTHeOrderItem?.anNo;
  notSeen.set(picking, { replaced, code: line.article?.acIdent ?? '', known, anNo });
  await findAdded(picking);
}

/** Goes on with the line that was added. False: there is none, and the worker may add one. Nothing when that can't be known yet. */
async function findAdded(picking: OpenPicking): Promise<boolean | undefined> {
  const added = notSeen.get(picking);
  if (!added) return false;
  const loading = await picking.inTurn(() => loadOrder(picking));
  if (loading !== 'loaded' && loading !== 'overtaken' && typeof loading !== 'object') return;
  notSeen.delete(picking);
  const isNew = ({ id, code }: PickingLine) => !added.known.has(lineKey(id, code)) && code.trim() === added.code.trim();
  const by = added.anNo ?? picking.state.getState().draft.items?.find(isNew)?.id;
  if (by !== undefined) picking.happen({ type: 'swap', id: added.replaced, by });
  if (typeof loading === 'object') await giveOutBooked(picking, loading);
  return by !== undefined;
}
