import { createContext } from 'react';
import { noteLayerChange, stopStrayTaps } from './doubleTaps.ts';

/**
 * What the back button closes: a page or dialog, or something that is open in one. Each has an entry in the browser's history, so that back works
 * like in any app, with a gesture or a button.
 */
interface Layer {
  /** The page or dialog, by its place in their order. */
  place: number;
  /** The place of something that is open in it. */
  order: number;
  /** Asked when the user goes back; the layer removes itself when it agrees. */
  onBack: () => unknown;
}

let lastOrder = 0;

/** The place of a new page or dialog. They lie above each other in the order in which they opened: a dialog may open a page. */
export const nextOrder = () => ++lastOrder;

/** The page or dialog in which this is, by its place in the order of both. */
export const ThisPlace = createContext(0);

/** The lowest first. */
const layers: Layer[] = [];
/** Counts how often the user has gone back from a chosen row to its list. The page is the same then, but the user is elsewhere. */
export const panes = { left: 0 };
/** History entries that we ourselves are going back over. */
let leaving = false;

const depth = () => (typeof history.state?.depth === 'number' ? history.state.depth : 0);

export function startLayers() {
  addEventListener('popstate', () => {
    const gone = !leaving && depth() < layers.length;
    if (gone) goBack();
    settle();
  });
  stopStrayTaps();
  // After a reload the entries of what was open are still there.
  matchHistory();
}

/** Closes what lies on top, if it agrees, as a page's own back button does. */
export const goBack = () => layers.at(-1)?.onBack();

/**
 * Adds a page or dialog, or something in one, which may come later than what lies over it: when the device is turned, the record in a covered page
 * takes its list's place. Call the answer when it has closed.
 */
export function addLayer(onBack: () => unknown, place: number, order = place): () => void {
  const layer = { onBack, place, order };
  layers.push(layer);
  layers.sort((one, other) => one.place - other.place || one.order - other.order);
  followChange();
  return () => {
    const index = layers.indexOf(layer);
    if (index >= 0) layers.splice(index, 1);
    followChange();
  };
}

function followChange() {
  noteLayerChange();
  queueMicrotask(matchHistory);
}

/** As many history entries as layers: a refused way back gets its entry again, a layer closed by a button loses it. */
function matchHistory() {
  if (leaving) return;
  const surplus = depth() - layers.length;
  for (let missing = -surplus; missing > 0; missing--) history.pushState({ depth: depth() + 1 }, '');
  if (surplus <= 0) return;
  leaving = traverseBack(surplus);
  // The browser has mixed up an entry with one above it, as a reload may do that comes while a dialog closes.
  if (!leaving) history.replaceState({ depth: layers.length }, '');
}

/**
 * Goes back over so many entries, to one that is called by its name: when the page is reloaded meanwhile, it goes to the same one again, and both
 * ways together don't lead out of the app. False: the app has no entry there.
 */
function traverseBack(entries: number): boolean {
  const { navigation } = globalThis as Partial<typeof globalThis>;
  if (!navigation) {
    history.go(-entries);
    return true;
  }
  const target = navigation.entries()[(navigation.currentEntry?.index ?? 0) - entries];
  // It fails when another way was faster.
  if (target) void navigation.traverseTo(target.key).committed?.catch(settle);
  return !!target;
}

/** Waits a moment before the history is matched: layers that close at once are gone by then, and one that asks first gets its entry back. */
function settle() {
  leaving = false;
  setTimeout(matchHistory, 50);
}
