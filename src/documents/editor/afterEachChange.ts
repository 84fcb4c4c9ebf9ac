import { alert } from '../../device/sounds.ts';
import { withdrawRefusal } from '../../scanning/scans.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { customerAnalysis, withCustomerAnalysis } from '../arbitraryFields/headerValues.ts';
import { lineFieldValues, withLineFields } from '../arbitraryFields/lineValues.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode } from '../drafts/draftLine.ts';
import { missingBeforeLines } from './decisions.ts';
import { loadPayerPrices } from './header/payerPrices.ts';
import type { OpenDocument } from './openDocument.ts';

/**
 * Runs after each change of the draft, by the user or by the app, and compares the draft with the one before. There is none before when the
 * document has just been opened.
 */
type Follower = (document: OpenDocument, before: Draft | undefined) => void;

/** The company's own fields of a line can depend on the customer and on the line itself. */
const computeLineFields: Follower = ({ now, type, company, fillIn }, before) => {
  const draft = now();
  const same = new Set(before && draft.customer === before.customer ? linesOf(before) : []);
  const changed = linesOf(draft).filter((line) => !same.has(line) && ![...same].some((other) => isSameLine(line, other)));
  if (!changed.length) return;
  void lineFieldValues(changed, draft, type, company).then((values) => {
    if (values.some((value) => Object.keys(value).length))
      fillIn((newest) => changed.reduce((filled, line, index) => withLineFields(filled, line, values[index] ?? {}), newest));
  });
};

const linesOf = ({ items, shadowItems = [] }: Draft) => [...items, ...shadowItems];

type Line = Draft['items'][number];
/** But for the values that were computed for it. */
const isSameLine = (one: Line, other: Line) =>
  one.number === other.number && one.entered === other.entered && one.article === other.article && one.serials === other.serials;

const analyseCustomer: Follower = ({ now, type, company, fillIn }, before) => {
  const { customer } = now();
  if (customer === before?.customer) return;
  void customerAnalysis(customer, type, company).then((analysis) => {
    if (Object.keys(analysis).length) fillIn((newest) => withCustomerAnalysis(newest, customer, analysis));
  });
};

/** Something goes onto the pallet that nobody ordered, also in an ordered article's place. What comes back may be anything. */
const soundAlarm: Follower = ({ now, type }, before) => {
  const { items, shadowItems } = now();
  if (!type.showAsCriticalErrorIfItemDoesNotExistOnSourceDocument || !shadowItems?.length || !before) return;
  const known = new Set(before.items.map(({ number }) => number));
  const expected = new Set(shadowItems.map((shadow) => articleCode(shadow)?.toLowerCase()));
  const isNews = (line: Line) => !known.has(line.number) && line.entered.quantity >= 0;
  const unexpected = items.find((line) => isNews(line) && !expected.has(articleCode(line)?.toLowerCase()));
  if (!unexpected) return;
  alert.criticalFailure();
  void showError(byKey('item_not_found_on_shadow_list_{x}', articleCode(unexpected) ?? ''), { critical: true });
};

/** Also when the editor opens: the last time it may have been closed before they came. */
const followPayer: Follower = (document, before) => {
  const { customer, warehouse, lacksPayerPrices } = document.now();
  if (lacksPayerPrices && (!before || customer !== before.customer || warehouse !== before.warehouse)) loadPayerPrices(document);
};

/** Such as a pallet: the user was told to begin one, and has done it. */
const withdrawMissing: Follower = ({ now, type }, before) => {
  const lacked = before && missingBeforeLines({ type, now: () => before })?.refusal;
  if (lacked && missingBeforeLines({ type, now })?.refusal !== lacked) withdrawRefusal(byKey(lacked));
};

export const followers: readonly Follower[] = [computeLineFields, analyseCustomer, soundAlarm, followPayer, withdrawMissing];
