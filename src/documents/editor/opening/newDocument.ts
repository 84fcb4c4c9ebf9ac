import type { Customer } from '../../../customers/customer.ts';
import { customerByCode } from '../../../customers/customerByCode.ts';
import { scanReceipt } from '../../../fiscal/scanReceipt.ts';
import { inTime } from '../../../server/inTime.ts';
import type { DocumentType, DocumentTypePair } from '../../../session/user.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import { open, preload } from '../../../ui/navigation.tsx';
import { showNotAvailable } from '../../../ui/notAvailable.ts';
import { withOverlay } from '../../../ui/overlay.ts';
import { customerWithCode } from '../../copying/conversion.ts';
import { openDetached } from '../../detached/openDetached.ts';
import { type Functionality, functionalityName } from '../../functionalities.ts';
import { readyFor } from './beforeOpening.ts';
import { openEditor } from './openEditor.ts';

const entered: Functionality[] = [
  'ORDERS',
  'DELIVERY_NOTES',
  'INVOICE_DELIVERY_NOTES',
  'WAREHOUSE_RECEIPT',
  'INVOICES',
  'PRICE_CHANGE_RECORDS',
  'TRANSFER',
  'WOEX',
  'DETACHED_OFFLINE_DOCUMENTS',
];

const unknown: Functionality[] = [
  'APPROVALS',
  'DELIVERY_NOTES_CONTROL',
  'DELIVERY_NOTES_FROM_ORDER',
  'TMN_DOCUMENTS_WEB',
  'TMN_DOCUMENTS_CLASSIFICATION_QUEUE',
];

/** In milliseconds: a server that is silent for longer counts as out of reach. */
const patience = 10_000;

interface Start {
  type: DocumentType;
  pair?: DocumentTypePair;
  /** The type of which the menu makes it. */
  from?: DocumentType;
}

/** A new document of this type, from the menu: what must be settled first, for whom it is, and the page where it is entered. */
export async function startDocument({ type, pair, from }: Start): Promise<void> {
  const { functionality } = type;
  if (functionality === 'INVENTORY') return openEditor({ type, pair });
  if (functionality === 'FIS_BARCODE_SCANNING') return scanReceipt();
  if (unknown.includes(functionality))
    return showError(byKey('unknown_functionality_try_upgrading_the_application', functionalityName(functionality)));
  if (!entered.includes(functionality)) return showNotAvailable();

  // All at once: the next customer stands at the counter.
  preload('documentEditor');
  const preset = presetCustomer(type);
  const readiness = await readyFor(type);
  if (!readiness) return;
  const customer = (await withOverlay(() => preset)) ?? (type.disallowPickingCustomer ? undefined : await open('customerPicker', { type }));
  if (!customer && !type.disallowPickingCustomer) return;
  if (functionality === 'DETACHED_OFFLINE_DOCUMENTS') await openDetached({ type, from, customer });
  else await openEditor({ type, pair, customer, ...readiness });
}

/** The customer for whom all documents of the type are. Without his terms the articles would have other prices; his code alone is a last resort. */
async function presetCustomer(type: DocumentType): Promise<Customer | undefined> {
  const code = type.defaultToThisCustomer?.trim();
  if (!truthy(code)) return;
  const found = customerByCode(code, type).catch(() => undefined);
  return (await inTime(found, patience)) ?? customerWithCode(code);
}
