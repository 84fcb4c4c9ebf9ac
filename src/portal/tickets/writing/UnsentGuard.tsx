import { byKey } from '../../../text/texts.ts';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { useBackGuard } from '../../../ui/navigation.tsx';
import { type Unsaved, useUnsaved } from '../../../ui/unsaved.ts';

interface UnsentGuardProps {
  isSending: boolean;
  /** The message as it is now, to go on with. */
  unsent: () => Unsaved;
}

/** For as long as something stands in a message that isn't sent: asks before its page closes. While the message is on its way, nobody leaves. */
export function UnsentGuard({ isSending, unsent }: UnsentGuardProps) {
  useUnsaved(unsent);
  useBackGuard(async () => !isSending && (await confirm(byKey('portal_leave_unsent'), { destructive: true })) === true);
  return null;
}
