import AddIcon from '@mui/icons-material/Add';
import { useEffect, useEffectEvent, useRef } from 'react';
import { codebookRows } from '../../codebooks/codebookQuery.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { useFilters } from '../../ui/lists/filters.ts';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { type PageTable, stayingHere } from '../../ui/navigation.tsx';
import { addCustomer } from '../adding/addCustomer.tsx';
import type { Customer } from '../customer.ts';
import { SingleTHeSetSubjQuery, THeSetSubjPagedQuery } from '../customers.generated.ts';
import { showInLists } from '../showInLists.ts';
import { CustomerRow } from './CustomerRow.tsx';
import { type CustomerPurpose, customerFilters, customerPickerTitle, picksOwnPlace, seesOwnCustomers } from './customerFilters.ts';
import { OneOffCustomerButton } from './OneOffCustomerButton.tsx';
import { pickSubjectType } from './subjectTypes.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    customerPicker: PageProps<CustomerPickerProps, Customer>;
  }
}

interface CustomerPickerProps extends CustomerPurpose {
  /** Instead of the one that follows from the purpose. */
  title?: string;
  /** Somebody who isn't in the ERP can be written down for this one document. */
  allowsOneOff?: boolean;
  /** The page stays open, and this hears of each choice. */
  onPick?: (customer: Customer) => unknown;
}

/** The user chooses a customer, a supplier or one of the company's own places for a document. */
export default function CustomerPickerPage({ close, title, allowsOneOff, onPick: pick = close, ...purpose }: PageTable['customerPicker']) {
  const user = useUser();
  const filters = useFilters(customerFilters(purpose, user, () => pickSubjectType(purpose.type)));

  const seesNobody = seesOwnCustomers(purpose) && !user?.pantheonUser?.pantheonAnUserId;
  const refuse = useEffectEvent(async () => {
    await showError(byKey('showing_only_customers_from_logged_in_user_but_pantheon_user_not_set'));
    close();
  });
  useEffect(() => {
    if (seesNobody) void refuse();
  }, [seesNobody]);
  if (seesNobody) return null;

  const list = useRef<SearchListController<Customer>>(null);
  const add = async () => {
    const acSubject = await addCustomer(purpose.type);
    if (!acSubject) return;
    const isHere = stayingHere();
    list.current?.search(acSubject);
    // Should the server be out of reach now, the list says so.
    const { singleTHeSetSubj: added } = await handledQuery(SingleTHeSetSubjQuery, { acSubject }, toldByCaller);
    if (!added) return;
    void showInLists(added);
    if (isHere()) pick(added);
  };

  return (
    <SearchPage
      ref={list}
      data-testid="customer-picker"
      title={title ?? customerPickerTitle(purpose)}
      hint={byKey('name_code_or_pin')}
      autoFocus
      // Only the server knows which of the company's places such documents can have.
      rows={codebookRows(THeSetSubjPagedQuery, filters.variables, picksOwnPlace(purpose) ? undefined : purpose.type)}
      codebook="THeSetSubj"
      filters={filters}
      actions={
        <>
          {allowsOneOff && <OneOffCustomerButton onEnter={pick} />}
          <ActionButtons actions={[{ id: 'adding_customer', icon: <AddIcon />, when: !!purpose.showSubjectAdd, run: add }]} />
        </>
      }
    >
      {(customer) => <CustomerRow customer={customer} onClick={() => pick(customer)} />}
    </SearchPage>
  );
}
