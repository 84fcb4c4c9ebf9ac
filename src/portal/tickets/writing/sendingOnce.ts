import { NoAnswer, UserHandlableException } from '../../../server/failure.ts';
import { byKey, type TextKey } from '../../../text/texts.ts';
import { uploadRefusals } from './upload.ts';

export interface Written {
  /** The title of a new ticket. */
  subject?: string;
  text: string;
  uploadIds: string[];
}

export interface Way<Result> {
  /** Fails unless the server has done it. */
  send: (written: Written) => Promise<Result>;
  /** Looks on the server whether it arrived since the user pressed the button. */
  find: (written: Written) => Promise<Result | undefined>;
}

const isSameMessage = (one: Written, other: Written) => one.subject === other.subject && one.text === other.text;

/**
 * Sends messages so that none arrives twice. The answer to one may get lost though it arrived: so what is there is read first, at once and before
 * it is sent again.
 */
export function sendingOnce<Result>() {
  /** Sent, and nobody knows whether it arrived. */
  let doubtful: { written: Written; find: Way<Result>['find'] } | undefined;

  async function sendRest(written: Written, { send }: Way<Result>): Promise<Result> {
    const earlier = doubtful?.written;
    const found = earlier && (await doubtful?.find(earlier));
    doubtful = undefined;
    if (!earlier || !found) return send(written);
    // Files that the user has added since then are sent by themselves.
    const uploadIds = written.uploadIds.filter((id) => !earlier.uploadIds.includes(id));
    if (!isSameMessage(earlier, written)) return send({ ...written, uploadIds });
    return uploadIds.length ? send({ ...written, text: '', uploadIds }) : found;
  }

  return {
    isInDoubt: () => doubtful !== undefined,

    async send(written: Written, way: Way<Result>): Promise<Result> {
      try {
        return await sendRest(written, way);
      } catch (failure) {
        if (!(failure instanceof NoAnswer)) throw failure;
        doubtful ??= { written, find: way.find };
        const found = await doubtful.find(doubtful.written).catch(() => undefined);
        if (!found || !isSameMessage(doubtful.written, written)) throw failure;
        doubtful = undefined;
        return found;
      }
    },
  };
}

/** Words as they were written, however the server has broken their lines. */
export const plain = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim();

const refusals: Record<string, TextKey> = {
  PORTAL_NO_SENDER: 'portal_write_no_sender',
  PORTAL_TICKET_NOT_FOUND: 'portal_ticket_not_found',
  PORTAL_UPLOAD_INVALID: 'portal_upload_invalid',
  ...uploadRefusals,
};

/** The text for a user whose message wasn't sent. */
export function writeFailureText(failure: unknown): string {
  if (!(failure instanceof UserHandlableException)) return byKey('portal_send_failed');
  const known = failure.reasonCodes.map((code) => refusals[code]).find((key) => key !== undefined);
  return known ? byKey(known) : failure.message.trim();
}

/** Support knows nobody for whom this account writes. */
export const isWithoutSender = (failure: unknown) =>
  failure instanceof UserHandlableException && failure.reasonCodes.includes('PORTAL_NO_SENDER');
