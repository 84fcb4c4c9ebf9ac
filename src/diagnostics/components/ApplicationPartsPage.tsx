/*
 * Leads a tester from the article picker to the line page and then to a readout of the result. One
 * fixed document type goes to the picker, the draft, the loose document and the new line, so that
 * they all work by the same settings.
 */
import { newLine } from '../../documents/editor/lines/newLine.ts';
import { looseDocument } from '../../documents/editor/openDocument.ts';
import { newDraft } from '../../documents/editor/opening/newDraft.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { SettingsNavigationButton } from '../../ui/rows/settings.tsx';
import { showReadout } from '../showReadout.tsx';
import { tell } from '../tell.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    applicationParts: PageProps;
  }
}

/** Parts of the app on their own, without a document. */
export default function ApplicationPartsPage(_: PageTable['applicationParts']) {
  return (
    <PageFrame title={byKey('testing_application_parts')}>
      <SettingsNavigationButton title={byKey('serial_numbers')} onClick={() => tell(enterLine)} />
    </PageFrame>
  );
}

/**
 * Holds just the settings that this trial sets. The cast keeps the compiler from asking for the
 * others, so code that reads one of those gets undefined.
 */
const type = {
  articleSearchAllowSearchingByClassification: false,
  warehouseName: 'Skladište - VELEPRODAJA',
  articleSearchShowOnlyInStock: false,
  functionality: 'WAREHOUSE_RECEIPT',
  quantityDecimalPlaces: 3,
  adminEmphasizeInStock: false,
  syncPackagingWhenAddingNewItem: true,
  adminAllowChangingItemPrice: false,
  adminIgnoreRebate1: false,
  adminIgnoreRebate2: false,
  adminIgnoreRebate3: false,
  arbitraryFields: [] as DocumentType['arbitraryFields'],
} as DocumentType;

/** Picks an article and enters a line with it. It goes nowhere; the tester sees what would be saved. */
async function enterLine() {
  const picked = await open('articlePicker', { type });
  // Leaving the picker without an article ends the run before a draft is made.
  if (!picked) return;
  const draft = newDraft({ type, currency: 'EUR' }, new Date());
  const document = looseDocument({ type, company: currentUser()?.companySettings, draft });
  const entered = await open('documentLine', { document, line: newLine(picked.article, 0, undefined, type) });
  if (!entered) return;
  const { line, next } = entered;
  // The page's one next value is told as two flags: 'more' gives addMore 'true' and delete
  // 'false', 'delete' the reverse, and any other value gives 'false' twice.
  await showReadout({ item: JSON.stringify(line.entered), addMore: String(next === 'more'), delete: String(next === 'delete') });
}
