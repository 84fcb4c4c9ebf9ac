import { byKey, messageText } from '../text/texts.ts';

/** One entry of an answer's `errors`. */
export interface ServerError {
  message: string;
  extensions?: Record<string, unknown>;
}

/** The server answered, and said no. `data` holds what it could answer all the same. */
export class FailedAnswer extends Error {
  readonly errors: ServerError[];
  readonly data: unknown;

  constructor(errors: ServerError[], data?: unknown) {
    super(errors.map(({ message }) => message).join(', '));
    this.name = 'FailedAnswer';
    this.errors = errors;
    this.data = data;
  }
}

/** No answer: no connection, a time-out, or something that isn't our server. Then the cause is the status that it has answered with. */
export class NoAnswer extends Error {
  constructor(message: string, cause?: unknown) {
    super(message, { cause });
    this.name = 'NoAnswer';
  }
}

/** The device had no connection when it wanted to send: the server knows nothing of it. */
export class NotSent extends NoAnswer {}

/** The answer belongs to a session that has ended meanwhile. Nobody is told: the user who asked is gone. */
export class StaleAnswer extends Error {
  constructor() {
    super('The session has changed');
    this.name = 'StaleAnswer';
  }
}

/** Whether nothing at all has answered. An error page, be it of the server or of a gateway before it, is no silence. */
export const isSilence = (failure: unknown): boolean =>
  failure instanceof StaleAnswer || (failure instanceof NoAnswer && typeof failure.cause !== 'number');

/** Whether the request was turned away before the server has looked at it, as a gateway does that finds it too large. */
export const isTurnedAway = (failure: unknown): boolean =>
  failure instanceof NoAnswer && typeof failure.cause === 'number' && failure.cause >= 400 && failure.cause < 500;

/** Whether a change that failed may be done all the same: it was sent, and nobody has said what came of it. */
export const mayBeDone = (failure: unknown): boolean =>
  failure instanceof NoAnswer && !(failure instanceof NotSent || isTurnedAway(failure));

/** The failures of which the user has read. */
const told = new WeakSet<Error>();

/** The user has read of this failure: `tellFailure` doesn't tell it again. */
export function markAsTold(failure: unknown) {
  if (failure instanceof Error) told.add(failure);
}

export const wasTold = (failure: unknown): boolean => failure instanceof Error && (told.has(failure) || wasTold(failure.cause));

/** Something that the user can act on, with the server's reason codes for callers that know them. */
export class UserHandlableException extends Error {
  readonly reasonCodes: string[];

  constructor(message: string, reasonCodes: string[], cause?: unknown) {
    super(message || 'UserHandlableException', { cause });
    this.name = 'UserHandlableException';
    this.reasonCodes = reasonCodes;
  }
}

export const reasonCodes = (failure: unknown): string[] =>
  failure instanceof FailedAnswer ? failure.errors.map(({ extensions }) => String(extensions?.ReasonCode ?? '')).filter(Boolean) : [];

const isUserHandlableError = ({ extensions }: ServerError) =>
  extensions?.UserHandlable === true || String(extensions?.code) === 'GlobalValidationException';

export const isUserHandlable = (failure: unknown): boolean =>
  failure instanceof UserHandlableException || (failure instanceof FailedAnswer && failure.errors.some(isUserHandlableError));

export const isRequestBodyTooLargeMessage = (message: string) => /request body too large|max request body size/i.test(message);

/** The reasons of a failure, as the server or the network said them; never empty. Pass each through `messageText` to show it. */
export function failureMessages(failure: unknown): string[] {
  if (failure instanceof FailedAnswer) {
    const messages = [...new Set(failure.errors.map(({ message }) => message).filter(Boolean))];
    return messages.length ? messages : [byKey('unknown_error_occurred')];
  }
  if (failure instanceof NoAnswer)
    return [navigator.onLine === false ? byKey('check_your_internet_connection') : failure.message || byKey('vamo_server_not_reachable')];
  return [(failure instanceof Error && failure.message) || byKey('unknown_error_occurred')];
}

/** The reasons of a failure as one text to show. */
export const failureText = (failure: unknown) =>
  failureMessages(failure)
    .map((message) => messageText(message))
    .join(', ');

const besides = '\n\n';

/** Why something failed, to be kept with it. What the server says of its own troubles is for the support, and stands below a blank line. */
export const lastingReason = (failure: unknown): string =>
  failure instanceof FailedAnswer && !isUserHandlable(failure)
    ? `${byKey('server_had_an_error')}${besides}${failureText(failure)}`
    : failureText(failure);

/** A kept reason: what the user reads, and what the support wants to know. */
export function readReason(kept: string | undefined): { reason: string; details: string } {
  const [reason = '', ...details] = kept?.trim().split(besides) ?? [];
  return { reason, details: details.join(besides) };
}
