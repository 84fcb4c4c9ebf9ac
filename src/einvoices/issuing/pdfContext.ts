import type { DocumentType, User } from '../../session/user.ts';
import { readJson } from '../../text/json.ts';
import type { InvoiceRow } from './queue.ts';

/** For whom and in which form an invoice is written, as it was when it was concluded: its PDF may be made much later. */
interface PdfContext {
  user: Pick<User, 'companySettings' | 'pantheonUser'>;
  doc: DocumentType;
  maxPdfBytes?: number;
}

const kept = {
  user: ['id', 'isDeleted', 'useNewDocumentFlow', 'firstName', 'lastName', 'fullName', 'culture', 'language'],
  company: [
    'id',
    'pantheonCompanyName',
    'pantheonCompanyImage',
    'pantheonCompanyAddress',
    'pantheonCompanyPIN',
    'pantheonAcCompanyPrtTextA',
    'pantheonAcCompanyPrtTextB',
    'pantheonAnDocKeyLenNumber',
    'pantheonAnDocKeyLenDocType',
    'pantheonAnQtyInCodeLen',
    'pantheonAcQtyInCodeCont',
    'additionalBottomTextOnPrint',
    'testingFiscalisation',
    'companyStamp',
    'primaryCurrency',
    'useSecondaryCurrency',
    'companyGS1Prefix',
  ],
  erpUser: ['pantheonAcName', 'pantheonAcWorker', 'pantheonSignature', 'pantheonAcUserId', 'pantheonAnUserId'],
};

/** The settings of user and document type with which the invoice's PDF is written later. Nothing secret is among them. */
export const pdfContext = (user: User, type: DocumentType, maxPdfBytes: number): PdfContext => ({
  user: {
    ...only(user, (name) => kept.user.includes(name)),
    companySettings: only(user.companySettings, (name) => kept.company.includes(name)),
    pantheonUser: only(user.pantheonUser, (name) => kept.erpUser.includes(name)),
  },
  doc: only(type, (name) => !/token|password|privatekey|secret/i.test(name)),
  maxPdfBytes,
});

const only = <T extends object | null>(record: T, isKept: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(record ?? {}).filter(([name]) => isKept(name))) as NonNullable<T>;

export const contextOf = (row: Pick<InvoiceRow, 'pdfContextJson'> | undefined): PdfContext | undefined => readJson(row?.pdfContextJson);

/** Whether the customer has signed the invoice and the server doesn't have the signed copy yet. */
export const owesCopy = (row: Pick<InvoiceRow, 'pdfContextJson' | 'sha256' | 'signedWorkflowConfirmed'>): boolean =>
  !!row.sha256 && !row.signedWorkflowConfirmed && !!contextOf(row)?.doc.requireASignature;
