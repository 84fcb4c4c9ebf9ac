import type { BerthLine } from '../documents/drafts/berthDraft.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { open } from '../ui/navigation.tsx';
import { type OpenInvoice, withBerthLine, withoutBerthLine } from './openInvoice.ts';

/** The clerk chooses from the price list of the location and enters how much of it, again and again if they like. */
export async function addServices(invoice: OpenInvoice): Promise<void> {
  for (let wantsMore = true; wantsMore; ) {
    const location = invoice.now().location?.acSubject;
    if (!location) return showError(byKey('choose_location_in_document_header'));
    const service = await open('berthPrices', { location });
    wantsMore = !!service && (await editLine(invoice, { number: 0, service })) === 'more';
  }
}

/** Answers what the clerk wants next. "More" on a line that was there before goes on with new lines. */
export async function editLine(invoice: OpenInvoice, line: BerthLine): Promise<'save' | 'more' | 'delete' | undefined> {
  const { customer, boatLength, location } = invoice.now();
  const isNew = !line.number;
  const entered = isNew ? { ...line, entered: { ...nothing, boatLength: boatLength ?? 0 } } : line;
  const end = await open('berthLine', { type: invoice.type, line: entered, invoice: { customer, boatLength, location } });
  if (!end) return;
  const { items = [] } = invoice.now();
  invoice.change({ items: end.next === 'delete' ? withoutBerthLine(items, end.line) : withBerthLine(items, end.line) });
  if (end.next === 'more' && !isNew) await addServices(invoice);
  return end.next;
}

const nothing = { quantity: 0, anRebate: 0, rebate1: 0, rebate2: 0, rebate3: 0, acIdent: '', acNote: '', anPrice: 0, numberOfDays: 0 };
