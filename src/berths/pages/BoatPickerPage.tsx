/*
 * Lets a boat be searched for and answers the pressed one to whoever opened the page. The rows
 * come from a paged query, and the search page displays them.
 */
import { serverRows } from '../../server/rows.ts';
import { formatNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import type { Boat } from '../boats.tsx';
import { VOPSetBoatNamesPagedQuery } from '../codebooks.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    boatPicker: PageProps<object, Boat>;
  }
}

/**
 * The query takes no variables, so one object made when the module loads serves each render and
 * each opening of the page.
 */
const rows = serverRows(VOPSetBoatNamesPagedQuery, {});

/** Finds a boat by its name or its owner's code. */
export default function BoatPickerPage({ close }: PageTable['boatPicker']) {
  // The whole row is the answer, not just the name, so the opener also gets the owner's code and
  // the length. A boat without a length is listed with 0.
  return (
    <SearchPage data-testid="boat-picker" title={byKey('boat_picker_title')} hint={byKey('boat_picker_title_hint')} rows={rows}>
      {(boat) => (
        <ListItem
          data-testid={`boat-${boat.acBoatName?.trim()}`}
          onClick={() => close(boat)}
          header={<ListItemHeaderText text={boat.acBoatName} />}
          body={
            <>
              <HorizontalListItemBodyText label={byKey('customer')} text={boat.acsubject} />
              <HorizontalListItemBodyText label={byKey('length')} text={formatNumber(boat.anLenght ?? 0, { suffix: 'm' })} />
            </>
          }
        />
      )}
    </SearchPage>
  );
}
