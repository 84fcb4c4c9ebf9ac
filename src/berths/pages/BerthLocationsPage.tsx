/*
 * Lists the port's locations and opens the price list of the one pressed, for reading only, so no
 * service can be chosen from there.
 */
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { SettingsNavigationButton } from '../../ui/rows/settings.tsx';
import { VOPSetDeptsQuery } from '../codebooks.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** The locations of the port, each with its price list. */
    berthLocations: PageProps<{ type: DocumentType }>;
  }
}

/**
 * The title is trimmed, but the price list gets acSubject as the server sent it, because that page
 * compares it strictly: a location stored as "A " would no longer match once cut to "A".
 */
export default function BerthLocationsPage(_: PageTable['berthLocations']) {
  return (
    <PageFrame wide title={byKey('picking_location')} data-testid="berth-locations">
      <QueryList
        operation={VOPSetDeptsQuery}
        variables={{}}
        items={({ vOPSetDepts }) => withoutNulls(vOPSetDepts)}
        keyOf={({ acSubject }) => acSubject ?? ''}
      >
        {({ acSubject }) => (
          <SettingsNavigationButton
            title={acSubject?.trim() ?? ''}
            onClick={() => open('berthPrices', { location: acSubject ?? '', isReadOnly: true })}
          />
        )}
      </QueryList>
    </PageFrame>
  );
}
