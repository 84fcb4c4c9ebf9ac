import type { PageTable } from '../../app/pages.ts';
import { serverRows } from '../../server/rows.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { THeSetPostCodePagedQuery } from '../customers.generated.ts';

const rows = serverRows(THeSetPostCodePagedQuery, {});

/** The user chooses a post code with its place. */
export default function PostCodePickerPage({ close }: PageTable['postCodePicker']) {
  return (
    <SearchPage title={byKey('acPostPicker')} hint={byKey('acPostOrAcPostName')} rows={rows}>
      {(place) => (
        <ListItem
          data-testid={place.acPost ?? ''}
          onClick={() => close(place)}
          header={<ListItemHeaderText text={place.acName ?? ' - '} />}
          body={<HorizontalListItemBodyText label={byKey('acPost')} text={place.acPost} />}
        />
      )}
    </SearchPage>
  );
}
