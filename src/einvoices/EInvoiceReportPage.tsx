/*
 * Asks the server for the download report, has it parsed into received documents, sent documents
 * and other entries, and shows one of these groups at a time. The query's state and the chosen tab
 * together decide the content: loading, failures and an empty report take the place of any group,
 * while the tab bar stays. The parsed report isn't kept in state but derived from the answer at
 * each render, so a refetch needs no further step to update the lists.
 */
import ReceivedIcon from '@mui/icons-material/MoveToInboxOutlined';
import OtherIcon from '@mui/icons-material/NotesOutlined';
import SentIcon from '@mui/icons-material/OutboxOutlined';
import LinearProgress from '@mui/material/LinearProgress';
import { type ReactNode, useState } from 'react';
import { failureText } from '../server/failure.ts';
import { useAnswer } from '../server/useAnswer.ts';
import { useUser } from '../session/session.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { formatDateTime } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { TabBar } from '../ui/frames/TabBar.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { Figures, ListItemBodyText, ListItemHeader } from '../ui/rows/textBlocks.tsx';
import css from './EInvoiceReportPage.module.css';
import { VaEInvoiceDownloadReportsQuery } from './einvoices.generated.ts';
import { type EInvoiceReport, type ReportPart, type ReportRow, readReport } from './report.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    eInvoiceReport: PageProps;
  }
}

/**
 * Each name is at once the key of the tab's label, of its icon and its test id, so a new tab needs
 * a text and an icon of the same name.
 */
type Tab = 'ura_report' | 'ira_report' | 'other_reports';

const icons = { ura_report: <ReceivedIcon />, ira_report: <SentIcon />, other_reports: <OtherIcon /> };

/** Shows the result of the last pull from the e-invoice exchange. */
export default function EInvoiceReportPage() {
  const { data, error, isFetching, refetch } = useAnswer(VaEInvoiceDownloadReportsQuery, {});
  const [tab, setTab] = useState<Tab>('ura_report');
  // Also runs while there is no answer yet, so the parser has to cope with undefined: the tabs
  // below need the report before loading has ended.
  const report = readReport(data?.vaMerdownloadReports);
  // The third tab depends on the answer, so it can't show up before the report has come.
  const tabs: Tab[] = ['ura_report', 'ira_report', ...(report.infos.size ? (['other_reports'] as const) : [])];

  // The order matters. Fetching comes first, so that a retry replaces the old error with the
  // progress bar. A failed request comes before the report's own state, which says nothing without
  // an answer. What is left after these checks is a report with content, and only then does the
  // tab count.
  const content = (): ReactNode => {
    if (isFetching) return <LinearProgress aria-label={byKey('loading')} />;
    if (error) return <ErrorBox text={byKey('error_occurred_x', failureText(error))} onRetry={refetch} />;
    if (report.isEmpty) return <ErrorBox warning text={byKey('no_data')} onRetry={refetch} />;
    if (report.error) return <ErrorBox text={byKey('error_occurred_x', report.error)} onRetry={refetch} />;
    if (tab === 'other_reports') return <Others infos={report.infos} />;
    return <Part part={tab === 'ura_report' ? report.ura : report.ira} />;
  };

  return (
    <PageFrame
      title={byKey('e_invoice_report')}
      data-testid="e_invoice_report"
      bottomBar={
        <TabBar
          tabs={tabs.map((id) => ({
            label: byKey(id),
            icon: icons[id],
            selected: id === tab,
            onClick: () => setTab(id),
            'data-testid': id,
          }))}
        />
      }
    >
      {content()}
    </PageFrame>
  );
}

/**
 * A part can have documents and an error at once; then the error stands above the list instead of
 * replacing it.
 */
function Part({ part: { documents, error, noChange } }: { part: ReportPart }) {
  if (noChange) return <ErrorBox warning text={byKey('no_changes_in_report')} />;
  // Without documents the box is all there is: an error is shown as such, its absence as a mere
  // warning that there is no data.
  if (!documents.length) return <ErrorBox warning={!error} text={error ? byKey('error_occurred_x', error) : byKey('no_data')} />;
  return (
    <>
      {error && (
        <p role="alert" className={css.error}>
          {byKey('error_occurred_x', error)}
        </p>
      )}
      {documents.map((row, index) => (
        <Entry key={index} row={row} />
      ))}
    </>
  );
}

/**
 * Any field of a row may be missing and then becomes a dash, so that an incomplete row still has
 * its place in the list.
 */
function Entry({ row: { dmsoznaka, vrijemeSlanja, subjekt, brojDokumenta } }: { row: ReportRow }) {
  // The readable form of a document key depends on the company's settings, which is why a row
  // needs the user.
  const company = useUser()?.companySettings;
  return (
    <ListItem
      data-testid={dmsoznaka ?? '-'}
      header={
        <ListItemHeader
          text={dmsoznaka ? asReadableKey(dmsoznaka, company) : '-'}
          end={vrijemeSlanja ? formatDateTime(vrijemeSlanja) : '-'}
        />
      }
      body={
        <Figures>
          <ListItemBodyText label={byKey('subject')} text={subjekt ?? '-'} />
          <ListItemBodyText label={byKey('document_number')} text={brojDokumenta ?? ' - '} />
        </Figures>
      }
    />
  );
}

/** Entries that are neither documents nor errors, such as reminders. */
const Others = ({ infos }: { infos: EInvoiceReport['infos'] }) =>
  [...infos].map(([kind, subject]) => <ListItem key={kind} body={<ListItemBodyText label={kind} text={subject} />} />);
