/*
 * Shows the main data of a customer as a form and writes each change into the store of the edit,
 * leaving the saving to the caller. Text fields are filled from `start` and report what is typed.
 * The type, payer, clerk and payment method come from pickers and are read back from the store, so
 * that the choice appears. Pickers put whole records into the store, not codes, because the form
 * shows names and customerInput takes the code out later. The caller learns through `onValidity`
 * whether the fields obey their rules, and gets the form element through `ref`.
 */
import ArrowIcon from '@mui/icons-material/ArrowDropDown';
import IconButton from '@mui/material/IconButton';
import type { Ref } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { handledQuery } from '../../../server/handled.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import type { DocumentType } from '../../../session/user.ts';
import { byKey } from '../../../text/texts.ts';
import { type Rules, validate } from '../../../text/validator.ts';
import { BigMaterialTextButton } from '../../../ui/buttons.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { Form } from '../../../ui/fields/Form.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import { SettingsTitle } from '../../../ui/rows/settings.tsx';
import { customerTypeName, customerTypes } from '../../customer.ts';
import { AllTHeSetPayMetsQuery } from '../../methods.generated.ts';
import { named } from '../BasicData.tsx';
import css from '../card.module.css';
import type { CustomerData } from './customerData.ts';
import type { Edit } from './edit.ts';

interface BasicDataFormProps {
  edit: Edit<CustomerData>;
  /**
   * Handed on to the customer picker when a payer is chosen.
   */
  type: DocumentType;
  /**
   * Called on input in the form. Picking a value doesn't call it, nor does the form report its
   * validity when it first appears.
   */
  onValidity: (isValid: boolean) => void;
  onSend: () => Promise<unknown>;
  ref: Ref<HTMLFormElement>;
}

/** Old data may break the rules; that is no reason to refuse what the user does change. */
const ifChanged = (start: string, rules: Rules) => (text: string) => (text.trim() === start ? undefined : validate(rules, text.trim()));

/** The customer's data, to be changed. */
export function BasicDataForm({ edit: { start, store }, type, onValidity, onSend, ref }: BasicDataFormProps) {
  // The selector builds a new object each time, so useShallow compares its four values instead.
  // Typing a phone number leaves them as they were, and the form isn't redrawn; without it, each
  // keystroke would count as a change.
  const { acWayOfSale, acPayer, anClerk, acPayMethod } = useStore(
    store,
    useShallow(({ acWayOfSale, acPayer, anClerk, acPayMethod }) => ({ acWayOfSale, acPayer, anClerk, acPayMethod })),
  );
  // The store merges what it is given: { acPin: '1' } replaces that field and leaves the others as
  // they are.
  const change = (changes: Partial<CustomerData>) => store.setState(changes);

  const pickType = async () => {
    const picked = await showOptionPicker(byKey('customer_type'), customerTypes, customerTypeName);
    // A picker that was closed without a choice must leave the present value alone. The same holds
    // for the other pickers here.
    if (picked) change({ acWayOfSale: picked });
  };
  const pickPayer = async () => {
    const picked = await open('customerPicker', { type });
    if (picked) change({ acPayer: picked });
  };
  const pickClerk = async () => {
    const picked = await open('userPicker');
    if (picked) change({ anClerk: picked });
  };
  const pickPayMethod = async () => {
    // Has to be asked before the query starts, since it remembers the page on which the user
    // tapped.
    const isHere = stayingHere();
    const { tHeSetPayMets } = await handledQuery(AllTHeSetPayMetsQuery);
    // The user may have left while the payment methods were loading, and the picker would then
    // open over another page.
    if (!isHere()) return;
    const methods = withoutNulls(tHeSetPayMets);
    const picked = await showOptionPicker(byKey('select_payment_method'), methods, ({ acName }) => acName, {
      // The subtitle carries the code as well, which tells apart methods with similar names.
      mapToSubtitle: ({ acName, acPayMethod }) => named(acName, acPayMethod),
      emptyText: byKey('payment_methods_not_set'),
    });
    if (picked) change({ acPayMethod: picked });
  };

  // The rules differ by field. A name of blanks alone fails, because it is trimmed before the
  // check. The days for payment are required, since an empty text would become NaN in
  // customerInput. An old acPin such as 'SI12345679' passes while it equals `start`, even with
  // blanks around it, but any other text has to be a valid OIB; the e-mail address is treated
  // alike. For this comparison `start` has to be trimmed already, as dataOf does.
  return (
    <>
      <SettingsTitle title={byKey('basic_data')} />
      <div className={css.form}>
        <Form ref={ref} onInput={(form) => onValidity(form.checkValidity())} onSend={onSend}>
          <TextField
            label={byKey('name')}
            data-testid="customer_name"
            value={start.acName2}
            rules={(text) => validate({ required: true }, text.trim())}
            onChange={(acName2) => change({ acName2 })}
          />
          <TextField
            label={byKey('customer_type')}
            data-testid="customer_overview_customer_type_field"
            value={customerTypeName(acWayOfSale)}
            readOnly
            end={
              <IconButton
                tabIndex={-1}
                aria-label={byKey('customer_type')}
                data-testid="customer_overview_customer_type_picker_button"
                onClick={pickType}
              >
                <ArrowIcon />
              </IconButton>
            }
            onClick={pickType}
          />
          <div className={css.choices}>
            <BigMaterialTextButton
              data-testid="customer_payer"
              overline={byKey('acPayer')}
              text={acPayer && named(acPayer.acName2, acPayer.acSubject)}
              onClick={pickPayer}
            />
            <BigMaterialTextButton
              data-testid="customer_clerk"
              overline={byKey('clerk')}
              text={anClerk && named(anClerk.acSubject, anClerk.acUserId)}
              onClick={pickClerk}
            />
          </div>
          <div className={css.halves}>
            <TextField
              label={byKey('anDaysForPayment')}
              data-testid="customer_days_for_payment"
              value={start.anDaysForPayment}
              rules={{ required: true, number: 'whole' }}
              onChange={(anDaysForPayment) => change({ anDaysForPayment })}
            />
            <BigMaterialTextButton
              data-testid="customer_payment_method"
              overline={byKey('acPayMethod')}
              text={acPayMethod && named(acPayMethod.acName, acPayMethod.acPayMethod)}
              onClick={pickPayMethod}
            />
          </div>
          <TextField
            label={byKey('acPin')}
            data-testid="customer_pin"
            value={start.acPin}
            rules={ifChanged(start.acPin, { oib: true })}
            inputMode="numeric"
            onChange={(acPin) => change({ acPin })}
          />
          <TextField
            label={byKey('acPhone')}
            data-testid="customer_phone"
            value={start.acPhone}
            inputMode="tel"
            onChange={(acPhone) => change({ acPhone })}
          />
          <TextField
            label={byKey('acEmail')}
            data-testid="customer_email"
            value={start.acEmail}
            rules={ifChanged(start.acEmail, { email: true })}
            inputMode="email"
            onChange={(acEmail) => change({ acEmail })}
          />
        </Form>
      </div>
    </>
  );
}
