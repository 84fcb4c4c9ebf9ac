import { apiAddress } from '../../server/api.ts';
import { useServer } from '../../server/environment.ts';
import { requestHeaders } from '../../server/transport.ts';
import { scannerCommands } from './terminalScanner.ts';

interface Label {
  name: string;
  codes: string[];
  symbology: string;
}

const isOpen = 'trialScanner';

/** Things that other people do, with the sample company's address for each. The device gets a message of each. */
const outside = {
  'Support answers': 'answer',
  'A document waits': 'document',
  'Task: read a message': 'tasks/SHOW_MESSAGE_TO_USER',
  'Task: run SQL': 'tasks/EXECUTE_SQ_LITE_SQL',
  'Task: send the database': 'tasks/UPLOAD_SQ_LITE_DATABASE',
  'Task: reload settings': 'tasks/UPDATE_USER_SETTINGS',
};

/**
 * A strip with labels to tap, in development. The app hears of each as from a terminal's own scanner, whatever it does at the time, and keeps
 * the focus. It keeps clear of the strip as of the phone's own buttons. Folded up, a tab remains at the left edge, beside all cards and texts.
 */
export function showTrialScanner() {
  const strip = document.createElement('div');
  const inside = strip.attachShadow({ mode: 'open' });
  // Plain elements: it is no part of the app.
  inside.innerHTML = `<style>${css}</style><button id="fold" tabindex="-1" title="Labels to scan">|||</button><div></div>`;
  strip.addEventListener('mousedown', (event) => event.preventDefault());
  // Not a click, which the app refuses while it is busy: a scanner doesn't mind.
  strip.addEventListener('pointerup', (event) => {
    const button = event.composedPath()[0] as HTMLElement;
    if (button.id === 'fold') fold(strip.hasAttribute('open'));
    else if (button.dataset.codes) scan(button.dataset);
    else if (button.dataset.outside) void act(button.dataset.outside);
  });
  new ResizeObserver(() => {
    const height = strip.hasAttribute('open') ? `${strip.offsetHeight}px` : '';
    document.documentElement.style.setProperty('--inset-bottom', height);
  }).observe(strip);
  document.body.append(strip);
  new BroadcastChannel('scanner-commands').onmessage = ({ data }) => {
    strip.toggleAttribute('beam', data.argument === scannerCommands.setBeam(true).argument);
  };
  let offered = '';
  setInterval(() => {
    if (strip.hasAttribute('open') && articlesOnScreen() !== offered) void showLabels();
  }, 500);
  if (localStorage.getItem(isOpen)) fold(false);

  function fold(folded: boolean) {
    strip.toggleAttribute('open', !folded);
    if (folded) return localStorage.removeItem(isOpen);
    localStorage.setItem(isOpen, 'yes');
    void showLabels();
  }

  /** First those of the articles that the user sees, then others, which are wrong there. */
  async function showLabels() {
    offered = articlesOnScreen();
    const answer = await fetch(`/api/labels?${offered}`);
    const labels: Label[] = answer.ok ? await answer.json() : [];
    const toScan = labels.map(({ name, codes, symbology }) => buttonFor(name, { codes: codes.join('\n'), symbology }));
    const toDo = Object.entries(outside).map(([name, address]) => buttonFor(name, { outside: address }));
    inside.querySelector('div')?.replaceChildren(...toScan, ...toDo);
  }
}

function buttonFor(name: string, data: DOMStringMap) {
  const button = document.createElement('button');
  button.tabIndex = -1;
  button.textContent = name;
  button.title = data.codes ?? '';
  Object.assign(button.dataset, data);
  return button;
}

/** Somebody outside does something, and the push service tells the device. */
async function act(address: string) {
  const answer = await fetch(apiAddress(useServer.getState().basePath, `outside/${address}`), {
    method: 'POST',
    headers: requestHeaders(),
  });
  if (answer.ok) new BroadcastChannel('push').postMessage({ arrived: await answer.json() });
}

const most = 20;

/** The sample company's codes are easy to tell from other words. */
function articlesOnScreen(): string {
  // biome-ignore lint/performance/useDomNodeTextContent: pages that are covered don't count.
  const codes = new Set(document.body.innerText.match(/\b[A-Z]{3}-\d{4}\b/g));
  return new URLSearchParams([...codes].slice(0, most).map((code) => ['article', code])).toString();
}

const scanner = new BroadcastChannel('scanner');

/** Several codes come as fast as a worker scans them. */
const scan = ({ codes = '', symbology }: DOMStringMap) =>
  codes.split('\n').forEach((scanData, index) => {
    const message = JSON.stringify({ scanData, symbology: `LABEL-TYPE-${symbology}` });
    setTimeout(() => scanner.postMessage({ maker: 'zebra', message }), index * 500);
  });

const css = `
  :host {
    position: fixed;
    z-index: 2147483647;
    inset: calc(50% - 32px) auto auto 0;
    display: flex;
    color: #fff;
    background: #333;
    user-select: none;
  }
  :host([open]) { inset: auto 0 0 }
  :host(:not([open])) div { display: none }
  div { display: flex; flex: 1; gap: 4px; padding: 4px; overflow-x: auto }
  button { flex: none; min-height: 40px; padding: 0 12px; border: 0; border-radius: 8px; color: inherit; background: #555; font: 14px sans-serif; white-space: nowrap }
  button:active { background: #812990 }
  #fold { padding: 0 12px; border-radius: 0; background: #812990 }
  :host([beam]) #fold { background: #c62b31 }
  :host(:not([open])) #fold { width: 5px; height: 64px; padding: 0; font-size: 0 }
  @media (min-width: 1024px) { div { flex-wrap: wrap } }
`;
