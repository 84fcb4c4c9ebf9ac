import { serverRows } from '../../server/rows.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import type { Warehouse } from '../customer.ts';
import { WarehousesListQuery } from '../places.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    warehousePicker: PageProps<object, Warehouse>;
  }
}

const rows = serverRows(WarehousesListQuery, {});

/** The user chooses one of the company's warehouses. */
export default function WarehousePickerPage({ close }: PageTable['warehousePicker']) {
  return (
    <SearchPage title={byKey('warehouse_picker_title')} hint={byKey('warehouse_picker_title_hint')} autoFocus rows={rows}>
      {(warehouse) => (
        <ListItem
          data-testid={warehouse.acSubject ?? ''}
          onClick={() => close(warehouse)}
          header={<ListItemHeaderText text={warehouse.acName2 ?? warehouse.acSubject} />}
          body={<HorizontalListItemBodyText label={byKey('code')} text={warehouse.acSubject} />}
        />
      )}
    </SearchPage>
  );
}
