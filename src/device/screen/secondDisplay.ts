import { holdLock } from '../holdLock.ts';

/** What one page of the app tells the customer. */
interface Shown {
  /** Names the page, and the lock that it holds while it is open. */
  id: string;
  /** When it last had something new, in milliseconds. */
  at: number;
  page: string;
  data: unknown;
}

const name = 'second-display';

/**
 * The screen of a point of sale that faces the customer. `display.html` runs there, in a window that was opened on it; on a terminal the
 * shell opens it on the HDMI display. Several windows of the app may tell it something: it shows the newest of what is still open.
 */
export const secondDisplay = {
  /** Shows the customer this page for as long as it isn't closed. When the window is closed, or its browser fails, it is gone too. */
  open(page: string) {
    const id = `${name} ${crypto.randomUUID()}`;
    const channel = new BroadcastChannel(name);
    let shown: Shown | undefined;
    let isHeld = false;
    let release = () => {};
    const closed = new Promise<void>((resolve) => {
      release = resolve;
    });
    const tell = () => isHeld && shown && channel.postMessage(shown);
    channel.onmessage = ({ data }) => data === 'opened' && tell();
    void holdLock(id, {}, () => {
      isHeld = true;
      tell();
      return closed;
    });
    return {
      show(data: unknown) {
        shown = { id, at: Date.now(), page, data };
        tell();
      },
      close() {
        channel.close();
        release();
      },
    };
  },

  /** For the display itself, which may open before the app or after it. */
  listen(draw: (page: string, data?: unknown) => void) {
    const open = new Map<string, Shown>();
    const drawNewest = () => {
      const newest = [...open.values()].reduce<Shown | undefined>((last, each) => (last && last.at > each.at ? last : each), undefined);
      draw(newest?.page ?? 'standby', newest?.data);
    };
    const channel = new BroadcastChannel(name);
    channel.onmessage = ({ data: shown }: MessageEvent<Shown>) => {
      // Another display has opened.
      if (!shown.id) return;
      const isKnown = open.has(shown.id);
      open.set(shown.id, shown);
      drawNewest();
      if (isKnown) return;
      void navigator.locks.request(shown.id, () => {
        open.delete(shown.id);
        drawNewest();
      });
    };
    channel.postMessage('opened');
  },
};
