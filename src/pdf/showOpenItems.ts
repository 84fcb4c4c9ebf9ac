import { handledQuery } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import type { DocumentType } from '../session/user.ts';
import { startOfDay, writeDateTime } from '../text/dates.ts';
import { open, stayingHere } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { openItemsPdf } from './documents/openItems.ts';
import { IOSPerSubjectQuery } from './openItems.generated.ts';
import { writePdf } from './writing/writePdf.ts';

interface Owing {
  acSubject: string;
  acName2: string | null;
  /** On whose letterhead it is said. */
  type?: DocumentType;
}

/** Shows what a customer owes: all of it, or only what was due before a day. */
export async function showOpenItems({ type, ...customer }: Owing, dueBefore?: Date) {
  const user = currentUser();
  if (!user) return;
  const isHere = stayingHere();
  const now = new Date();
  const adDateDue = writeDateTime(dueBefore ?? startOfDay(now, 1000));
  const lines = await handledQuery(IOSPerSubjectQuery, { acSubject: customer.acSubject, adDateDue });
  const file = await withOverlay(() => writePdf(openItemsPdf(lines, { user, type, customer, printedAt: now }), customer.acSubject));
  if (isHere()) await open('pdf', { customTitle: customer.acSubject, file });
}
