import { showNotAvailable } from '../../app/notAvailable.ts';
import { loaded } from '../../server/loaded.ts';
import { allRows, type Rows } from '../../server/rows.ts';
import { truthy } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { hasReceiptPrinter, printDocument } from './actions.ts';
import type { DocumentKind, ListedDocument } from './kind.ts';
import type { Listing } from './listing.ts';

/** On what the user can print, each with the test id of its entry. */
const printers: Partial<Record<TextKey, string>> = {
  print_to_bluetooth_printer: 'document_batch_print_option_bluetooth',
  print_a4: 'document_batch_print_option_a4',
};

type Printer = 'print_to_bluetooth_printer' | 'print_a4';

export const printersOf = (list: Listing): Printer[] => [
  ...(hasReceiptPrinter(list) ? (['print_to_bluetooth_printer'] as const) : []),
  ...(truthy(list.user?.mobileSettings?.a4PrinterURL) ? (['print_a4'] as const) : []),
];

interface Printing<Row> {
  list: Listing;
  fetch: DocumentKind<ListedDocument, object, object, string>['fetch'];
  rows: Rows<Row>;
  search: string;
  /** The user hasn't left the list meanwhile. */
  isOpen: () => boolean;
}

/** Prints everything that the list shows, also what nobody has scrolled to yet, one document after the other. */
export async function printAll<Row extends ListedDocument>({ list, fetch, rows, search, isOpen }: Printing<Row>) {
  const offered = printersOf(list);
  const printer = offered.length > 1 ? await pickPrinter(offered) : offered[0];
  if (!printer) return;
  if (printer === 'print_a4') return showNotAvailable();
  if (!(await confirm(byKey('print_all_documents_confirm')))) return;
  const documents = await withOverlay(() => loaded(() => allRows(rows, search)));
  if (documents?.length === 0) await showInfo(byKey('no_items'));
  for (const document of documents ?? []) {
    if (!isOpen() || !(await printDocument(document, list, fetch))) return;
  }
}

const pickPrinter = (offered: readonly Printer[]) =>
  showOptionPicker(byKey('print_all'), offered, (printer) => byKey(printer), {
    mapToKey: (printer) => printers[printer],
    showDismiss: true,
  });
