import type { PageTable } from '../../app/pages.ts';
import { serverRows } from '../../server/rows.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { WarehousesListQuery } from '../places.generated.ts';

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
