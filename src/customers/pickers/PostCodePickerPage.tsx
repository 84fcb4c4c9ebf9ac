import { serverRows } from '../../server/rows.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import type { PostCode } from '../customer.ts';
import { THeSetPostCodePagedQuery } from '../customers.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    postCodePicker: PageProps<object, PostCode>;
  }
}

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
