import ArrowIcon from '@mui/icons-material/ArrowDropDown';
import { useRef, useState } from 'react';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { announceCodebookChange } from '../../storage/erp/codebookEvents.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogFrame } from '../../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../../ui/dialogs/dialogs.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { customerTypes } from '../customer.ts';
import { AddSubjectMutation } from '../customers.generated.ts';
import { pickSubjectType } from '../pickers/subjectTypes.ts';
import { tellFailure } from '../tellFailure.ts';
import { emptyCustomer, type NewCustomer, newCustomerInput } from './newCustomer.ts';

/** Creates a customer in the ERP as the document type demands, and answers their code. */
export const addCustomer = (type?: DocumentType): Promise<string | undefined> =>
  openDialog<string>((close) => <AddCustomerDialog type={type} close={close} />);

function AddCustomerDialog({ type, close }: { type?: DocumentType; close: (code?: string) => void }) {
  const [customer, setCustomer] = useState(() => emptyCustomer(type));
  const change = (changes: Partial<NewCustomer>) => setCustomer((before) => ({ ...before, ...changes }));
  const needsKind = !!type?.customerCodeFromAcSkis;

  // Enter in a field gets through the veil.
  const isSaving = useRef(false);
  const save = async () => {
    if (isSaving.current) return;
    isSaving.current = true;
    try {
      const add = newCustomerInput(customer, type, currentUser());
      const { addSubject } = await handledMutation(AddSubjectMutation, { add }, changeToldByCaller);
      if (addSubject?.acSubject) close(addSubject.acSubject);
    } catch (failure) {
      await tellFailure(failure, byKey('customer_may_be_added'));
    } finally {
      isSaving.current = false;
      announceCodebookChange('THeSetSubj');
    }
  };
  const chooseKind = async () => {
    const skis = await pickSubjectType(type);
    if (skis !== undefined) change({ skis });
  };
  const chooseWayOfSale = async () => {
    const wayOfSale = await showOptionPicker(byKey('customer_type'), Object.keys(customerTypes), (code) => customerTypes[code]);
    if (wayOfSale) change({ wayOfSale });
  };

  return (
    <DialogFrame title={byKey('new_customer')} onClose={() => close()}>
      <Form onSubmit={save}>
        {!type?.customerCodeIsGenerated && (
          <TextField label={byKey('code')} autoFocus rules={{ required: true, max: 27 }} onChange={(code) => change({ code })} />
        )}
        {needsKind && (
          <TextField
            label={byKey('subjectType')}
            value={customer.skis}
            readOnly
            end={<ArrowIcon />}
            rules={{ required: !type.customerCodeIsGenerated }}
            onClick={chooseKind}
            data-testid="customer_type"
          />
        )}
        <TextField label={byKey('name')} rules={{ max: 255 }} onChange={(name) => change({ name })} />
        <TextField label={byKey('pin')} rules={{ max: 11 }} inputMode="numeric" onChange={(pin) => change({ pin })} />
        <TextField
          label={byKey('customer_type')}
          value={customerTypes[customer.wayOfSale] ?? ''}
          readOnly
          end={<ArrowIcon />}
          onClick={chooseWayOfSale}
        />
        <BigMaterialButton text={byKey('save')} type="submit" fullWidth />
      </Form>
    </DialogFrame>
  );
}
