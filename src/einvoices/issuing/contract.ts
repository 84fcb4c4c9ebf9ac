import type { EInvoiceRoute } from '../../server/types.generated.ts';

/** The version of what the server and this app have agreed upon for e-invoices. */
export const contractVersion = 1;

/** The fields of a sent invoice that say which way it takes. */
export const onRoute = (route: EInvoiceRoute) => ({ eInvoiceContractVersion: contractVersion, expectedEInvoiceRoute: route });

/** The largest PDF that a server takes, in bytes. */
export const largestPdf = 10_485_760;
