import { withPackedSerials } from '../../pallets/pallets.ts';
import { reportError } from '../../reports/reports.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError, showToast } from '../../ui/dialogs/messages.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { documentPasses } from '../arbitraryFields/checks.ts';
import { lacksExpected, obstacle, unbilledGoods, unpricedGoods } from '../concluding/beforeConcluding.ts';
import { type Concluded, concludeDocument } from '../concluding/concludeDocument.ts';
import { focusLine } from './actions.ts';
import { countedMeanwhile } from './countedElsewhere.ts';
import { presetPayMethod } from './header/payMethod.ts';
import { unreadPrice } from './lines/priceEntry.ts';
import { lookAgain } from './lookAgain.ts';
import { askWhetherDebtsForbid } from './openDebts.ts';
import type { OpenDocument } from './openDocument.ts';
import { openEditor } from './opening/openEditor.ts';
import { tellOpenOrders } from './openOrders.ts';
import { missingPallets } from './scanning/pallets.ts';
import { lookForSerials } from './serialsInStock.ts';

/** Finishes the document, once however often it is asked for. `close` closes its editor. */
export async function conclude(document: OpenDocument, close: () => void): Promise<void> {
  const { view } = document;
  if (view.getState().isConcluding) return;
  if (view.getState().payerPrices) return void showToast(byKey('loading_payer_prices'));
  // Enter was pressed twice, and both have waited.
  if (!(await document.lookUps.settle()) || view.getState().isConcluding) return;
  view.setState({ isConcluding: true, wasTried: true });
  try {
    const end = await concludeDocument(withoutOthers(document), () => isReady(document));
    if (!end) return;
    await tellOpenOrders(document);
    close();
    const { type, pair } = document;
    if (end !== true) await openEditor({ type, pair, stored: end });
  } catch (error) {
    reportError(error);
    await tellFailure(error);
  } finally {
    view.setState({ isConcluding: false });
  }
}

const withoutOthers = (document: OpenDocument): Concluded => ({ ...document, change: document.note });

async function isReady(document: OpenDocument): Promise<boolean> {
  if (!(await mayConclude(document))) return false;
  const packed = document.now().pallet && withPackedSerials(document.now());
  if (packed) document.note({ items: packed.items });
  return true;
}

async function mayConclude(document: OpenDocument): Promise<boolean> {
  const { type, company } = document;
  // The way to pay may not have come when the document was begun.
  const [payMethod] = await withOverlay(() =>
    Promise.all([presetPayMethod(document.now(), type).catch(reportError), lookForSerials(document)]),
  );
  if (payMethod) document.note(payMethod);
  const draft = document.now();
  const unread = unreadPrice(document);
  if (unread) {
    showToast(unread);
    document.view.setState({ tab: 'lines' });
    return false;
  }
  const found = obstacle(draft, type);
  if (found) {
    showToast(byKey(found.refusal, ...(found.values ?? [])));
    document.view.setState({ tab: found.tab, lines: { isGrouped: false } });
    if (found.line) focusLine(document, found.line);
    return false;
  }
  const isHere = stayingHere();
  const [areDebtsInTheWay, ofSources, counted] = await Promise.all([
    askWhetherDebtsForbid(document),
    lookAgain(document),
    countedMeanwhile(document),
  ]);
  if (areDebtsInTheWay) await showError(byKey('cannot_create_document_for_subject_with_due_unpaid_documents'));
  // The session may have ended with one of these answers.
  if (areDebtsInTheWay || !ofSources || !isHere()) return false;
  const news = [...ofSources, ...counted, ...missingPallets(document), ...unbilledGoods(draft, type)];
  const question = lacksExpected(draft) ? 'are_you_sure_conclude_document_with_unmerged_items' : 'are_you_sure_conclude_document';
  // Some companies have free bags: that alone is no reason for alarm.
  const told = [...news, ...unpricedGoods(draft, type), byKey(question)];
  const isSure = await confirm(told.join('\n\n'), { critical: news.length > 0 });
  return isSure === true && (await documentPasses(draft, type, company));
}
