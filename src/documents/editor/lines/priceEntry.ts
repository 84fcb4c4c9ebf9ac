import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Article } from '../../../articles/article.ts';
import { refuseScan } from '../../../scanning/scans.ts';
import type { DocumentType } from '../../../session/user.ts';
import { showToast } from '../../../ui/dialogs/messages.tsx';
import { lineFindings } from '../../arbitraryFields/checks.ts';
import type { Draft } from '../../drafts/draft.ts';
import { articleCode, type DraftLine, isSameArticle } from '../../drafts/draftLine.ts';
import { saveLine } from '../../drafts/lines.ts';
import type { OpenDocument } from '../openDocument.ts';
import { priceProblem, typedPrice } from './priceField.ts';

/** A price that is typed in a price change for the article that was scanned or picked last. It begins before anybody knows which article that is. */
export interface PriceEntry {
  /** What was scanned. */
  readonly code: string;
  readonly text: string;
  /** The article's line, with the price that it had before. */
  readonly line?: DraftLine;
  /** Why the company's own rules don't let the line have this price. */
  readonly objection?: string;
  /** The code came to nothing, and so does the price. */
  readonly isRefused?: boolean;
  /** The user has tapped on something else: it takes no more keys, unless they go back to it. */
  readonly isLeft?: boolean;
}

const takesPrices = ({ functionality, adminAllowChangingItemPrice, articleDontShowPriceAnyWhere }: DocumentType) =>
  functionality === 'PRICE_CHANGE_RECORDS' && adminAllowChangingItemPrice && !articleDontShowPriceAnyWhere;

/** Begins a price: until Enter or a tap, what the user types is that of this article. Only a price change has such entries. */
export function beginPrice(document: OpenDocument, code: string): StoreApi<PriceEntry> | undefined {
  const { type, view, change } = document;
  if (!takesPrices(type)) return;
  const problem = unreadPrice(document);
  if (problem) refuseScan(problem);
  const entry = createStore<PriceEntry>(() => ({ code, text: '' }));
  entry.subscribe((typed) => change((draft) => withTypedPrice(draft, typed, type)));
  view.setState(({ pane }) => ({ tab: 'lines', pane: pane && 'lines', priceEntry: entry }));
  checkWhenTyped(document, entry);
  return entry;
}

/** Has the company's own rules check the price, as any other line, once the user goes on and it is known whose price it is. */
function checkWhenTyped(document: OpenDocument, entry: StoreApi<PriceEntry>) {
  const { view } = document;
  let isChecked = false;
  const check = () => {
    const { line, isLeft } = entry.getState();
    const isTyped = !!line && (isLeft || view.getState().priceEntry !== entry);
    if (isTyped && !isChecked) void checkPrice(document, entry);
    isChecked = isTyped;
  };
  entry.subscribe(check);
  const stop = view.subscribe(({ priceEntry }) => {
    if (priceEntry === entry) return;
    stop();
    check();
  });
}

async function checkPrice({ now, type, company, lookUps }: OpenDocument, entry: StoreApi<PriceEntry>) {
  const { code, text, line } = entry.getState();
  const priced = now().items.find(({ number }) => number === line?.number);
  if (!priced || !text.trim() || entryProblem(entry.getState(), type)) return;
  // Nobody concludes the document before.
  const lookUp = lookUps.begin(code);
  const { warnings, errors } = await lineFindings(now(), priced, type, company);
  if (!lookUps.end(lookUp) || entry.getState().text !== text) return;
  if (warnings) showToast(warnings);
  if (!errors) return;
  entry.setState({ objection: errors });
  refuseScan(namedProblem(entry.getState(), type) ?? errors);
}

/** Tells the entry its article: what was typed meanwhile is that one's price. Without an article the code came to nothing. */
export function settlePrice(entry: StoreApi<PriceEntry> | undefined, { now }: OpenDocument, article: Article | undefined) {
  const line = article && now().items.find((other) => isSameArticle(other, { article }));
  entry?.setState(line ? { line } : { isRefused: true });
}

/** The fault of the typed price, if it has one: then the article keeps the price that it had. */
export const entryProblem = ({ text, line, objection, isRefused }: PriceEntry, type: DocumentType): string | undefined =>
  text.trim() && !isRefused ? (priceProblem(text, { article: line?.article }, type) ?? objection) : undefined;

/** The fault of the price that was typed last, with its article, which is about to keep its old price. */
export const unreadPrice = ({ view, type }: OpenDocument) => namedProblem(view.getState().priceEntry?.getState(), type);

function namedProblem(entry: PriceEntry | undefined, type: DocumentType): string | undefined {
  const problem = entry && entryProblem(entry, type);
  return problem && `${(entry.line && articleCode(entry.line)) ?? entry.code}: ${problem}`;
}

/** The draft with the price as far as it is typed. Nothing when that changes nothing. */
export function withTypedPrice(draft: Draft, entry: PriceEntry, type: DocumentType): Draft | undefined {
  const { line, text } = entry;
  const stored = draft.items.find(({ number }) => number === line?.number);
  if (!line || !stored) return;
  const price = text.trim() && !entryProblem(entry, type) ? typedPrice(text, line, type) : line.entered.price;
  if (price === stored.entered.price) return;
  return saveLine(draft, { ...stored, entered: { ...stored.entered, price } }, type, new Date())?.draft;
}
