import { byKey } from '../../text/texts.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { oneLineAddress } from '../address.ts';
import type { Customer } from '../customer.ts';

/** A customer in a list. One of whom little is known has only the code. */
export function CustomerRow({ customer, onClick }: { customer: Customer; onClick: () => void }) {
  const code = customer.acSubject?.trim() || ' - ';
  const address = oneLineAddress(customer);
  const isKnown = !!customer.acPin || !!address;
  return (
    <ListItem
      data-testid={`customer-${code}`}
      onClick={onClick}
      header={<ListItemHeaderText text={code} big={!isKnown} />}
      body={
        isKnown && (
          <>
            <HorizontalListItemBodyText label={byKey('name')} text={customer.acName2} />
            <HorizontalListItemBodyText label={byKey('address')} text={address} />
            <HorizontalListItemBodyText label={byKey('pin')} text={customer.acPin} />
          </>
        )
      }
    />
  );
}
