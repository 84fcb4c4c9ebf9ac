/*
 * Renders the read-only part of the customer card: names, payer, balance, clerk, payment terms and
 * the customer's own ways of contact. BasicData works from the record it is given and leaves out
 * rows that have no value, except the days for payment. Copyable rows put their text on the
 * clipboard, ContactTile rows open a choice of actions, and the Payer row fetches another customer
 * and opens a card for them. Balances are asked for by the payer's code, so a customer with
 * another payer shows that payer's debts.
 */
import CopyIcon from '@mui/icons-material/ContentCopy';
import { handledQuery } from '../../server/handled.ts';
import { useUser } from '../../session/session.ts';
import { companyCurrency, type DocumentType, hasPacket } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { copyToClipboard } from '../../ui/clipboard.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open, stayingHere } from '../../ui/navigation.tsx';
import { SettingsTitle, SettingsTitleAndSubtitle, SettingsTitleAndSubtitleButton } from '../../ui/rows/settings.tsx';
import { Balance } from '../balance.tsx';
import { type Customer, customerTypeName } from '../customer.ts';
import { SingleTHeSetSubjQuery } from '../customers.generated.ts';
import css from './card.module.css';
import { ContactTile } from './contacts/ContactAddresses.tsx';
import { codeOf, payerCode } from './record.ts';

/**
 * Shared by BasicData and Payer; the document type is handed on to the payer's card.
 */
interface BasicDataProps {
  customer: Customer;
  type: DocumentType;
}

/** Name and code; a dash for what isn't there. */
export const named = (name: string | null | undefined, code: string | null | undefined) =>
  `${name?.trim() || ' - '} (${code?.trim() || ' - '})`;

/** The customer's own data, their payer and way to pay, and their debts. */
export function BasicData({ customer, type }: BasicDataProps) {
  const user = useUser();
  const { acName2, acWayOfSale, acPayer, acPayMethod, acPin } = customer;
  // Without this packet the balance frame is not drawn at all. Balance tests the packet again for
  // itself, and also wants a code that isn't empty.
  const hasAnalysis = hasPacket(user, 'BUSINESS_ANALYTICS');
  // Fields of the customer's own record, dressed as contact addresses so that ContactTile can show
  // them. The codes come from the table of contact types: '0' and '3' can be called, 'U' opens on
  // the web. Each code is also the React key, so it must not repeat here.
  const ownLines = [
    { acType: '0', acPhone: customer.acPhone },
    { acType: '3', acPhone: customer.acFax },
    { acType: 'U', acPhone: customer.acHttpPath },
  ];
  // Decides about the title and the rows under it together. When acPayer equals acSubject, and
  // there is no second name, no way of sale and no packet, the whole block is left out.
  const hasBlock = truthy(acName2) || truthy(acWayOfSale) || (truthy(acPayer) && acPayer !== customer.acSubject) || hasAnalysis;
  return (
    <>
      {hasBlock && (
        <>
          <SettingsTitle title={byKey('basic_data')} />
          {truthy(acName2) && <Copyable value={acName2} label={byKey('name')} />}
          {truthy(acWayOfSale) && <SettingsTitleAndSubtitle title={customerTypeName(acWayOfSale)} subtitle={byKey('customer_type')} />}
          {payerCode(customer).toLowerCase() !== codeOf(customer).toLowerCase() && <Payer customer={customer} type={type} />}
          {hasAnalysis && (
            <div className={css.balance} data-testid="customer_balance">
              <Balance code={payerCode(customer)} currency={companyCurrency(user?.companySettings)} />
            </div>
          )}
          {customer.anClerkNavigation && <Copyable value={customer.anClerkNavigation.acSubject} label={byKey('clerk')} />}
        </>
      )}
      <div className={css.grid}>
        <SettingsTitleAndSubtitle title={String(customer.anDaysForPayment)} subtitle={byKey('anDaysForPayment')} />
        {truthy(acPayMethod) && (
          <SettingsTitleAndSubtitle title={customer.acPayMethodNavigation?.acName ?? acPayMethod} subtitle={byKey('acPayMethod')} />
        )}
      </div>
      <div className={css.grid}>
        {truthy(acPin) && <Copyable value={acPin} label={byKey('acPin')} />}
        {ownLines.map((line) => truthy(line.acPhone) && <ContactTile key={line.acType} address={line} />)}
      </div>
    </>
  );
}

function Copyable({ value, label }: { value: string | null; label: string }) {
  // The same text is shown and copied, so an empty value copies the dash.
  const text = value?.trim() || ' - ';
  return (
    <SettingsTitleAndSubtitleButton
      title={text}
      subtitle={label}
      icon={<CopyIcon fontSize="small" />}
      onClick={() => copyToClipboard(text)}
    />
  );
}

/** The payer, with the way to their own card. */
function Payer({ customer, type }: BasicDataProps) {
  const show = async () => {
    // Taken before the query, so that it remembers the page on which the tap was made.
    const isHere = stayingHere();
    const acSubject = payerCode(customer);
    const { singleTHeSetSubj: payer } = await handledQuery(SingleTHeSetSubjQuery, { acSubject });
    // The answer may come after the user has gone elsewhere. Neither the payer's card nor the
    // message may then appear over another page.
    if (!isHere()) return;
    if (payer) await open('customerCard', { customer: payer, type });
    else await showError(byKey('customer_not_found'));
  };
  return (
    <SettingsTitleAndSubtitleButton
      data-testid="customer_payer"
      title={named(customer.acPayerNavigation?.acName2, customer.acPayer)}
      subtitle={byKey('acPayer')}
      onClick={show}
    />
  );
}
