import PrintIcon from '@mui/icons-material/PrintOutlined';
import IconButton from '@mui/material/IconButton';
import type { RefObject } from 'react';
import { showNotAvailable } from '../../app/notAvailable.ts';
import { loaded } from '../../server/loaded.ts';
import { allRows, type Rows } from '../../server/rows.ts';
import { truthy } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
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

const printersOf = (list: Listing): Printer[] => [
  ...(hasReceiptPrinter(list) ? (['print_to_bluetooth_printer'] as const) : []),
  ...(truthy(list.user?.mobileSettings?.a4PrinterURL) ? (['print_a4'] as const) : []),
];

interface PrintAllButtonProps<Row extends ListedDocument> {
  kind: Pick<DocumentKind<Row, object, object, string>, 'fetch' | 'printAllButton'>;
  list: Listing;
  rows: Rows<Row>;
  /** The list on the screen; none any more when the user has left it. */
  shown: RefObject<SearchListController<Row> | null>;
}

/** For whoever has a printer. */
export function PrintAllButton<Row extends ListedDocument>(props: PrintAllButtonProps<Row>) {
  const { kind, list } = props;
  if (!kind.printAllButton || list.picksKeyFor || !printersOf(list).length) return null;
  const label = byKey('print_all');
  return (
    <IconButton color="inherit" aria-label={label} title={label} data-testid={kind.printAllButton} onClick={() => printAll(props)}>
      <PrintIcon />
    </IconButton>
  );
}

/** Prints everything that the list shows, also what nobody has scrolled to yet, one document after the other. */
async function printAll<Row extends ListedDocument>({ kind, list, rows, shown }: PrintAllButtonProps<Row>) {
  const offered = printersOf(list);
  const printer = offered.length > 1 ? await pickPrinter(offered) : offered[0];
  if (!printer) return;
  if (printer === 'print_a4') return showNotAvailable();
  if (!(await confirm(byKey('print_all_documents_confirm')))) return;
  const search = shown.current?.searched() ?? '';
  const documents = await withOverlay(() => loaded(() => allRows(rows, search)));
  if (documents?.length === 0) await showInfo(byKey('no_items'));
  for (const document of documents ?? []) {
    if (!shown.current || !(await printDocument(document, list, kind.fetch))) return;
  }
}

const pickPrinter = (offered: readonly Printer[]) =>
  showOptionPicker(byKey('print_all'), offered, (printer) => byKey(printer), {
    mapToKey: (printer) => printers[printer],
    showDismiss: true,
  });
