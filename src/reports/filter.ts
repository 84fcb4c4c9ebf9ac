import { isUserHandlable, NoAnswer, StaleAnswer } from '../server/failure.ts';
import { isDetailedLogging } from './log.ts';

/** Failures of networks and devices, which no change of ours would mend: sent only with detailed logging. */
const noise = [
  'part_of_app_not_loaded',
  'Connection refused',
  'Connection timed out',
  'Failed host lookup',
  'Software caused connection',
  'was deadlocked on lock resources with another process and has been chosen as the deadlock victim',
  'TimeoutException',
  'The current transaction cannot be committed and cannot support operations that write to the log file',
  'Network is unreachable',
  'Timeout expired',
  'No route to host',
  'Invalid password',
  'Write failed',
  'Pokušajte se ponovno prijaviti',
  'Connection failed',
  'WebSocket closed with status',
  'Connection reset by peer',
  'Failed to connect to',
  'User not found',
  'Bad file descriptor',
  'Test exception',
  'AUTH_NOT_AUTHENTICATED',
  'Connection closed before full header was',
  'Software caused connection abort',
  'Read failed',
  'Došlo je do greške kod povezivanja',
  'The maximum number of retries',
  'LocationServiceDisabledException',
  'The location service on the device is disabled',
];

const userHandlableText = /UserHandle?able: true|["']?code["']?\s*:\s*["']?GlobalValidationException["']?/;

export interface ReportedEvent {
  exception?: { values?: { type?: string; value?: string }[] };
}

/** Does this error belong into the reports? What the user can act on never does. */
export function isReported(event: ReportedEvent, original?: unknown): boolean {
  const causes = causesOf(original);
  const texts = [...causes.map(String), ...(event.exception?.values ?? []).flatMap(({ value, type }) => [value, type])].filter(Boolean);
  if (
    causes.some((cause) => isUserHandlable(cause) || cause instanceof StaleAnswer) ||
    texts.some((text) => userHandlableText.test(String(text)))
  )
    return false;
  const text = texts.join('\n');
  const isNoise = causes.some((cause) => cause instanceof NoAnswer) || noise.some((known) => text.includes(known));
  return isDetailedLogging() || !isNoise;
}

/** The error with what caused it, and what caused that. */
function causesOf(error: unknown): unknown[] {
  const causes = new Set<unknown>();
  for (let cause = error; cause && !causes.has(cause); cause = cause instanceof Error ? cause.cause : undefined) causes.add(cause);
  return [...causes];
}
