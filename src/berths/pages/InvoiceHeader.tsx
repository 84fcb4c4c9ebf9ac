/*
 * Edits the header of an open invoice: location, customer, boat, berth, payment method and note.
 * The component reads the draft from the invoice and writes each change straight back to it, so
 * there is no saving step; only the boat's length also keeps its typed text for a while. The
 * functions at the end load options or open a dialog, and change the draft only when the clerk has
 * given an answer. Choosing a regular customer leads on to choosing a boat.
 */
import DropDownIcon from '@mui/icons-material/ArrowDropDown';
import IconButton from '@mui/material/IconButton';
import { type Ref, useState } from 'react';
import { type Customer, isOneOff, oneOffMark } from '../../customers/customer.ts';
import { type PayMethod, payMethods } from '../../customers/methods.ts';
import { nameWithCode } from '../../documents/lists/parts.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { loaded, loadedHere } from '../../server/loaded.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { formatMoney, formatPercent, fromNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { BigMaterialTextButton } from '../../ui/buttons.tsx';
import { showFormDialog } from '../../ui/dialogs/formDialog.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { Deletable } from '../../ui/rows/Deletable.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { chooseBoat } from '../boats.tsx';
import { VOPSetDeptsQuery } from '../codebooks.generated.ts';
import { endCustomer, invoiceTotals } from '../issuedInvoice.ts';
import { fromOffers } from '../learnOffers.ts';
import { type OpenInvoice, useInvoice } from '../openInvoice.ts';
import { namelessCustomer, rememberLocation } from '../startInvoice.ts';

interface InvoiceHeaderProps {
  invoice: OpenInvoice;
  /**
   * Handed through to the form element, so that the owner of the ref can validate the text fields
   * from outside.
   */
  form: Ref<HTMLFormElement>;
  /** The clerk has tried to conclude: what is missing shows. */
  hasTried: boolean;
}

/** The header of the invoice: its customer, the boat and the berth. */
export function InvoiceHeader({ invoice, form, hasTried }: InvoiceHeaderProps) {
  const draft = useInvoice(invoice, (draft) => draft);
  const { customer, location, payMethod, items = [] } = draft;
  const totals = invoiceTotals(items);
  // A missing customer and the end customer are treated alike: there is nothing to delete, so the
  // row gets no delete handler. Deleting another customer does not leave the field empty but puts
  // the one from namelessCustomer in its place.
  const isNameless = !customer || customer.acSubject === endCustomer;
  // A one-off customer changes the form: address and PIN appear and open the edit dialog, while
  // the boat picker and the note are left out. The customer's rebate is held in percent and
  // formatPercent takes a fraction, so 10 is passed as 0.1; a rebate of zero shows no row.
  return (
    <Form ref={form} dense onInput={(fields) => fields.checkValidity()}>
      <BigMaterialTextButton
        overline={byKey('location')}
        text={location?.acSubject}
        errorText={hasTried && !location ? byKey('select_location') : undefined}
        data-testid="berth-location"
        onClick={() => chooseLocation(invoice)}
      />
      <Deletable
        onDelete={isNameless ? undefined : async () => invoice.change({ customer: await withOverlay(namelessCustomer) })}
        skipDeleteQuestion
        name={byKey('customer')}
      >
        <BigMaterialTextButton
          overline={byKey('customer')}
          text={nameWithCode(customer?.acName2, customer?.acSubject)}
          data-testid="berth-customer"
          onClick={() => chooseCustomer(invoice)}
        />
      </Deletable>
      {!!customer?.anRebate && <SpacedHorizontalText label={byKey('customer_rebate')} value={formatPercent(customer.anRebate / 100)} />}
      {isOneOff(customer) && (
        <>
          <SpacedHorizontalText label={byKey('address')} value={customer?.acAddress || ' -'} onClick={() => editCustomer(invoice)} />
          <SpacedHorizontalText label={byKey('pin')} value={customer?.acPin || ' -'} onClick={() => editCustomer(invoice)} />
        </>
      )}
      <TextField
        label={byKey('vessel_name')}
        value={draft.vesselName ?? ''}
        rules={{ max: 35 }}
        end={
          !isOneOff(customer) && (
            <IconButton
              tabIndex={-1}
              aria-label={byKey('select_boat')}
              data-testid="choose-boat"
              onClick={() => loaded(() => chooseBoat(invoice))}
            >
              <DropDownIcon />
            </IconButton>
          )
        }
        onChange={(vesselName) => invoice.change({ vesselName })}
        data-testid="vessel-field"
      />
      <BoatLength invoice={invoice} />
      <TextField
        label={byKey('boat_berth')}
        value={draft.berth ?? ''}
        rules={{ max: 35 }}
        onChange={(berth) => invoice.change({ berth })}
        data-testid="berth-field"
      />
      <BigMaterialTextButton
        overline={byKey('pay_method')}
        text={payMethod?.acName}
        errorText={hasTried && !payMethod ? byKey('select_payment_method') : undefined}
        data-testid="berth-pay-method"
        onClick={() => choosePayMethod(invoice)}
      />
      {!isOneOff(customer) && (
        <TextField
          label={byKey('note')}
          value={draft.note ?? ''}
          rules={{ max: 4000 }}
          minLines={3}
          maxLines={30}
          onChange={(note) => invoice.change({ note })}
          data-testid="note-field"
        />
      )}
      <SpacedHorizontalText label={byKey('base_for_vat')} value={formatMoney(totals.base)} />
    </Form>
  );
}

/** The draft has each length as soon as it is typed; the text stays the field's own until the user has left it, or has chosen a boat of another length. */
function BoatLength({ invoice }: { invoice: OpenInvoice }) {
  const boatLength = useInvoice(invoice, ({ boatLength }) => boatLength);
  // Keeps the text together with the length it stood for. The text is shown only while the draft
  // still has that length: if "12.0" was read as 12 and a boat of 9 m is then chosen, 12 and 9
  // differ and the field shows 9.
  const [typed, setTyped] = useState<{ text: string; boatLength: number | undefined }>();
  // Leaving the field drops the typed text only if it reads as a number, and the field then shows
  // the draft's length in its usual format. Text that is no number remains, so that it can be
  // corrected.
  return (
    <TextField
      label={byKey('boat_length')}
      value={typed && typed.boatLength === boatLength ? typed.text : fromNumber(boatLength)}
      rules={{ number: 'decimal', positive: true, max: 500 }}
      end="m"
      onChange={(text) => {
        // A text that is no number stays in the field with its message.
        const length = toNumber(text) ?? (text.trim() ? boatLength : undefined);
        // The length has three sources: a readable number is taken, an emptied field gives
        // undefined and clears the length, and other text keeps the former one. The same value
        // must go into both the state and the draft, or the comparison above would fail and the
        // typed text would vanish.
        setTyped({ text, boatLength: length });
        invoice.change({ boatLength: length });
      }}
      onBlur={({ currentTarget: { value } }) => toNumber(value) !== undefined && setTyped(undefined)}
      data-testid="boat-length-field"
    />
  );
}

/**
 * Ends without a change if nothing could be loaded, if the list is empty, which is told, or if the
 * picker is closed.
 */
async function chooseLocation(invoice: OpenInvoice) {
  const answer = await loadedHere(() => fromOffers(() => handledQuery(VOPSetDeptsQuery, {}, { ...toldByCaller, fromMemory: true })));
  if (!answer) return;
  const locations = withoutNulls(answer.vOPSetDepts);
  if (!locations.length) return showError(byKey('no_locations_found'));
  const location = await showOptionPicker(byKey('select_location'), locations, ({ acSubject }) => acSubject?.trim() || ' - ');
  // A location without acSubject is listed as a dash, but picking it has no effect.
  if (!location?.acSubject) return;
  // The draft changes first, so the choice is visible without waiting for it to be remembered.
  invoice.change({ location });
  await rememberLocation(invoice, location);
}

/**
 * Works like the choice of a location, except that the chosen method goes only into the draft and
 * is not remembered from here.
 */
async function choosePayMethod(invoice: OpenInvoice) {
  const methods = await loadedHere(() => fromOffers(() => payMethods(undefined, { fromMemory: true })));
  if (!methods) return;
  if (!methods.length) return showError(byKey('no_payment_methods_found'));
  const payMethod = await showOptionPicker<PayMethod>(byKey('select_payment_method'), methods, ({ acName }) => acName);
  // A closed picker and a method without acPayMethod both leave the draft as it was.
  if (payMethod?.acPayMethod) invoice.change({ payMethod });
}

/**
 * A one-off customer can be edited or replaced, so the clerk is asked which; with any other
 * customer the picker opens directly.
 */
async function chooseCustomer(invoice: OpenInvoice) {
  if (isOneOff(invoice.now().customer)) {
    // Each option is also the key of its own text, so byKey can label it and the comparison below
    // uses the same word.
    const way = await showOptionPicker(byKey('choose'), ['editing_customer', 'select_customer'] as const, (way) => byKey(way));
    if (!way) return;
    if (way === 'editing_customer') return editCustomer(invoice);
  }
  const customer = await open('customerPicker', { type: invoice.type, allowsOneOff: true });
  if (!customer) return;
  invoice.change({ customer });
  // The boat comes after the customer has been written to the draft, so leaving the boat picker
  // keeps the new customer. One-off customers and the end customer skip this step.
  if (!isOneOff(customer) && customer.acSubject !== endCustomer) await loaded(() => chooseBoat(invoice));
}

async function editCustomer(invoice: OpenInvoice) {
  const { customer } = invoice.now();
  // The text fields work with strings, so missing values become empty ones. Only these three
  // fields are edited, and acSubject is the one that must be filled in.
  const start = { acSubject: customer?.acSubject ?? '', acAddress: customer?.acAddress ?? '', acPin: customer?.acPin ?? '' };
  const entered = await showFormDialog(byKey('editing_customer'), start, ({ acSubject, acAddress, acPin }, change) => (
    <>
      <TextField label={byKey('customer')} value={acSubject} rules={{ required: true }} onChange={(acSubject) => change({ acSubject })} />
      <TextField label={byKey('address')} value={acAddress} onChange={(acAddress) => change({ acAddress })} />
      <TextField label={byKey('pin')} value={acPin} onChange={(acPin) => change({ acPin })} />
    </>
  ));
  // The order of the spreads matters: the former customer's fields come first, the entered ones
  // replace them, and the mark comes last, so that acName2 holds it whatever was there before.
  // Fields the dialog does not show, such as a rebate, are carried over. A cancelled dialog
  // changes nothing.
  if (entered) invoice.change({ customer: { ...customer, ...entered, acName2: oneOffMark } as Customer });
}
