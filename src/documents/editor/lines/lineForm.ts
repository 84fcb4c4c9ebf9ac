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
  const { draft, type } = document;
  const item = { ...entered, entered: { ...entered.entered, quantity: startQuantity(entered, draft, type) } };
  return createStore(() => filled(item, document));
}

function filled(item: EnteredItem, { draft, type, view }: Document): LineForm {
  const own = textsOf(item, draft, type);
  const isInStep = view.getState().syncPackages && !own.packages;
  const texts = isInStep ? withTyped(own, { quantity: own.quantity }, packageSize(item), type) : own;
  return { item, texts, before: texts };
}

/** Each field is drawn again for its own text only. */
export const useText = (form: StoreApi<LineForm>, field: keyof LineTexts) => useStore(form, ({ texts }) => texts[field]);

export const useItem = (form: StoreApi<LineForm>) => useStore(form, ({ item }) => item);

export function typeInto(form: StoreApi<LineForm>, typed: Partial<LineTexts>, { type, view }: Document) {
  const isInStep = view.getState().syncPackages;
  form.setState(({ item, texts }) => ({ texts: withTyped(texts, typed, isInStep ? packageSize(item) : 0, type) }));
}

/** Another article: the fields follow the line. */
export const refill = (form: StoreApi<LineForm>, item: EnteredItem, document: Document) => form.setState(filled(item, document));

/** The line as it would be saved now. */
export function enteredItem(form: StoreApi<LineForm>, { type }: Document): EnteredItem {
  const { item, texts, before } = form.getState();
  return { ...item, entered: lineOf(item, texts, before, type) };
}
