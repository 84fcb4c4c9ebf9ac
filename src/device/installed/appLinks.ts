import { useEffect, useEffectEvent } from 'react';
import { reportError } from '../../reports/reports.ts';

/** True when it took the link; false leaves it to others. */
type TakeLink = (link: string) => boolean | Promise<boolean>;

/** How links from outside reach the app on one kind of device. */
interface LinkSource {
  /** The link that opened the app, if one did; asked once, at start. */
  launchLink(): string | undefined;
  /** Hands over those that come while the app runs. */
  listen(arrived: (link: string) => unknown): void;
  /** The address by which a page outside leads back into the app. */
  addressOf(place: string): string;
}

/** In milliseconds. Some systems deliver a link twice, right after each other. Who opens it again, as after signing out, needs longer. */
const repeatsWithin = 2000;

/** Links from outside, each for the first who wants it, the newest asked first. The one that opened the app waits for somebody. */
export function createAppLinks(source: LinkSource) {
  const takers: TakeLink[] = [];
  let last: string | undefined;
  let launchLink: Promise<string | undefined> = Promise.resolve(undefined);

  function ignoreRepeats(link: string | undefined) {
    last = link;
    setTimeout(() => {
      if (last === link) last = undefined;
    }, repeatsWithin);
  }

  async function offer(link: string): Promise<boolean> {
    if (link === last) return false;
    ignoreRepeats(link);
    for (const take of [...takers].reverse()) if (await take(link)) return true;
    return false;
  }

  return {
    addressOf: source.addressOf,

    start() {
      const link = source.launchLink();
      launchLink = Promise.resolve(link);
      ignoreRepeats(link);
      source.listen(offer);
    },

    /** Call the answer to hear of no more links. */
    subscribe(take: TakeLink): () => void {
      takers.push(take);
      launchLink = launchLink
        .then(async (link) => (link && takers.includes(take) && (await take(link)) ? undefined : link))
        // A taker that failed with the link has used it up: no other one gets it.
        .catch((error) => void reportError(error));
      return () => void takers.splice(takers.indexOf(take), 1);
    },
  };
}

/**
 * A browser knows just one link: the address with which it opened the app. To try out others, a script or another window sends them:
 * `new BroadcastChannel('links').postMessage('vamophone://open/external-auth?ticket=42')`
 */
const browserLinks: LinkSource = {
  launchLink() {
    const { pathname, href } = location;
    if (pathname === '/') return;
    // It may hold a ticket, which must stay neither in the history nor in an error report.
    history.replaceState(history.state, '', '/');
    return href;
  },
  listen(arrived) {
    new BroadcastChannel('links').onmessage = ({ data }) => void arrived(String(data));
  },
  addressOf: (place) => `${location.origin}/open/${place}`,
};

export const appLinks = createAppLinks(browserLinks);

/** The component hears of links as long as it is there. */
export function useAppLinks(take: TakeLink) {
  const latest = useEffectEvent(take);
  useEffect(() => appLinks.subscribe((link) => latest(link)), []);
}
