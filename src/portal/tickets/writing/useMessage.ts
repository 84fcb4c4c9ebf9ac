import { useEffect, useState } from 'react';
import { dprint } from '../../../reports/log.ts';
import { byKey } from '../../../text/texts.ts';
import { newAttachments } from './attachments.ts';
import { sendingOnce, type Way, type Written, writeFailureText } from './sendingOnce.ts';

/** A message that is being written: its files, whether it is on its way, and what is wrong with it. It may have begun with some files. */
export function useMessage<Result>(way: Way<Result>, begun?: readonly File[]) {
  const [attachments] = useState(newAttachments);
  const [sending] = useState(() => sendingOnce<Result>());
  const [isSending, setIsSending] = useState(false);
  const [problem, setProblem] = useState('');
  const { files } = attachments.use();
  useEffect(() => {
    for (const file of begun ?? []) void attachments.add(file);
    return attachments.discardAll;
  }, [attachments, begun]);

  const attach = async () => {
    const trouble = await attachments.pick();
    setProblem(trouble ? byKey(trouble) : '');
  };

  /** Answers what the server made of it; when it was not sent the user reads why, and everything stays as it was. */
  const send = async (written: Written, failed?: (failure: unknown) => void): Promise<Result | undefined> => {
    setIsSending(true);
    setProblem('');
    attachments.setOnTheirWay(written.uploadIds);
    try {
      const result = await sending.send(written, way);
      attachments.forget(written.uploadIds);
      return result;
    } catch (failure) {
      dprint('Portal message not sent', failure);
      setProblem(writeFailureText(failure));
      failed?.(failure);
    } finally {
      if (!sending.isInDoubt()) attachments.setOnTheirWay([]);
      setIsSending(false);
    }
  };

  return { attachments, files, attach, send, isSending, problem, setProblem };
}
