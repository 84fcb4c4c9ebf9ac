import type { VaEInvoiceDownloadReportsQuery_vaMerdownloadReports } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';

export type ReportRow = VaEInvoiceDownloadReportsQuery_vaMerdownloadReports;

/** The result of the last pull from the e-invoice exchange, for invoices received (URA) and sent (IRA). */
export type EInvoiceReport = ReturnType<typeof readReport>;
export type ReportPart = ReturnType<typeof part>;

export function readReport(given: readonly (ReportRow | null)[] | null | undefined) {
  const rows = withoutNulls(given);
  const generic = rows.filter(ofKind('GENERIC'));
  return {
    isEmpty: !rows.length,
    error: errorIn(generic),
    ura: part(rows.filter(ofKind('URA'))),
    ira: part(rows.filter(ofKind('IRA'))),
    /** The last word on each kind of document. */
    infos: new Map(
      generic
        .filter(withStatus('Info'))
        .flatMap(({ tipDokumenta, subjekt }) => (tipDokumenta ? [[tipDokumenta, subjekt ?? '-'] as const] : [])),
    ),
  };
}

const part = (rows: readonly ReportRow[]) => ({
  documents: rows.filter(withStatus('Document')),
  error: errorIn(rows),
  noChange: rows.some(withStatus('NoChange')),
});

const ofKind = (kind: string) => (row: ReportRow) => row.acReportType === kind;
const withStatus = (status: string) => (row: ReportRow) => row.acReportStatus === status;
const errorIn = (rows: readonly ReportRow[]) => rows.find(withStatus('Error'))?.greska?.trim() || undefined;
