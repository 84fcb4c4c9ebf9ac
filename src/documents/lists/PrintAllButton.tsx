import PrintIcon from '@mui/icons-material/PrintOutlined';
import type { RefObject } from 'react';
import { a4PrinterModel, printPdf } from '../../pdf/printPdf.ts';
import { mergePdfs } from '../../pdf/writing/writePdf.ts';
import { receiptPrinter } from '../../printing/printers/receiptPrinter.ts';
import { printTicket } from '../../printing/printTicket.ts';
import { loaded } from '../../server/loaded.ts';
import { allRows, type Rows } from '../../server/rows.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, ActionButtons, offered, showActions } from '../../ui/actions.tsx';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import { workThrough } from '../../ui/dialogs/workThrough.tsx';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { hasReceiptPrinter, printDocument, ticketOf } from './actions.ts';
import type { DocumentKind, ListedDocument } from './kind.ts';
import type { Listing } from './listing.ts';
import { hasA4Printer, pdfOf } from './papers.ts';

interface PrintAllButtonProps<Row extends ListedDocument> {
  kind: Pick<DocumentKind<Row, object, object, string>, 'fetch' | 'printAll'>;
  list: Listing;
  rows: Rows<Row>;
  /** The list on the screen; none any more when the user has left it. */
  shown: RefObject<SearchListController<Row> | null>;
}

/** Prints all documents of the list. Users without a printer don't see it. */
export function PrintAllButton<Row extends ListedDocument>(props: PrintAllButtonProps<Row>) {
  const { kind, list } = props;
  const ways = waysToPrint(props);
  if (!kind.printAll || list.picksKeyFor || !ways.length) return null;
  const print = () => (ways.length > 1 ? showActions(byKey('print_all'), ways, { showDismiss: true }) : ways[0]?.run());
  return <ActionButtons actions={[{ id: 'print_all', icon: <PrintIcon />, run: print, 'data-testid': kind.printAll.button }]} />;
}

const waysToPrint = <Row extends ListedDocument>(props: PrintAllButtonProps<Row>): Action[] =>
  offered([
    {
      id: 'print_to_bluetooth_printer',
      when: hasReceiptPrinter(props.list),
      run: () => printAll(props, receiptPrinter(props.list.user?.mobileSettings)?.name, printTickets),
      'data-testid': 'document_batch_print_option_bluetooth',
    },
    {
      id: 'print_a4',
      when: hasA4Printer(props.list),
      run: () => printAll(props, a4PrinterModel(props.list.user?.mobileSettings?.a4PrinterURL), printAsOne),
      'data-testid': 'document_batch_print_option_a4',
    },
  ]);

type Print<Row extends ListedDocument> = (documents: readonly Row[], props: PrintAllButtonProps<Row>) => Promise<void>;

/** Prints everything that the list shows, also what nobody has scrolled to yet. */
async function printAll<Row extends ListedDocument>(
  props: PrintAllButtonProps<Row>,
  printer: string | null | undefined,
  print: Print<Row>,
) {
  const { rows, shown } = props;
  const search = shown.current?.searched() ?? '';
  const documents = await withOverlay(() => loaded(() => allRows(rows, search)));
  if (!documents || !shown.current) return;
  if (!documents.length) return showInfo(byKey('no_items'));
  if (await confirm(byKey('print_all_documents_confirm', documents.length, printer?.trim() || '-'))) await print(documents, props);
}

async function printTickets<Row extends ListedDocument>(documents: readonly Row[], { kind, list }: PrintAllButtonProps<Row>) {
  const title = byKey('print_all');
  if (receiptPrinter(list.user?.mobileSettings)?.mode !== 'Screen') {
    await workThrough(title, documents, async (document) => (await printDocument(document, list, kind.fetch)) || undefined);
    return;
  }
  // On the screen they stand below each other: the way back must not lead through all of them.
  const tickets = await workThrough(title, documents, (document) => ticketOf(document, list, kind.fetch));
  if (tickets) await printTicket((paper) => tickets.map((ticket) => ticket(paper)));
}

/** An office printer gets all papers as one job: what others print meanwhile doesn't come between them. */
async function printAsOne<Row extends ListedDocument>(documents: readonly Row[], { kind, list }: PrintAllButtonProps<Row>) {
  const write = (document: Row) => pdfOf(document, list, kind.fetch);
  const files = await loaded(() => workThrough(byKey('print_all'), documents, write));
  if (files) await withOverlay(() => loaded(async () => printPdf(await mergePdfs(files, kind.printAll?.file ?? ''))));
}
