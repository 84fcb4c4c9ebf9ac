import { isReported, type ReportedEvent } from './filter.ts';
import { dprint, forwardBreadcrumbs } from './log.ts';

type Client = typeof import('@sentry/browser');
type User = NonNullable<Parameters<Client['setUser']>[0]>;

/** The report server's address, a setting of the build. Without it nothing is reported. */
const dsn = import.meta.env?.VITE_ERROR_REPORT_DSN;
const sampleRate = sampleRateFrom(import.meta.env?.VITE_TRACES_SAMPLE_RATE ?? '0.1');

let client: Client | undefined;
let user: User | null = null;
const waiting: unknown[] = [];

export const reportClient = () => client;

/** For failures that nobody else hears of. Those of the first seconds wait until the client is there. */
export function reportError(error: unknown) {
  dprint(error);
  if (client) client.captureException(error);
  else if (waiting.length < 20) waiting.push(error);
}

export function reportUser(next: User | null) {
  user = next;
  client?.setUser(next);
}

/** Catches what nobody caught; call it first of all. */
export function catchErrors() {
  const caught = (event: ErrorEvent | PromiseRejectionEvent) => {
    const error = 'reason' in event ? event.reason : event.error;
    // Browsers also tell in this way that something is drawn one picture later.
    if (!error) return;
    if (!client) reportError(error);
    if (error.name === 'StaleAnswer') event.preventDefault();
  };
  addEventListener('error', caught);
  addEventListener('unhandledrejection', caught);
}

/** Loads the client, which is heavy, once the page can be used. */
export async function startReports() {
  if (!dsn) return;
  try {
    const loaded = await import('@sentry/browser');
    loaded.init({
      dsn,
      environment: 'production',
      release: __APP_VERSION__,
      sendDefaultPii: true,
      tracesSampleRate: sampleRate,
      // Each question to the server leaves three of them. Behind 40 scans the page on which they were made must still be named.
      maxBreadcrumbs: 300,
      integrations: (defaults) => defaults.filter(({ name }) => !['BrowserSession', 'Breadcrumbs'].includes(name)),
      beforeSend: (event, hint) => (isReported(event as ReportedEvent, hint.originalException) ? event : null),
    });
    loaded.setUser(user);
    forwardBreadcrumbs((breadcrumb) => loaded.addBreadcrumb({ ...breadcrumb, type: breadcrumb.category, level: 'info' }));
    client = loaded;
    for (const error of waiting.splice(0)) loaded.captureException(error);
  } catch (error) {
    dprint('failed initializing error reports', error);
  }
}

/** A share between 0 and 1; anything else counts as 0.1. */
export function sampleRateFrom(text: string): number {
  const rate = text.trim() === '' ? Number.NaN : Number(text);
  return rate >= 0 && rate <= 1 ? rate : 0.1;
}
