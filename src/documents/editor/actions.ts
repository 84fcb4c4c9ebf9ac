import { noSerials } from '../../serialNumbers/serialNumbers.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import type { DraftItem, NewItem } from '../drafts/draftItem.ts';
import { type ItemChange, removeItems, saveItem } from '../drafts/items.ts';
import { toggleCodeFilter } from '../drafts/itemView.ts';
import { articleSource } from './articleSource.ts';
import { afterPick, type Decision, missingBeforeItems, needsSerials } from './decisions.ts';
import type { DocumentItemInput } from './lines/itemPage.ts';
import type { OpenDocument } from './openDocument.ts';

/** What was decided is done here, and nowhere else. `goOn` follows when the user saves a line and wants a new one. */
export async function carryOut(decision: Decision, document: OpenDocument, goOn = () => addItem(document)): Promise<void> {
  switch (decision.do) {
    case 'enter':
      return void enter(document, decision.item);
    case 'openItem':
      return openItem(document, decision, goOn);
    case 'show':
      return focusItem(document, decision.item);
    case 'showLinesOf':
      return document.view.setState(({ items }) => ({ items: toggleCodeFilter(items, decision.code) }));
    case 'refuse':
      showToast(byKey(decision.refusal, ...(decision.values ?? [])));
  }
}

/** The line goes into the document, and the list shows it. Nothing when the article isn't sold any more. */
export function enter(document: OpenDocument, item: NewItem & { number?: number }): ItemChange | undefined {
  let entered: ItemChange | undefined;
  const complete = needsSerials(item, document.type) ? { ...item, serials: item.serials ?? noSerials } : item;
  document.change((draft) => {
    entered = saveItem(draft, complete, document.type, new Date());
    return entered?.draft;
  });
  if (entered) focusItem(document, entered.item);
  else void showError(byKey('this_article_is_not_active'));
  return entered;
}

export const focusItem = ({ view }: OpenDocument, { number }: Pick<DraftItem, 'number'>) =>
  view.setState(({ pane }) => ({ tab: 'items', pane: pane && 'lines', focused: number }));

/** The user enters what there is to say about a line. */
async function openItem(
  document: OpenDocument,
  { item, serialTexts }: Pick<DocumentItemInput, 'item' | 'serialTexts'>,
  goOn: () => unknown,
) {
  document.view.setState({ focused: undefined });
  const outcome = await open('documentItem', { document, item, serialTexts });
  if (!outcome) return;
  if (outcome.next === 'delete')
    return document.change((draft) =>
      removeItems(
        draft,
        draft.items.filter(({ number }) => number === item.number),
      ),
    );
  enter(document, outcome.item);
  if (outcome.next === 'more') await goOn();
}

/** Lets the user pick an article for a new line. */
export async function addItem(document: OpenDocument) {
  const { view } = document;
  view.setState({ focused: undefined });
  const missing = missingBeforeItems(document);
  if (missing) return showError(byKey(missing.refusal));
  if (view.getState().pane) return view.setState({ tab: 'items', pane: 'articles' });
  const picked = await open('articlePicker', articleSource(document));
  if (picked) await carryOut(afterPick(picked.article, picked.quantity, document), document);
}

/** A card can stand for all lines of its article. */
export function deleteItems({ change, view }: OpenDocument, lines: readonly DraftItem[]) {
  view.setState({ focused: undefined });
  change((draft) => removeItems(draft, lines));
}
