import { table } from './table.ts';

/** E-invoices on their way: from the first attempt until the server has the document and its PDF. */
export const einvoiceArtifactQueueEntries = table({
  key: ['originalUserId', 'companySettingsId', 'environmentKey', 'documentUid'],
  columns: {
    originalUserId: 'text required',
    companySettingsId: 'integer required',
    environmentKey: 'text required',
    documentUid: 'text required',
    documentTypeId: 'integer required',
    dispatchId: 'text',
    acKey: 'text',
    artifactId: 'text',
    filename: 'text',
    fileContent: 'bytes',
    sha256: 'text',
    byteLength: 'integer',
    createdAt: 'seconds required',
    nextAttemptAt: 'seconds',
    reasonCode: 'text',
    dispatchJson: 'text',
    createAttempted: 'flag off at first',
    signedWorkflowAttempted: 'flag off at first',
    signedWorkflowConfirmed: 'flag off at first',
    pdfContextJson: 'text',
    savedModelJson: 'text',
    acknowledged: 'flag off at first',
    statusTerminal: 'flag off at first',
  },
  check:
    'file_content IS NULL OR (length(file_content) > 0 AND length(file_content) = byte_length AND sha256 IS NOT NULL AND filename IS NOT NULL AND dispatch_id IS NOT NULL AND ac_key IS NOT NULL)',
});

/** Signed PDFs that the server doesn't have yet. */
export const signedDocumentQueue = table({
  key: ['id'],
  columns: {
    id: 'text',
    fileContent: 'bytes required',
    acKey: 'text required',
    documentId: 'integer required',
    fileCategory: 'text',
    fileName: 'text required',
    sendByCompanyOutboundEmail: 'flag required',
    skipSavingPDFPages: 'flag required',
    /** The `uid` of a document that waits for the server itself: its `acKey` is only the printed one, under which the server may have another. */
    documentUid: 'text',
  },
});
