import { dprint } from '../../reports/log.ts';
import { readJson } from '../../text/json.ts';

/** The content of a message from the server, as texts by name. */
export type PushData = Partial<Record<string, string>>;

export interface PushMessage {
  title?: string;
  body?: string;
  data: PushData;
}

/** The part of the app that hears the push messages of the company's server. */
export interface PushListener {
  /** The address of this device, its token, is another one now. */
  renewed(token: string): unknown;
  /** A message came while the user is looking at the app; otherwise the system shows it. */
  arrived(message: PushMessage): unknown;
  /** Also the message that opened the app. */
  tapped(data: PushData): unknown;
}

interface PushService {
  /** Asks the user to allow notifications and answers the device's token; nothing where none can come. */
  askForToken(): Promise<string | undefined>;
  listen(listener: PushListener): void;
}

/** The public settings of the company's project at the push service, as it shows them for web apps, and its key for them. */
export const pushProject: { projectId?: string; messagingSenderId?: string } | undefined = readJson(import.meta.env?.VITE_PUSH_PROJECT);
const vapidKey = import.meta.env?.VITE_PUSH_KEY;

/**
 * The service worker gets the messages and shows them; a window of the app hears what they are about. To try out what the app does with them,
 * another script or window plays the service: `new BroadcastChannel('push').postMessage({ tapped: { type: 'SupportTicketMessage', ticketId: '42' } })`
 */
export const push: PushService = {
  async askForToken() {
    if (!pushProject || !vapidKey || !navigator.serviceWorker) return;
    if ((await Notification.requestPermission()) !== 'granted') return;
    // On a new phone it is active only when the whole app has been downloaded.
    const serviceWorkerRegistration = await navigator.serviceWorker.ready;
    const [{ initializeApp }, { getMessaging, getToken }] = await Promise.all([import('@firebase/app'), import('@firebase/messaging')]);
    return getToken(getMessaging(initializeApp(pushProject)), { vapidKey, serviceWorkerRegistration });
  },

  listen(listener) {
    const hear = ({ data }: MessageEvent) => {
      const { renewed, arrived, tapped } = data ?? {};
      if (renewed) listener.renewed(renewed);
      if (arrived) listener.arrived(arrived);
      if (tapped) listener.tapped(tapped);
    };
    new BroadcastChannel('push').onmessage = hear;
    const worker = globalThis.navigator?.serviceWorker;
    if (!worker) return;
    worker.addEventListener('message', hear);
    // One of them may have opened the app.
    worker.ready.then(({ active }) => active?.postMessage('any tap?')).catch((error) => dprint('No service worker', error));
  },
};
