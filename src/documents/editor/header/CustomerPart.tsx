import { useEffect, useState } from 'react';
import { Balance } from '../../../customers/balance.tsx';
import { type Customer, codeAndName, hasPayer } from '../../../customers/customer.ts';
import { customerEmail } from '../../../customers/email.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialTextButton } from '../../../ui/buttons.tsx';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { open } from '../../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../../ui/rows/textBlocks.tsx';
import { fieldsAt } from '../../arbitraryFields/fields.ts';
import { customerErrors, documentAnalysis } from '../../arbitraryFields/headerValues.ts';
import { customerTitle } from '../../documentTypes.ts';
import { useForbiddingDebts, usePaying } from '../openDebts.ts';
import { type OpenDocument, useDraft } from '../openDocument.ts';
import { withCustomer } from '../opening/newDraft.ts';
import css from './HeaderTab.module.css';
import type { HeaderProps } from './header.ts';

export function CustomerButton({ document }: HeaderProps) {
  const { type } = document;
  const customer = useDraft(document, (draft) => draft.customer);
  const hasOpenDebts = useForbiddingDebts(document);
  const names = codeAndName(customer);
  const [text, subtitle] = type.showCustomerName2AsPrimaryOnHeader ? names.reverse() : names;
  return (
    <BigMaterialTextButton
      data-testid="customer-button"
      overline={customerTitle(type)}
      text={text}
      subtitle={subtitle}
      errorText={hasOpenDebts ? byKey('cannot_create_document_for_subject_with_due_unpaid_documents') : undefined}
      boldError
      onClick={type.disallowChangingCustomer ? undefined : () => chooseCustomer(document)}
    />
  );
}

async function chooseCustomer(document: OpenDocument) {
  const customer = await open('customerPicker', { type: document.type });
  if (!customer) return;
  const keepEmail = await wantsOldEmail(document, customer);
  document.change((draft) => withCustomer(draft, customer, document.type, { keepEmail }));
}

/** Somebody may have typed another address for this document. */
async function wantsOldEmail({ type, now }: OpenDocument, customer: Customer): Promise<boolean> {
  const [typed, email] = [now().contactEmail?.trim(), customerEmail(customer)];
  if (!type.showContactEmailEntry || !typed || !email || typed === email) return false;
  return !(await confirm(byKey('company_email_differs_from_currently_entered_change', email, typed)));
}

/** The objections of the company's own rules to this customer. */
export function CustomerErrors({ document }: HeaderProps) {
  const { type, company } = document;
  const customer = useDraft(document, (draft) => draft.customer);
  const [errors, setErrors] = useState<{ id: number; text: string }[]>([]);
  useEffect(() => {
    let isCurrent = true;
    void customerErrors(customer, type, company).then((found) => isCurrent && setErrors(found));
    return () => {
      isCurrent = false;
    };
  }, [customer, type, company]);
  if (!errors.length) return null;
  return (
    <div className={css.errors}>
      {errors.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  );
}

export function Payer({ document }: HeaderProps) {
  const customer = useDraft(document, (draft) => draft.customer);
  if (!customer || !hasPayer(customer)) return null;
  const name = customer.acPayerNavigation?.acName2?.trim() || ' - ';
  return <SpacedHorizontalText label={byKey('payer')} value={`${name} (${customer.acPayer?.trim()})`} />;
}

export const CustomerBalance = ({ document }: HeaderProps) => (
  <Balance code={usePaying(document)} currency={useDraft(document, (draft) => draft.currency)} />
);

/** The company's own fields about the customer, as they were computed when the customer was chosen. */
export function CustomerAnalysis({ document }: HeaderProps) {
  const values = useDraft(document, (draft) => draft.arbitraryData);
  return fieldsAt(document.type, 'AFTER_HEADER_CUSTOMER_ANALYSIS').map(({ id, name }) => {
    const value = values?.[id];
    return typeof value === 'string' && truthy(value) && <SpacedHorizontalText key={id} label={name ?? ''} value={value} />;
  });
}

/** The company's own fields about the whole document, computed as it changes. */
export function DocumentAnalysis({ document }: HeaderProps) {
  const { type, company } = document;
  const draft = useDraft(document, (state) => state);
  const [rows, setRows] = useState<{ id: number; label: string; text: string }[]>([]);
  const hasFields = fieldsAt(type, 'AFTER_HEADER_DOCUMENT_ANALYSIS').length > 0;
  useEffect(() => {
    if (!hasFields) return;
    let isCurrent = true;
    // After the typing has stopped: the whole document goes to the scripts.
    const timer = setTimeout(() => void documentAnalysis(draft, type, company).then((found) => isCurrent && setRows(found)), 300);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [draft, type, company, hasFields]);
  return rows.map(({ id, label, text }) => <SpacedHorizontalText key={id} label={label} value={text} />);
}
