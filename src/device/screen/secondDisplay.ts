/** A page by its name, with what it tells the customer. */
interface Shown {
  page: string;
  data?: unknown;
}

const name = 'second-display';
let channel: BroadcastChannel | undefined;
let shown: Shown | undefined;

/**
 * The screen of a point of sale that faces the customer. `display.html` runs there, in a window that was opened on it; on a terminal the
 * shell opens it on the HDMI display.
 */
export const secondDisplay = {
  show(page: string, data?: unknown) {
    shown = { page, data };
    if (!channel) {
      channel = new BroadcastChannel(name);
      channel.onmessage = ({ data }) => data === 'opened' && channel?.postMessage(shown);
    }
    channel.postMessage(shown);
  },

  /** For the display itself, which may open before the app or after it. */
  listen(draw: (page: string, data: unknown) => void) {
    const channel = new BroadcastChannel(name);
    channel.onmessage = ({ data: { page, data } }) => page && draw(page, data);
    channel.postMessage('opened');
  },
};
