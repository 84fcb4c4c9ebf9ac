import type { Customer } from '../../../customers/customer.ts';
import { customerByCode } from '../../../customers/customerByCode.ts';
import { pickForNewDocuments } from '../../../files/document/newDocuments.ts';
import { scanReceipt } from '../../../fiscal/scanReceipt.ts';
import { holdScansFor } from '../../../scanning/scans.ts';
import { inTime } from '../../../server/inTime.ts';
import type { DocumentType, DocumentTypePair } from '../../../session/user.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import { open, preload, stayingHere } from '../../../ui/navigation.tsx';
import { withOverlay } from '../../../ui/overlay.ts';
import { customerWithCode } from '../../copying/conversion.ts';
import { openDetached } from '../../detached/openDetached.ts';
import { hasCustomer } from '../../documentTypes.ts';
import type { DraftBase } from '../../drafts/draft.ts';
import { functionalityName, kindOf } from '../../functionalities.ts';
import { type Readiness, readyFor } from './beforeOpening.ts';
import { openEditor } from './openEditor.ts';

/** In milliseconds: a server that is silent for longer counts as out of reach. */
const patience = 10_000;

interface Start {
  type: DocumentType;
  pair?: DocumentTypePair;
  /** The type of which the menu makes it. */
  from?: DocumentType;
  /** One that was kept, of a kind with a page of its own. */
  draft?: DraftBase & { uid?: string };
}

/** A new document of this type, from the menu. */
export async function startDocument(start: Start): Promise<void> {
  const { type, pair, from } = start;
  const { begin } = kindOf(type.functionality);
  switch (begin) {
    case 'editor':
      return holdScansFor(() => startFor(type, (customer, readiness) => openEditor({ type, pair, customer, ...readiness })));
    case 'detachedDocument':
      return startFor(type, (customer) => openDetached({ type, from, customer }));
    case 'stocktaking':
      // It is no bill, whatever its type says.
      return holdScansFor(() => startFor({ ...type, mustFiscalize: false }, (customer) => openEditor({ type, pair, customer })));
    case 'receiptScan':
      return scanReceipt();
    case 'files':
      return pickForNewDocuments(type);
    case 'nowhere':
      return;
    case undefined:
      return showError(byKey('unknown_functionality_try_upgrading_the_application', functionalityName(type.functionality)));
    default:
      await open(begin, start);
  }
}

/** Checks that the document can be begun, has its customer chosen, and then lets the user `enter` it. */
async function startFor(type: DocumentType, enter: (customer: Customer | undefined, readiness: Readiness) => Promise<unknown>) {
  const isHere = stayingHere();
  // All at once: the next customer stands at the counter.
  preload('documentEditor');
  const preset = presetCustomer(type);
  const readiness = await readyFor(type);
  const known = readiness && (await withOverlay(() => preset));
  if (!readiness || !isHere()) return;
  const customer = known ?? (hasCustomer(type) ? await open('customerPicker', { type }) : undefined);
  if (customer || !hasCustomer(type)) await enter(customer, readiness);
}

/** The customer of all documents of the type. Without their terms the articles would have other prices; the code alone is a last resort. */
async function presetCustomer(type: DocumentType): Promise<Customer | undefined> {
  const code = type.defaultToThisCustomer?.trim();
  if (!truthy(code)) return;
  const found = customerByCode(code, type).catch(() => undefined);
  return (await inTime(found, patience)) ?? customerWithCode(code);
}
