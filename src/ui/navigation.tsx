import { type ComponentType, use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { create } from 'zustand';
import { holdVersion } from '../device/installed/keptApp.ts';
import { dprint, recordBreadcrumb } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { allTexts, byKey } from '../text/texts.ts';
import { closeAllDialogs, Dialogs, followDialogs, topDialog } from './dialogs/dialogs.tsx';
import { showError } from './dialogs/messages.tsx';
import { IsCovered } from './frames/covered.ts';
import { Drawable, Undrawn } from './frames/Drawable.tsx';
import { UndrawnApp } from './frames/UndrawnApp.tsx';
import { HasWayBack } from './frames/wayBack.tsx';
import { addLayer, goBack, nextOrder, panes, ThisPlace } from './layers.ts';
import { showOverlay } from './overlay.ts';

/** A page takes what it is opened with, and closes itself with its result. */
export type PageProps<Input = object, Result = void> = Input & { close: (result?: Result) => void };

/** Every page by name: what it takes and what it answers. A page declares itself here, so that this file knows none of them. */
// biome-ignore lint/suspicious/noEmptyInterface: the pages fill it.
export interface PageTable {}

export type PageName = keyof PageTable;
export type Pages = { [Name in PageName]: () => Promise<{ default: ComponentType<PageTable[Name]> }> };

type Input<Name extends PageName> = Omit<PageTable[Name], 'close'>;
/** Pages that need no more than this to open. */
export type PageFor<Given> = { [Name in PageName]: Given extends Input<Name> ? Name : never }[PageName];
export type PlainPage = PageFor<object>;
type Result<Name extends PageName> = Parameters<PageTable[Name]['close']>[0];

export type LoadPage = <Name extends PageName>(name: Name) => ReturnType<Pages[Name]>;

/** Loads the code of a page; nobody does in tests of what lies below the screens. */
let loadPage: LoadPage | undefined;

/** The start tells where the pages are. If this file knew them itself, every page would import every other one. */
export function providePages(loader: LoadPage) {
  loadPage = loader;
}

/** Which page it is, only the table knows; here every page is the same. */
type Page = ComponentType<{ close: (result?: unknown) => void }>;

interface OpenPage {
  id: number;
  Page: Page;
  input: object;
  close: (result?: unknown) => void;
}

const usePages = create<{ open: readonly OpenPage[] }>(() => ({ open: [] }));
/** By page: asked before the back button closes it; true lets it close. */
const guards = new Map<number, () => Promise<boolean>>();
/** The work that waits until nothing is being entered. */
const waiting: (() => void)[] = [];
/** Rises when everything is replaced: a page that was still loading then stays away. */
let start = 0;

/** The page that the user sees. */
const topPage = () => usePages.getState().open.at(-1)?.id ?? 0;

/**
 * Tells whether the user still is where they are now. Code that needs time before it opens something asks: nothing follows a user who has gone back
 * meanwhile, or elsewhere.
 */
export function stayingHere(): () => boolean {
  const place = () => `${start} ${topPage()} ${panes.left}`;
  const here = place();
  return () => place() === here;
}

/** Is a page open that asks before it closes, as whatever holds entries does? Then this waits for its end. */
export const endOfEntries = () => (guards.size ? new Promise<void>((resolve) => waiting.push(resolve)) : undefined);

/** Opens a page above the others and answers what it closes with; nothing when the user went back, also before it was loaded. */
export async function open<Name extends PageName>(
  name: Name,
  ...[input]: object extends Input<Name> ? [input?: Input<Name>] : [input: Input<Name>]
): Promise<Result<Name> | undefined> {
  const isHere = stayingHere();
  const Page = await load(name);
  if (!Page || !isHere()) return;
  return new Promise((resolve) => {
    usePages.setState(({ open }) => ({ open: [...open, newPage(Page, input, resolve as (result?: unknown) => void)] }));
  });
}

/** Closes everything and starts with this page; answers when it stands there, false when it could not be loaded. */
export async function startWith<Name extends PageName>(name: Name, input?: Input<Name>): Promise<boolean> {
  const current = ++start;
  closeAllDialogs();
  const Page = await load(name);
  if (!Page) return false;
  if (current !== start) return true;
  const replaced = usePages.getState().open;
  usePages.setState({ open: [newPage(Page, input)] });
  for (const page of replaced) page.close();
  return true;
}

function newPage(Page: Page, input: object = {}, resolve?: (result?: unknown) => void): OpenPage {
  const id = nextOrder();
  const close = (result?: unknown) => {
    usePages.setState(({ open }) => ({ open: open.filter((page) => page.id !== id) }));
    resolve?.(result);
  };
  return { id, Page, input, close };
}

/** Loads a page's code before what it shows is made. False: it can't be had, and the user knows so. */
export const canOpen = async (name: PageName): Promise<boolean> => !!(await load(name));

/** Loads a page's code that will be needed in a moment. */
export const preload = (name: PageName) => void loadPage?.(name).catch(() => undefined);

/** Loads a page's code before it is needed, perhaps without a connection. */
export const loadAhead = (name: PageName) => void loadPage?.(name).catch((error) => dprint('Page not loaded ahead', error));

async function load(name: PageName): Promise<Page | undefined> {
  if (!loadPage) return;
  recordBreadcrumb(name, 'navigation', { to: name });
  // The app's first picture says by itself that it waits for a page, or that none came.
  const isFirst = !usePages.getState().open.length;
  const lift = isFirst ? undefined : showOverlay();
  try {
    // The sign-in page's texts are there from the start.
    const [page] = await Promise.all([loadPage(name), name === 'login' || allTexts()]);
    return page.default as Page;
  } catch (error) {
    reportError(error);
    if (!isFirst) void showError(byKey('page_could_not_be_loaded'));
  } finally {
    lift?.();
  }
}

/** Is this page or dialog the one that the user sees, with nothing over it? */
export function useIsOnTop(): () => boolean {
  const id = use(ThisPlace);
  return () => id === Math.max(topDialog(), topPage());
}

/** Does a dialog wait for the user's answer? Not while a page lies over it. */
export const isAsked = () => topDialog() > topPage();

/** Calls this once, as soon as another page or dialog is on top: what was said about this one is so no longer. */
export function onceElsewhere(leave: () => void) {
  const top = () => Math.max(topDialog(), topPage());
  const here = top();
  const follow = () => {
    if (top() === here) return;
    for (const stop of stops) stop();
    leave();
  };
  const stops = [usePages.subscribe(follow), followDialogs(follow)];
}

/** Asks before the back button closes this page. Such a page has something to lose, so the app doesn't restart under it either. */
export function useBackGuard(mayClose: () => Promise<boolean>) {
  const id = use(ThisPlace);
  const latest = useEffectEvent(mayClose);
  useEffect(() => {
    guards.set(id, () => latest());
    return () => {
      guards.delete(id);
      if (!guards.size) for (const tell of waiting.splice(0)) tell();
    };
  }, [id]);
  useEffect(holdVersion, []);
}

export function PageHost() {
  const open = usePages((state) => state.open);
  return open.map((page, index) => <PageLayer key={page.id} page={page} first={index === 0} hidden={index < open.length - 1} />);
}

export const DialogHost = () => <Dialogs topPage={usePages(({ open }) => open.at(-1)?.id ?? 0)} />;

/** A page as part of another: beside the list from which it was chosen. */
export function PageBeside({ name, close }: { name: PlainPage; close: () => void }) {
  const [Page, setPage] = useState<Page>();
  const latestClose = useEffectEvent(close);
  useEffect(() => {
    let stays = true;
    void load(name).then((loaded) => {
      if (!stays) return;
      if (loaded) setPage(() => loaded);
      else latestClose();
    });
    return () => {
      stays = false;
    };
  }, [name]);
  return Page && <Page close={close} />;
}

function PageLayer({ page, first, hidden }: { page: OpenPage; first: boolean; hidden: boolean }) {
  const deciding = useRef(false);
  useEffect(() => {
    if (first) return;
    return addLayer(async () => {
      if (deciding.current) return;
      deciding.current = true;
      try {
        if ((await guards.get(page.id)?.()) ?? true) page.close();
      } finally {
        deciding.current = false;
      }
    }, page.id);
  }, [page, first]);
  // When the page above has closed, the keyboard goes on where it was.
  useLayoutEffect(() => {
    if (!hidden) return;
    const focused = document.activeElement as HTMLElement | null;
    return () => focused?.focus({ preventScroll: true });
  }, [hidden]);
  const { Page } = page;
  return (
    <ThisPlace value={page.id}>
      <div inert={hidden} style={{ position: 'absolute', inset: 0, zIndex: page.id, visibility: hidden ? 'hidden' : undefined }}>
        <IsCovered value={hidden}>
          <HasWayBack value={!first}>
            <Drawable instead={first ? <UndrawnApp /> : <Undrawn leave={goBack} />}>
              <Page {...page.input} close={page.close} />
            </Drawable>
          </HasWayBack>
        </IsCovered>
      </div>
    </ThisPlace>
  );
}
