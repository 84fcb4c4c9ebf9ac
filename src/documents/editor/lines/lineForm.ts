import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { EditedLine } from '../../drafts/draftLine.ts';
import { startQuantity } from './expectation.ts';
import type { DocumentLineInput } from './linePage.ts';
import { type LineTexts, lineOf, lineTexts, packageSize, withTyped } from './lineTexts.ts';

/** A line while it is entered. Nothing of it reaches the document before it is saved. */
export interface LineForm {
  line: EditedLine;
  texts: LineTexts;
  /** As the fields were filled: what still reads the same was not changed. */
  before: LineTexts;
}

type Document = DocumentLineInput['document'];

export function lineForm(entered: EditedLine, document: Document): StoreApi<LineForm> {
  const { draft, type } = document;
  const line = { ...entered, entered: { ...entered.entered, quantity: startQuantity(entered, draft, type) } };
  return createStore(() => filled(line, document));
}

function filled(line: EditedLine, { draft, type, view }: Document): LineForm {
  const own = lineTexts(line, draft, type);
  const isInStep = view.getState().syncPackages && !own.packages;
  const texts = isInStep ? withTyped(own, { quantity: own.quantity }, packageSize(line), type) : own;
  return { line, texts, before: texts };
}

/** What stands in a field of the line. Each field is drawn again for its own text only. */
export const useText = (form: StoreApi<LineForm>, field: keyof LineTexts) => useStore(form, ({ texts }) => texts[field]);

export const useLine = (form: StoreApi<LineForm>) => useStore(form, ({ line }) => line);

export function typeInto(form: StoreApi<LineForm>, typed: Partial<LineTexts>, { type, view }: Document) {
  const isInStep = view.getState().syncPackages;
  form.setState(({ line, texts }) => ({ texts: withTyped(texts, typed, isInStep ? packageSize(line) : 0, type) }));
}

/** Fills the fields anew, as when the line has got another article. */
export const refill = (form: StoreApi<LineForm>, line: EditedLine, document: Document) => form.setState(filled(line, document));

/** The line as it would be saved now. */
export function editedLine(form: StoreApi<LineForm>, { type }: Document): EditedLine {
  const { line, texts, before } = form.getState();
  return { ...line, entered: lineOf(line, texts, before, type) };
}
