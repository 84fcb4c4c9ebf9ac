import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { DocumentItemInput, EnteredItem } from './itemPage.ts';
import { type LineTexts, lineOf, packageSize, startQuantity, textsOf, withTyped } from './lineTexts.ts';

/** A line while it is entered. Nothing of it reaches the document before it is saved. */
export interface LineForm {
  item: EnteredItem;
  texts: LineTexts;
  /** As the fields were filled: what still reads the same was not changed. */
  before: LineTexts;
}

type Document = DocumentItemInput['document'];

export function lineForm(entered: EnteredItem, document: Document): StoreApi<LineForm> {
  const { draft, type, view } = document;
  const item = { ...entered, entered: { ...entered.entered, quantity: startQuantity(entered, draft, type) } };
  const filled = textsOf(item, draft, type);
  const isInStep = view.getState().syncPackages && !filled.packages;
  const texts = isInStep ? withTyped(filled, { quantity: filled.quantity }, packageSize(item), type) : filled;
  return createStore(() => ({ item, texts, before: texts }));
}

/** Each field is drawn again for its own text only. */
export const useText = (form: StoreApi<LineForm>, field: keyof LineTexts) => useStore(form, ({ texts }) => texts[field]);

export const useItem = (form: StoreApi<LineForm>) => useStore(form, ({ item }) => item);

export function typeInto(form: StoreApi<LineForm>, typed: Partial<LineTexts>, { type, view }: Document) {
  const isInStep = view.getState().syncPackages;
  form.setState(({ item, texts }) => ({ texts: withTyped(texts, typed, isInStep ? packageSize(item) : 0, type) }));
}

/** Another article, or a price that is the article's own again: the fields follow the line. */
export const refill = (form: StoreApi<LineForm>, item: EnteredItem, { draft, type }: Document) =>
  form.setState(({ texts }) => {
    const filled = { ...textsOf(item, draft, type), note: texts.note };
    return { item, texts: filled, before: filled };
  });

/** The line as it would be saved now. */
export function enteredItem(form: StoreApi<LineForm>, { type }: Document): EnteredItem {
  const { item, texts, before } = form.getState();
  return { ...item, entered: lineOf(item, texts, before, type) };
}
