/*
 * Lets the clerk put a boat on an open invoice. It starts from the customer's own boats and goes
 * on to the picker of all boats when the customer has no usable record or the clerk asks for it. A
 * boat from that picker can replace the customer with its owner.
 */
import { isOneOff } from '../customers/customer.ts';
import { reportError } from '../reports/reports.ts';
import { handledQuery } from '../server/handled.ts';
import type { VOPSetBoatNamesQuery } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { OptionRow, showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { open, stayingHere } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { VOPSetBoatNamesQuery as BoatsQuery } from './codebooks.generated.ts';
import { endCustomer } from './issuedInvoice.ts';
import type { OpenInvoice } from './openInvoice.ts';
import { customerInErp } from './startInvoice.ts';

export type Boat = NonNullable<NonNullable<VOPSetBoatNamesQuery['vOpSetBoatNames']>[number]>;

const setBoat = (invoice: OpenInvoice, { acBoatName, anLenght }: Boat) =>
  invoice.change({ vesselName: acBoatName?.trim() ?? '', boatLength: anLenght ?? undefined });

/** The only boat of a customer is the one; of several, the clerk chooses. */
export async function chooseBoat(invoice: OpenInvoice): Promise<void> {
  // Kept for comparison after the query: a different customer object by then means that the answer
  // is out of date.
  const { customer } = invoice.now();
  const code = customer?.acSubject;
  if (!code || code === endCustomer || isOneOff(customer)) return chooseFromAllBoats(invoice);
  // Taken before the request, so that leaving the screen while it runs can be noticed.
  const isHere = stayingHere();
  const { vOpSetBoatNames } = await handledQuery(BoatsQuery, { subject: code });
  const boats = withoutNulls(vOpSetBoatNames);
  // A customer without boats leaves the invoice as it is.
  const [first, second] = boats;
  // Somebody else may have been chosen meanwhile.
  if (!first || !isHere() || invoice.now().customer !== customer) return;
  if (!second) return setBoat(invoice, first);
  // Picking the extra row closes the picker without a boat, just as dismissing it does. This flag
  // tells the two apart.
  let wantsOther = false;
  const chosen = await showOptionPicker(byKey('select_boat'), boats, ({ acBoatName }) => acBoatName, {
    mapToSubtitle: ({ anLenght }) => (anLenght ? formatNumber(anLenght, { suffix: 'm' }) : ' - '),
    showCustomOption: (close) => (
      <OptionRow
        title={byKey('select_boat_from_all')}
        onPick={() => {
          wantsOther = true;
          close();
        }}
      />
    ),
  });
  if (chosen) setBoat(invoice, chosen);
  else if (wantsOther) await chooseFromAllBoats(invoice);
}

/** A boat brings its owner along. */
async function chooseFromAllBoats(invoice: OpenInvoice): Promise<void> {
  const boat = await open('boatPicker');
  if (!boat) return;
  // Set before the owner is looked up, so the boat stays on the invoice even if the owner isn't
  // found.
  setBoat(invoice, boat);
  const owner = boat.acsubject?.trim();
  if (!owner || owner === invoice.now().customer?.acSubject?.trim()) return;
  // A failed lookup is reported instead of thrown, since the boat has already been chosen.
  const customer = await withOverlay(() => customerInErp(owner)).catch(reportError);
  if (customer) invoice.change({ customer });
  else await showError(byKey('boat_owner_not_found', owner));
}
