import PrintIcon from '@mui/icons-material/PrintOutlined';
import IconButton from '@mui/material/IconButton';
import type { RefObject } from 'react';
import { printPdf } from '../../pdf/printPdf.ts';
import { mergePdfs } from '../../pdf/writing/writePdf.ts';
import { loaded } from '../../server/loaded.ts';
import { allRows, type Rows } from '../../server/rows.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { workThrough } from '../../ui/dialogs/workThrough.tsx';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { hasReceiptPrinter, printDocument } from './actions.ts';
import type { DocumentKind, ListedDocument } from './kind.ts';
import type { Listing } from './listing.ts';
import { hasA4Printer, pdfOf } from './papers.ts';

/** On what the user can print, each with the test id of its entry. */
const printers: Partial<Record<TextKey, string>> = {
  print_to_bluetooth_printer: 'document_batch_print_option_bluetooth',
  print_a4: 'document_batch_print_option_a4',
};

type Printer = 'print_to_bluetooth_printer' | 'print_a4';

const printersOf = (list: Listing): Printer[] => [
  ...(hasReceiptPrinter(list) ? (['print_to_bluetooth_printer'] as const) : []),
  ...(hasA4Printer(list) ? (['print_a4'] as const) : []),
];

interface PrintAllButtonProps<Row extends ListedDocument> {
  kind: Pick<DocumentKind<Row, object, object, string>, 'fetch' | 'printAll'>;
  list: Listing;
  rows: Rows<Row>;
  /** The list on the screen; none any more when the user has left it. */
  shown: RefObject<SearchListController<Row> | null>;
}

/** Prints all documents of the list, for whoever has a printer. */
export function PrintAllButton<Row extends ListedDocument>(props: PrintAllButtonProps<Row>) {
  const { kind, list } = props;
  if (!kind.printAll || list.picksKeyFor || !printersOf(list).length) return null;
  const label = byKey('print_all');
  return (
    <IconButton color="inherit" aria-label={label} title={label} data-testid={kind.printAll.button} onClick={() => printAll(props)}>
      <PrintIcon />
    </IconButton>
  );
}

/** Prints everything that the list shows, also what nobody has scrolled to yet, one document after the other. */
async function printAll<Row extends ListedDocument>(props: PrintAllButtonProps<Row>) {
  const { kind, list, rows, shown } = props;
  const offered = printersOf(list);
  const printer = offered.length > 1 ? await pickPrinter(offered) : offered[0];
  if (!printer) return;
  if (!(await confirm(byKey('print_all_documents_confirm')))) return;
  const search = shown.current?.searched() ?? '';
  const documents = await withOverlay(() => loaded(() => allRows(rows, search)));
  if (!documents || !shown.current) return;
  if (!documents.length) return showInfo(byKey('no_items'));
  if (printer === 'print_a4') return printAsOne(documents, props);
  for (const document of documents) {
    if (!shown.current || !(await printDocument(document, list, kind.fetch))) return;
  }
}

/** An office printer gets all papers as one job: what others print meanwhile doesn't come between them. */
async function printAsOne<Row extends ListedDocument>(documents: readonly Row[], { kind, list }: PrintAllButtonProps<Row>) {
  const write = (document: Row) => pdfOf(document, list, kind.fetch);
  const files = await loaded(() => workThrough(byKey('print_all'), documents, write));
  if (files) await withOverlay(() => loaded(async () => printPdf(await mergePdfs(files, kind.printAll?.file ?? ''))));
}

const pickPrinter = (offered: readonly Printer[]) =>
  showOptionPicker(byKey('print_all'), offered, (printer) => byKey(printer), {
    mapToKey: (printer) => printers[printer],
    showDismiss: true,
  });
