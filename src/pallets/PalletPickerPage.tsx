/*
 * Lists the pallets that the server knows on a page with a search, and closes the page with the
 * one that the user taps. The page's input and result are declared in the navigation's table, from
 * which the component takes the type of its props. The region passed in appears only in the
 * heading and filters nothing.
 */
import { GetVaPalletsViewQuery } from '../articles/stock.generated.ts';
import { readableKey } from '../documents/readableKey.ts';
import { serverRows } from '../server/rows.ts';
import type { VaPalletsViewFragmentFragment } from '../server/types.generated.ts';
import { formatDateTime } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { SearchPage } from '../ui/lists/SearchPage.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { Figures, ListItemBodyText, ListItemHeader } from '../ui/rows/textBlocks.tsx';
import css from './PalletBar.module.css';

/**
 * Merges an entry into the interface of the navigation module. It exists for the type checker
 * alone and adds nothing at run time.
 */
declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** Pallets that the company has begun; `acRegion` is the customer's. */
    palletPicker: PageProps<{ acRegion?: string }, VaPalletsViewFragmentFragment>;
  }
}

/**
 * Made once, when the module loads, so each rendering hands the same rows to the page. The query
 * takes no variables.
 */
const rows = serverRows(GetVaPalletsViewQuery, {});

/**
 * Takes the first text that is more than blanks: ' ' and 'Ana ' give 'Ana', and null alone gives
 * '-'. The order of the arguments is thus the order of preference.
 */
const shown = (...texts: (string | null)[]) => texts.find((text) => text?.trim())?.trim() ?? '-';

/** The user chooses a pallet that the company has begun. All are there: the heading says where the customer is. */
export default function PalletPickerPage({ acRegion, close }: PageTable['palletPicker']) {
  return (
    <SearchPage
      title={byKey('vaPalletsView_picker')}
      hint={byKey('search')}
      header={<p className={css.region}>{byKey('vaPalletsView_picker_header_x', acRegion ?? '-')}</p>}
      rows={rows}
    >
      {(pallet) => (
        <ListItem
          data-testid={`pallet:${pallet.anQid}`}
          onClick={() => close(pallet)}
          header={<ListItemHeader text={formatDateTime(pallet.adDate)} end={pallet.acKey ? readableKey(pallet.acKey) : '-'} />}
          body={
            <Figures>
              <ListItemBodyText label={byKey('pallet_code')} text={pallet.acCode} bold />
              <ListItemBodyText label={byKey('sscc_code')} text={shown(pallet.acSscc)} textAlign="end" />
            </Figures>
          }
          footer={
            <div className={css.ends}>
              <span>{shown(pallet.acUserName)}</span>
              <span>{`${shown(pallet.acReceiver, pallet.acPrsn3)} (${shown(pallet.acReceiverRegion, pallet.acPrsn3Region)})`}</span>
            </div>
          }
        />
      )}
    </SearchPage>
  );
}
