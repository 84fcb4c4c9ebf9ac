import { refuseUnknownCode } from '../../../articles/attachCode.tsx';
import { payingSubject } from '../../../customers/customer.ts';
import { beep } from '../../../device/sounds.ts';
import { hasHardware, scanBarcode } from '../../../scanning/camera/camera.ts';
import { codeIntoNote } from '../../../scanning/codeIntoNote.ts';
import { parseBarcode } from '../../../scanning/codes/barcode.ts';
import type { ScannedCode } from '../../../scanning/codes/symbologies.ts';
import { refuseScan } from '../../../scanning/scans.ts';
import { failureText } from '../../../server/failure.ts';
import { byKey } from '../../../text/texts.ts';
import { showSnackBar } from '../../../ui/dialogs/messages.tsx';
import { articleByCode } from '../../articlePicker/articleByCode.ts';
import { carryOut, pickArticleForLine } from '../actions.ts';
import { afterScan, type Decision, type Gathering, missingBeforeLines } from '../decisions.ts';
import type { OpenDocument } from '../openDocument.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';
import { countBarcode } from './barcodeCounter.ts';
import { showLabelsDialog } from './LabelsDialog.tsx';
import { isAddition } from './labels.ts';
import { needsLabel, startPallet } from './pallets.ts';

/** Takes the codes that are scanned for a document. All are looked up at once, and take effect in the order in which they came. */
export function scanTaker(document: OpenDocument) {
  const { view } = document;
  let last: Promise<void> = Promise.resolve();
  /** Rises when a code opens a page: the codes scanned behind it were meant for the list. */
  let round = 0;
  let areLabelsShown = false;
  const countLookUps = (more: 1 | -1) => view.setState(({ lookedUp }) => ({ lookedUp: lookedUp + more }));

  function take(scanned: ScannedCode) {
    const { type, company, draft } = document;
    const code = parseBarcode(scanned, { skipGS1: type.skipGS1BarcodeCheck ?? false });
    if (!code) return refuseScan(byKey('barcode_not_read'));
    if (codeIntoNote(code.gtin)) return showSnackBar(byKey('barcode_added_to_note'));
    const missing = missingBeforeLines(document);
    if (missing?.refusal === 'start_pallet_warning' && needsLabel(document)) return void beginPallet(scanned, code.sscc);
    if (missing) return refuseScan(byKey(missing.refusal));

    const lookUp = { type, company, draft, customer: draft.customer, warehouse: effectiveWarehouse(draft, type)?.acSubject ?? '' };
    const article = isAddition(code) ? Promise.resolve(undefined) : articleByCode(code.articleNumber ?? code.gtin, lookUp);
    const found = article.then(
      (article) => ({ article }),
      (failure: unknown) => ({ failure }),
    );
    const ownRound = round;
    // Of several codes that were scanned quickly, he must know which.
    const refuse = (text: string) => refuseScan(text.includes(code.gtin) ? text : `${code.gtin}: ${text}`);
    countLookUps(1);
    last = last.then(async () => {
      const answer = await found;
      countLookUps(-1);
      const isForOther = payingSubject(document.draft.customer) !== payingSubject(draft.customer);
      if (ownRound !== round || isForOther || document.view.getState().isConcluding)
        return refuse(byKey('scan_x_was_not_taken', code.gtin));
      document.change(countBarcode);
      if ('failure' in answer) return refuse(failureText(answer.failure));
      const decision = afterScan(code, answer.article, document, new Date(), view.getState().labels);
      const supplier = type.functionality === 'WAREHOUSE_RECEIPT' ? draft.customer : undefined;
      if (decision.do === 'refuse' && decision.refusal === 'code_x_not_found') return refuseUnknownCode(code, { type, supplier });
      if (decision.do === 'refuse') return refuse(byKey(decision.refusal, ...(decision.values ?? [])));
      if (decision.do === 'show') beep.error();
      else if (decision.do !== 'gatherLabels' || !decision.labels.problem) beep.success();
      goOn(decision);
    });
  }

  /** The pallet's own label needs no second scan; any other code waits for it. */
  async function beginPallet(scanned: ScannedCode, sscc: string | undefined) {
    if ((await startPallet(document, sscc)) && !sscc) take(scanned);
  }

  function goOn(decision: Decision | Gathering) {
    if (decision.do !== 'gatherLabels') {
      if (decision.do === 'openLine') round++;
      view.setState({ labels: undefined });
      return void carryOut(decision, document, scanNext);
    }
    const { labels } = decision;
    if (labels.problem) refuseScan(byKey(labels.problem.refusal, ...(labels.problem.values ?? [])));
    view.setState({ labels });
    void showLabels();
  }

  async function showLabels() {
    if (areLabelsShown) return;
    areLabelsShown = true;
    // Its scans come here too, so that quick ones stay in their order.
    const isComplete = await showLabelsDialog(document, take, goOn);
    areLabelsShown = false;
    if (!isComplete) view.setState({ labels: undefined });
    // The first label of the next article may have come while the dialog closed.
    else if (view.getState().labels) await showLabels();
  }

  /** Whoever has scanned one article will scan the next. */
  async function scanNext() {
    if (!(await hasHardware())) return pickArticleForLine(document);
    const scanned = await scanBarcode();
    if (scanned) take(scanned);
  }
  return take;
}
