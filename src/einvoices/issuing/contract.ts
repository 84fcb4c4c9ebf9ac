/** The version of what the server and this app have agreed upon for e-invoices. */
export const contractVersion = 1;

/** In bytes. No server takes more. */
export const largestPdf = 10_485_760;
