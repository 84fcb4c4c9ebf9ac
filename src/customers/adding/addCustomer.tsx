import ArrowIcon from '@mui/icons-material/ArrowDropDown';
import { useState } from 'react';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { tellFailure } from '../../server/tellFailure.ts';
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
import { customerTypeName, customerTypes } from '../customer.ts';
import { AddSubjectMutation } from '../customers.generated.ts';
import { pickSubjectType } from '../pickers/subjectTypes.ts';
import { emptyCustomer, type NewCustomer, newCustomerInput } from './newCustomer.ts';

/**
 * Creates a customer in the ERP as the document type demands, and answers their code. After a failed try the customer may be there all the same: open
 * lists ask again when the user gives up, which is when they look.
 */
export async function addCustomer(type?: DocumentType): Promise<string | undefined> {
  let hasFailed = false;
  const fail = () => {
    hasFailed = true;
  };
  const code = await openDialog<string>((close) => <AddCustomerDialog type={type} onFail={fail} close={close} />);
  if (!code && hasFailed) announceCodebookChange('THeSetSubj');
  return code;
}

interface AddCustomerDialogProps {
  type?: DocumentType;
  onFail: () => void;
  close: (code?: string) => void;
}

function AddCustomerDialog({ type, onFail, close }: AddCustomerDialogProps) {
  const [customer, setCustomer] = useState(() => emptyCustomer(type));
  const change = (changes: Partial<NewCustomer>) => setCustomer((before) => ({ ...before, ...changes }));
  const needsKind = !!type?.customerCodeFromAcSkis;

  const [isSaving, setIsSaving] = useState(false);
  const save = async () => {
    // Enter in a field gets through the veil.
    if (isSaving) return;
    setIsSaving(true);
    try {
      const add = newCustomerInput(customer, type, currentUser());
      const { addSubject } = await handledMutation(AddSubjectMutation, { add }, changeToldByCaller);
      const code = addSubject?.acSubject?.trim();
      if (code) close(code);
    } catch (failure) {
      onFail();
      await tellFailure(failure, byKey('customer_may_be_added'));
    } finally {
      setIsSaving(false);
    }
  };
  const chooseKind = async () => {
    const skis = await pickSubjectType(type);
    if (skis !== undefined) change({ skis });
  };
  const chooseWayOfSale = async () => {
    const wayOfSale = await showOptionPicker(byKey('customer_type'), customerTypes, customerTypeName);
    if (wayOfSale) change({ wayOfSale });
  };

  return (
    <DialogFrame title={byKey('new_customer')} onClose={() => close()} isSaving={isSaving}>
      <Form onSend={save}>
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
        <TextField label={byKey('pin')} rules={{ max: 11 }} onChange={(pin) => change({ pin })} />
        <TextField
          label={byKey('customer_type')}
          value={customerTypeName(customer.wayOfSale)}
          readOnly
          end={<ArrowIcon />}
          onClick={chooseWayOfSale}
        />
        <BigMaterialButton text={byKey('save')} type="submit" fullWidth />
      </Form>
    </DialogFrame>
  );
}
