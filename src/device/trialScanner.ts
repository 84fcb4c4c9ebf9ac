interface Label {
  name: string;
  codes: string[];
  symbology: string;
}

const isOpen = 'trialScanner';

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
  });
  new ResizeObserver(() => {
    const height = strip.hasAttribute('open') ? `${strip.offsetHeight}px` : '';
    document.documentElement.style.setProperty('--inset-bottom', height);
  }).observe(strip);
  document.body.append(strip);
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
    const buttons = labels.map(({ name, codes, symbology }) => {
      const button = document.createElement('button');
      button.tabIndex = -1;
      button.textContent = name;
      button.title = codes.join('\n');
      Object.assign(button.dataset, { codes: button.title, symbology });
      return button;
    });
    inside.querySelector('div')?.replaceChildren(...buttons);
  }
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
  :host(:not([open])) #fold { width: 5px; height: 64px; padding: 0; font-size: 0 }
  @media (min-width: 1024px) { div { flex-wrap: wrap } }
`;
