import type { Customer } from '../../customers/customer.ts';
import { currentUser } from '../../session/session.ts';
import { companyCurrency, type DocumentType } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { canOpen, open, stayingHere } from '../../ui/navigation.tsx';
import { setIssuer, startDetachedDocument } from './detachedDocuments.ts';

interface Beginning {
  type: DocumentType;
  from?: DocumentType;
  customer?: Customer;
}

/** Opens a new document that stays on this device. */
export async function openDetached({ type, from, customer }: Beginning): Promise<void> {
  const isHere = stayingHere();
  if (!(await canOpen('detachedDocument')) || !isHere()) return;
  await showInfo(byKey('detached_document_stays_here'));
  if (!isHere()) return;
  const { db } = localData();
  const currency = companyCurrency(currentUser()?.companySettings);
  const acId = await startDetachedDocument(db, { type, from, currency });
  const code = customer?.acSubject?.trim();
  if (code && !(await setIssuer(db, acId, code))) await showError(byKey('customer_x_not_on_this_device', code));
  await open('detachedDocument', { acId, type });
}
