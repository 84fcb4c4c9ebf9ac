// Keeps the files of the app on the device, so that it starts without a connection. Each version of the app has a cache of its own, named by its
// program and all that belongs to it. What the server answers doesn't pass through here: it is the business of the page.
//
// It also works while the app is closed: it takes what other apps share with it, and shows the messages that the company sends.

import { isForWhomItIs, type PushNotice, readNotice } from '../device/messages/signedInUsers.ts';
import { keepShared } from '../device/sharing/sharedInbox.ts';

/** The build puts them here: the cache of this version, the hash of every file by its address, and how many bytes they have together. */
declare const __APP_FILES__: { version: string; hashes: Record<string, string>; size: number };

// TypeScript's description of this world contradicts that of a page.
interface AppWindow {
  url: string;
  focus(): Promise<unknown>;
  postMessage(message: unknown): void;
}
declare const clients: {
  claim(): Promise<void>;
  matchAll(kind: { type: 'window'; includeUncontrolled: boolean }): Promise<AppWindow[]>;
  openWindow(address: string): Promise<unknown>;
};
declare const registration: ServiceWorkerRegistration;
declare const skipWaiting: () => Promise<void>;
interface Work extends Event {
  waitUntil(work: Promise<unknown>): void;
}
interface Install extends Work {
  /** Old web views lack it. */
  addRoutes?: (route: { condition: { requestMethod: string; requestMode: string }; source: 'network' }) => Promise<void>;
}
interface Asking extends Work {
  request: Request;
  respondWith(answer: Promise<Response>): void;
}
interface Pushed extends Work {
  data: { json(): unknown } | null;
}
interface Tapped extends Work {
  notification: Notification;
}
const on = <Kind extends Event>(name: string, react: (event: Kind) => void) => addEventListener(name, react as EventListener);

const { version, hashes, size } = __APP_FILES__;
/** Their names change with their content, so they are good in every version. */
const isLasting = (file: string) => file.startsWith('/assets/');
/** Servers say by this header what else their answer depends on, which is never true of a file. */
const find = (file: string, cacheName?: string) => caches.match(file, { cacheName, ignoreVary: true });

on<Install>('install', (event) => {
  // Requests to the server needn't wait until the browser has started this worker.
  void event.addRoutes?.({ condition: { requestMethod: 'POST', requestMode: 'cors' }, source: 'network' });
  // It takes over when the last page of the version before has closed, or when the user says so. By itself it doesn't: a page that is reloaded in
  // that moment may stay empty for ever.
  event.waitUntil(keepFiles());
});

on<MessageEvent & Work>('message', (event) => {
  const { data, source } = event;
  if (data === 'take over') void skipWaiting();
  if (data !== 'any tap?' || !tapped) return;
  source?.postMessage({ tapped });
  tapped = undefined;
});

// The page that is open when the app is kept for the first time has it at once.
on<Work>('activate', (event) => event.waitUntil(clients.claim()));

on<Asking>('fetch', (event) => {
  const { method, mode, url } = event.request;
  const { origin, pathname } = new URL(url);
  if (method === 'POST' && origin === location.origin && pathname === '/shared')
    return event.respondWith(isFromSystem(event.request) ? takeShared(event.request) : unanswered());
  if (method !== 'GET' || origin !== location.origin) return;
  const isStart = mode === 'navigate' && (pathname === '/login' || pathname.startsWith('/open/'));
  const file = isStart ? '/' : pathname;
  if (!(file in hashes || isLasting(file))) return;
  event.respondWith(answer(file, event.request));
  if (mode === 'navigate') event.waitUntil(forgetOldVersions());
});

/** The windows of the app, without the customer's display. */
const appWindows = async () =>
  (await clients.matchAll({ type: 'window', includeUncontrolled: true })).filter(
    ({ url }) => !new URL(url).pathname.startsWith('/display'),
  );

/** Any website can post to this address too, and is named as the origin then. Android's share names the app itself, or nobody. */
const isFromSystem = ({ headers }: Request) => [null, 'null', location.origin].includes(headers.get('Origin'));

/** The page that asked stays as it is. */
const unanswered = async () => new Response(null, { status: 204 });

/** An open page stays as it is, with all that is being entered there, and asks about the files. */
async function takeShared(request: Request): Promise<Response> {
  const keepFilesIn = (form: FormData) => keepShared(form.getAll('files').filter((file) => file instanceof File));
  // Files for which the device has no room come as an empty batch, and the user reads so. A failure here would show the browser's error page.
  await request
    .formData()
    .then(keepFilesIn)
    .catch(() => keepShared([]))
    .catch(() => undefined);
  const windows = await appWindows();
  for (const open of windows) open.postMessage('shared');
  return windows.length ? unanswered() : Response.redirect('/', 303);
}

on<Pushed>('push', (event) => event.waitUntil(show(readNotice(event.data?.json()))));

/** Shows it also while the app is open: pages on phones can't. The app itself hears only what it is about. */
async function show(notice: PushNotice) {
  const { title, body, data } = notice;
  if ((title || body) && (await isForWhomItIs(data.userId)))
    await registration.showNotification(title ?? '', { body, data, icon: '/icons/192.png' });
  for (const open of await appWindows()) open.postMessage({ arrived: { data } });
}

/** The notification that the user tapped while no window was there to hear of it. */
let tapped: unknown;

on<Tapped>('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openTapped(event.notification.data));
});

async function openTapped(data: unknown) {
  const [open] = await appWindows();
  if (open) {
    open.postMessage({ tapped: data });
    return open.focus();
  }
  tapped = data;
  await clients.openWindow('/');
}

async function answer(file: string, request: Request): Promise<Response> {
  const kept = (await find(file, version)) ?? (isLasting(file) ? await find(file) : undefined);
  if (!kept) return fetch(request);
  // Some servers send "/display.html" on to "/display", and browsers open no page that says so.
  return kept.redirected ? new Response(kept.body, kept) : kept;
}

/** When this fails, keptApp.ts has the browser try again; then only the files that are missing are fetched. */
async function keepFiles() {
  const cache = await caches.open(version);
  const kept = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname));
  const missing = Object.keys(hashes).filter((file) => !kept.has(file));
  // The worker in charge may go by the same files.
  if (!missing.length) return;
  await demandRoom(cache);
  const waiting = missing.values();
  const keepOn = async () => {
    for (const file of waiting) await keep(file, cache);
  };
  // Few at a time, for the user works meanwhile.
  await Promise.all([keepOn(), keepOn(), keepOn()]);
}

/** Browsers don't say how much room there is, so it is tried. On a full device nothing is fetched in vain, nor taken from what the user enters. */
async function demandRoom(cache: Cache) {
  try {
    await cache.put('/room', new Response(new Uint8Array(size)));
    await cache.delete('/room');
  } catch (error) {
    await caches.delete(version);
    throw error;
  }
}

async function keep(file: string, cache: Cache) {
  const known = isLasting(file) ? await find(file) : undefined;
  if (known) return cache.put(file, known);
  // While a new version is being copied to the server, it may answer with a file of the old one, or with the first page.
  await cache.add(new Request(file, { integrity: hashes[file], cache: 'no-cache', priority: 'low' }));
}

/** Each page holds a lock with the address of its program. Later caches are those of versions under way. */
async function forgetOldVersions() {
  const { held = [] } = await navigator.locks.query();
  const names = await caches.keys();
  const unused = names.slice(0, names.indexOf(version)).filter((cache) => !held.some(({ name }) => name && cache.startsWith(name)));
  await Promise.all(unused.map((name) => caches.delete(name)));
}
