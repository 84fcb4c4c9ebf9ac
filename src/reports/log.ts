import { scrub } from './scrub.ts';

/** A step that an error report tells of, so that its reader knows what led there. */
interface Breadcrumb {
  message: string;
  category: string;
  data?: Record<string, unknown>;
  /** Seconds since 1970. */
  timestamp: number;
}

const kept = 100;
const breadcrumbs: Breadcrumb[] = [];
let forward: ((breadcrumb: Breadcrumb) => void) | undefined;
let detailed = false;

export function recordBreadcrumb(message: string, category: string, data?: Record<string, unknown>) {
  const breadcrumb = { message, category, data: scrub(data) as Breadcrumb['data'], timestamp: Date.now() / 1000 };
  if (forward) return forward(breadcrumb);
  breadcrumbs.push(breadcrumb);
  if (breadcrumbs.length > kept) breadcrumbs.shift();
}

/** The error-report client, once loaded, takes what has been recorded and all that follows. */
export function forwardBreadcrumbs(to: (breadcrumb: Breadcrumb) => void) {
  forward = to;
  for (const breadcrumb of breadcrumbs.splice(0)) to(breadcrumb);
}

/** The user's setting "detailed logging": without it nothing is logged. */
export function setDetailedLogging(on: boolean) {
  detailed = on;
}

export const isDetailedLogging = () => detailed;

/** The debug log. It goes with error reports and is never written to a console. */
export function dprint(...parts: unknown[]) {
  if (detailed) recordBreadcrumb(parts.map(textOf).join(' ') || ' no message ', 'dprint');
}

function textOf(part: unknown): string {
  if (part instanceof Error) return part.stack ?? part.message;
  return typeof part === 'object' && part !== null ? JSON.stringify(scrub(part)) : String(part);
}
