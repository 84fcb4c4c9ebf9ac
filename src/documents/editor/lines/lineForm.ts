import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { afterTypedCode, onceCodeIsTyped } from '../../../scanning/keyboardScanner.ts';
import type { SerialTexts } from '../../../serialNumbers/serialFields.ts';
import { sum } from '../../../text/round.ts';
import { byKey } from '../../../text/texts.ts';
import { twoMeanings } from '../../../text/typed.ts';
import { type EditedLine, type EnteredLine, isSameArticle, packageSize, packagesOf } from '../../drafts/draftLine.ts';
import { startQuantity } from './expectation.ts';
import type { DocumentLineInput } from './linePage.ts';
import { type LineTexts, lineOf, lineTexts, moreOf, withTyped } from './lineTexts.ts';

/** A line while it is entered. Nothing of it reaches the document before it is saved. */
export interface LineForm {
  /** As the document has it, or as a new one begins, with all that was changed but not typed. */
  line: EditedLine;
  texts: LineTexts;
  /** As the fields were filled: what still reads the same was not changed. */
  before: LineTexts;
  /** The texts before what is being typed now, which may be a code. */
  beforeTyping?: LineTexts;
  /** The article was chosen by scanning a piece, which counts as soon as the next one is scanned, unless a quantity has stood there. */
  isScanned?: boolean;
  /** What a scanned label tells of the serial number of all pieces of this article. */
  told?: Pick<EditedLine, 'article'> & { texts?: SerialTexts };
}

type Document = DocumentLineInput['document'];

export function lineForm(line: EditedLine, document: Document, isScanned = false, texts?: SerialTexts): StoreApi<LineForm> {
  const { type, now } = document;
  const isNew = line.number === undefined;
  return createStore(() => ({
    ...filled(isNew ? withQuantity(line, startQuantity(line, now(), type)) : line, document),
    isScanned,
    told: { article: line.article, texts },
  }));
}

function filled(entered: EditedLine, document: Document): LineForm {
  const line = withPackagesInStep(entered, document);
  const texts = lineTexts(line, document.now(), document.type);
  return { line, texts, before: texts };
}

const withQuantity = (line: EditedLine, quantity: number): EditedLine => ({ ...line, entered: { ...line.entered, quantity } });

/** The size of the line's packages, as long as these are kept in step with its quantity. */
const sizeInStep = (line: EditedLine, { view }: Document): number => (view.getState().syncPackages ? packageSize(line) : 0);

/** The line with as many packages as its quantity makes, as long as these are kept in step. */
const withPackagesInStep = (line: EditedLine, document: Document): EditedLine =>
  sizeInStep(line, document) ? { ...line, entered: { ...line.entered, packQuantity: packagesOf(line) } } : line;

/** The text in a field of the line. Each field is drawn again for its own text only. */
export const useText = (form: StoreApi<LineForm>, field: keyof LineTexts) => useStore(form, ({ texts }) => texts[field]);

export const useLine = (form: StoreApi<LineForm>) => useStore(form, ({ line }) => line);

/** What was scanned belongs to the article that was scanned. */
export function toldTexts(form: StoreApi<LineForm>): SerialTexts | undefined {
  const { line, told } = form.getState();
  return told && isSameArticle(told, line) ? told.texts : undefined;
}

export function typeInto(form: StoreApi<LineForm>, typed: Partial<LineTexts>, document: Document) {
  const { line, texts, isScanned, beforeTyping = texts } = form.getState();
  const { quantity, packages } = beforeTyping;
  // A scanner has typed, and the field has its old text again: computed from that, the other one would not be what it was.
  const isPutBack = (field: 'quantity' | 'packages') => typed[field] !== texts[field] && typed[field] === beforeTyping[field];
  const areBack = isPutBack('quantity') || isPutBack('packages');
  form.setState({
    texts: areBack ? { ...texts, quantity, packages } : withTyped(texts, typed, sizeInStep(line, document), document.type),
    beforeTyping,
    isScanned: isScanned && !quantity,
  });
  void afterTypedCode().then(() => form.setState({ beforeTyping: undefined }));
}

/**
 * More or less of the line's article, by a button or a scan. What was typed counts as it reads, anything else with all its decimals. Answers why it
 * wasn't added: nobody knows how much it is when "1.000" can be read in two ways.
 */
export function addQuantity(form: StoreApi<LineForm>, more: number, document: Document): string | undefined {
  const { line, texts, before } = form.getState();
  const doubt = twoMeanings(texts.quantity);
  if (doubt) return byKey('write_x_or_y', ...doubt);
  if (texts.quantity !== before.quantity) typeInto(form, { quantity: moreOf(texts, more, document.type) }, document);
  else change(form, withQuantity(line, sum([line.entered.quantity, more])), document);
}

/** Fills the fields for another article. How much of that there is nobody has said yet, also in a line of the document. */
export function refill(form: StoreApi<LineForm>, { number, ...changed }: EditedLine, document: Document, isScanned = false) {
  const { line, ...fields } = filled(changed, document);
  form.setState({ ...fields, line: { number, ...line }, isScanned });
}

/** Fills the fields anew, but for those in which the user has typed. */
function change(form: StoreApi<LineForm>, changed: EditedLine, document: Document) {
  const { line, texts: own, before } = filled(changed, document);
  form.setState(({ texts, before: old, isScanned }) => {
    const typed = Object.entries(texts).filter(([name]) => {
      // Packages in step are as new as their quantity.
      const field = (name === 'packages' && sizeInStep(line, document) ? 'quantity' : name) as keyof LineTexts;
      return texts[field] !== old[field];
    });
    return { line, texts: { ...own, ...Object.fromEntries(typed) }, before, isScanned: isScanned && !texts.quantity };
  });
}

/**
 * While a line of the document is open, more can come into it: a piece whose look-up was slow, the prices of a new payer. It comes into the form
 * too, unless the line has got another article there. Call the answer to stop that.
 */
export function followDocument(form: StoreApi<LineForm>, opened: EditedLine, document: Document): () => void {
  let known = opened;
  const follow = () => {
    const newest = document.now().items.find(({ number }) => number === opened.number);
    const { line } = form.getState();
    if (!newest || newest === known || line.article !== known.article) return;
    change(form, withOwnChanges(newest, line, known), document);
    known = newest;
  };
  follow();
  return document.store.subscribe(() => onceCodeIsTyped(follow));
}

function withOwnChanges(newest: EditedLine, own: EditedLine, known: EditedLine): EditedLine {
  const isOwn = ([name, value]: [string, unknown]) => value !== known.entered[name as keyof EnteredLine];
  const changed: Partial<EnteredLine> = Object.fromEntries(Object.entries(own.entered).filter(isOwn));
  const quantity = sum([newest.entered.quantity, own.entered.quantity, -known.entered.quantity]);
  return {
    ...newest,
    entered: { ...newest.entered, ...changed, quantity },
    serials: own.serials === known.serials ? newest.serials : own.serials,
  };
}

/** The line as it would be saved now. */
export function editedLine(form: StoreApi<LineForm>, { type }: Document): EditedLine {
  const { line, texts, before } = form.getState();
  return { ...line, entered: lineOf(line, texts, before, type) };
}
