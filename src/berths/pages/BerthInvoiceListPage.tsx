/*
 * Shows saved invoices of the listed document types within a chosen period, and beside them the
 * details of the one selected. The page component turns its input into a listing once, derives the
 * query variables from that listing and the period, and gives the resulting rows to a search page.
 * Selecting a row passes it to the detail pane, which shows its header fields at once and queries
 * only the lines, by the row's key. Printing makes a further query with the same key and builds a
 * ticket from the answer.
 */
import PeriodIcon from '@mui/icons-material/CalendarMonthOutlined';
import PrintIcon from '@mui/icons-material/PrintOutlined';
import Divider from '@mui/material/Divider';
import { useState } from 'react';
import { findByNumber } from '../../documents/findByNumber.ts';
import { formatQuantity } from '../../documents/formatQuantity.ts';
import { type ListInput, listing, typeOf } from '../../documents/lists/listing.ts';
import { choosePeriod, type PeriodValues } from '../../documents/lists/period.tsx';
import { listSubtitle } from '../../documents/lists/titles.ts';
import { printTicket } from '../../printing/printTicket.ts';
import { handledQuery } from '../../server/handled.ts';
import { serverRows } from '../../server/rows.ts';
import type { QOJInvoiceItemsQuery_tHeMoveItem, QOJInvoiceListPagedQuery_qOJInvoiceListItems_nodes } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser, useUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { formatDate, formatDateTime, formatMoney, formatNumber } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { MasterDetail } from '../../ui/frames/MasterDetail.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import {
  Figures,
  HeaderText,
  HorizontalListItemBodyText,
  ListItemBodyText,
  ListItemHeader,
  SpacedHorizontalText,
} from '../../ui/rows/textBlocks.tsx';
import { copyTicket } from '../berthTicket.ts';
import { QOJInvoiceItemsQuery, QOJInvoiceListPagedQuery, QOJInvoicePDFQuery } from '../invoices.generated.ts';
import css from './BerthInvoicePage.module.css';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    berthInvoiceList: PageProps<ListInput>;
  }
}

/**
 * One row of the paged list. The detail pane takes its header from this same object, so a field
 * shown there must be part of the list query.
 */
type Invoice = QOJInvoiceListPagedQuery_qOJInvoiceListItems_nodes;

/**
 * No limit at either end. It is both the first state and what clearing the search goes back to,
 * and since both dates are undefined the info text disappears with it.
 */
const always: PeriodValues = { fromDate: undefined, toDate: undefined };

/** The port's invoices, the newest first, with the chosen one beside them. */
export default function BerthInvoiceListPage({ close: _, ...input }: PageTable['berthInvoiceList']) {
  const user = useUser();
  // The initializer runs once for each mounted page, so the listing keeps the user and the moment
  // of opening. Later renders get the same object, even if the input has changed.
  const [list] = useState(() => listing(input, currentUser(), new Date()));
  const [period, setPeriod] = useState(always);
  // One end is enough: with only the first date set, the info shows that date and an ellipsis in
  // place of the open end.
  const isLimited = !!period.fromDate || !!period.toDate;
  // The query gets both dates in any case; an open end becomes local midnight on 1 January 2000 or
  // 2100 (month 0 is January). toISOString converts to UTC, so one hour ahead of UTC the lower
  // default is sent as 1999-12-31T23:00:00.000Z. In docTypes an entry whose type is null or
  // undefined turns into an empty array, which flatMap drops.
  const variables = {
    docTypes: list.types.flatMap(({ type }) => type ?? []),
    fromDate: (period.fromDate ?? new Date(2000, 0, 1)).toISOString(),
    toDate: (period.toDate ?? new Date(2100, 0, 1)).toISOString(),
  };
  return (
    <MasterDetail<Invoice>
      side="wide"
      master={(select, selected) => (
        <SearchPage
          data-testid="berth-invoice-list"
          title={byKey('document_list')}
          subtitle={listSubtitle(list)}
          hint={byKey('search')}
          info={isLimited ? byKey('from_x_to_y', formatDate(period.fromDate) || '…', formatDate(period.toDate) || '…') : undefined}
          onClear={() => setPeriod(always)}
          rows={findByNumber(serverRows(QOJInvoiceListPagedQuery, variables))}
          actions={
            <ActionButtons
              actions={[
                {
                  id: 'period',
                  icon: <PeriodIcon />,
                  // When the dialog answers null or undefined, the period in force stays. An
                  // answer with both dates undefined is still an object, so it does replace the
                  // old one and lifts the limit.
                  run: async () => setPeriod((await choosePeriod(period, new Date())) ?? period),
                  'data-testid': 'invoice-period',
                },
              ]}
            />
          }
        >
          {(invoice) => (
            <ListItem
              data-testid={`berth-invoice-${invoice.acKey}`}
              selected={invoice.acKey === selected?.acKey}
              succeeded={invoice.acVerifiedPrices === 'T'}
              errored={invoice.acVerifiedPrices !== 'T'}
              onClick={() => select(invoice)}
              header={<ListItemHeader text={asReadableKey(invoice.acKey, user?.companySettings)} end={formatDateTime(invoice.adTimeIns)} />}
              body={
                <div className={css.figures}>
                  <div>
                    <HorizontalListItemBodyText label={byKey('customer')} text={invoice.acPrsn3?.trim()} />
                    <HorizontalListItemBodyText label={byKey('invoice_number')} text={invoice.acHrFiskalNumber?.trim()} />
                  </div>
                  <ListItemBodyText
                    text={formatNumber(invoice.anForPay)}
                    label={`${byKey('total')} ${invoice.acCurrency ?? ''}`}
                    textAlign="end"
                    bold
                  />
                </div>
              }
              footer={truthy(invoice.acNote) && invoice.acNote}
            />
          )}
        </SearchPage>
      )}
      detail={(invoice) => (invoice ? <Detail invoice={invoice} list={list} /> : <PaneHint text={byKey('choose_document_in_list')} />)}
    />
  );
}

/**
 * The listing comes along for two reasons: its settings decide how quantities are written, and
 * printing looks up the ticket's document type in it.
 */
function Detail({ invoice, list }: { invoice: Invoice; list: ReturnType<typeof listing> }) {
  const user = useUser();
  // The generated type lets the key be null, while the line query and the print query are both
  // given a string.
  const ackey = invoice.acKey ?? '';
  // Each press fetches the print data anew instead of using the row. The steps are awaited in
  // turn, so if the query rejects, nothing goes to the printer.
  const print = async () => {
    const saved = await handledQuery(QOJInvoicePDFQuery, { ackey }, { allowRetry: true });
    // The document type is taken from the fetched answer, not from the selected row; an answer
    // without qOJInvoicePDF passes undefined on to the lookup.
    const type = typeOf({ acDocType: saved.qOJInvoicePDF?.acDocType }, list);
    // The ticket is built with the user, so without one the fetched data is dropped and nothing
    // prints.
    if (user) await printTicket(copyTicket(saved, { type, user }));
  };
  return (
    <PageFrame
      data-testid="berth-invoice-detail"
      title={byKey('document_details')}
      subtitle={asReadableKey(invoice.acKey, user?.companySettings)}
      actions={
        <ActionButtons
          actions={[{ id: 'print_to_bluetooth_printer', icon: <PrintIcon />, run: print, 'data-testid': 'print-berth-invoice' }]}
        />
      }
    >
      <HeaderText text={invoice.acReceiver} />
      <SpacedHorizontalText label={byKey('date')} value={formatDateTime(invoice.adTimeIns)} />
      <SpacedHorizontalText label={byKey('vessel_name')} value={invoice.acDoc1} />
      <SpacedHorizontalText label={byKey('boat_berth')} value={invoice.acDoc2} />
      <SpacedHorizontalText label={byKey('total')} value={formatMoney(invoice.anForPay, invoice.acCurrency)} bold="both" />
      {truthy(invoice.acNote) && (
        <>
          <Divider />
          <p>{invoice.acNote}</p>
        </>
      )}
      <Divider />
      <div className={css.lines}>
        <QueryList
          scrollsWithPage
          operation={QOJInvoiceItemsQuery}
          variables={{ ackey }}
          items={({ tHeMoveItem }) => {
            // Null entries go first, so that the numbers shown before the names run without gaps.
            const lines = withoutNulls(tHeMoveItem);
            // A single line with a rebate other than zero gives all lines a rebate figure, so they
            // keep the same number of figures. Rebates of 0, 10 and 0 show three figures, the
            // zeros faded; with 0, 0 and 0 the figure is left out everywhere.
            const hasRebates = lines.some(({ anRebate }) => anRebate);
            // The row renderer sees one item at a time, so what depends on the whole list, the
            // position and the rebate flag, is packed into each item here.
            return lines.map((line, index) => ({ line, index, hasRebates }));
          }}
          keyOf={({ line }) => `${line.acKey}:${line.anNo}`}
        >
          {({ line, index, hasRebates }) => (
            <SavedLine line={line} index={index} hasRebates={hasRebates} currency={invoice.acCurrency} type={list.settings} />
          )}
        </QueryList>
      </div>
    </PageFrame>
  );
}

interface SavedLineProps {
  line: QOJInvoiceItemsQuery_tHeMoveItem;
  /**
   * Counts from zero; the header adds one, so index 0 is shown as "1."
   */
  index: number;
  /**
   * Tells of the whole invoice, not of this line: it can be true while this line's own rebate is
   * zero.
   */
  hasRebates: boolean;
  currency: string | null;
  /**
   * The settings of the listing, the same for each line, used to format the quantity.
   */
  type: DocumentType;
}

/**
 * The bold figure is the payable amount less VAT and excise: 125 with 25 VAT and no excise shows
 * 100. The unit is trimmed before the fallback with ||, so a unit of blanks only becomes empty and
 * gives way to the general word for quantity; ?? would keep the empty text as the label.
 */
const SavedLine = ({ line, index, hasRebates, currency, type }: SavedLineProps) => (
  <ListItem
    data-testid={`${line.acKey ?? ''}:${line.anNo}`}
    header={<ListItemHeader text={`${index + 1}. ${line.acName?.trim() ?? ''}`} end={line.acIdent} />}
    body={
      <Figures>
        <ListItemBodyText text={formatNumber(line.anPrice)} label={currency} />
        {hasRebates && <ListItemBodyText text={formatNumber(line.anRebate)} label={`${byKey('rebate')} %`} faded={!line.anRebate} />}
        <ListItemBodyText text={formatQuantity(line.anQty, type)} label={line.acUm?.trim() || byKey('quantity')} />
        <ListItemBodyText text={formatNumber(line.anDimWeight)} label={byKey('length')} />
        <ListItemBodyText text={formatNumber(line.anWarrenty)} label={byKey('genitive_days')} />
        <ListItemBodyText
          text={formatNumber(line.anPvforPay - line.anPvvat - line.anPvexcise)}
          label={`${byKey('base_for_vat')} ${currency ?? ''}`}
          textAlign="end"
          bold
        />
      </Figures>
    }
    footer={truthy(line.acNote) && line.acNote}
  />
);
