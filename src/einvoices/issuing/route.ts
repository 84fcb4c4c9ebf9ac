import { failureText } from '../../server/failure.ts';
import type { CreateGenericDocumentFromAnotherDtoInput, EInvoiceRoute } from '../../server/types.generated.ts';
import { captureSession } from '../../session/captured.ts';
import { localData } from '../../storage/localData.ts';
import { byKey, messageText } from '../../text/texts.ts';
import { EInvoiceDispatchByDocumentUidQuery, type EInvoiceDispatchFragment, EInvoicePreflightQuery } from '../einvoices.generated.ts';
import { askAs } from './asking.ts';
import { contractVersion, largestPdf } from './contract.ts';
import { invoiceRow } from './queue.ts';

/** The way that an invoice takes, as the server has chosen it. */
export interface Route {
  route: EInvoiceRoute;
  maxPdfBytes: number;
  /** It has been sent before, from another tab or before its draft was restored from a copy: it is neither paid nor sent again. */
  wasSent?: boolean;
  /** The server's record of an earlier try, which wasn't issued. */
  earlierTry?: EInvoiceDispatchFragment;
}

const known: EInvoiceRoute[] = ['F1', 'F2', 'LEGACY_MANUAL', 'NOT_APPLICABLE'];

type Invoice = Pick<
  CreateGenericDocumentFromAnotherDtoInput,
  'documentType' | 'documentPair' | 'originPantheonAcKey' | 'pantheonReceiverAcSubject' | 'pantheonAcPayMethod' | 'updateExisting' | 'uID'
>;

/** Asks the server which way an invoice takes. Fails with what the user can do about it. */
export async function routeOf(invoice: Invoice): Promise<Route> {
  const origin = captureSession()?.identity;
  if (!origin) throw new Error(byKey('document_origin_user_mismatch'));
  const input = {
    documentTypeId: invoice.documentType,
    pairId: invoice.documentPair,
    sourceAcKey: invoice.originPantheonAcKey,
    buyerCode: invoice.pantheonReceiverAcSubject,
    paymentMethodCode: invoice.pantheonAcPayMethod,
    updateExisting: !!invoice.updateExisting,
    documentUid: invoice.uID,
    originApplicationUserId: origin.originalUserId,
    originCompanySettingsId: origin.companySettingsId,
    eInvoiceContractVersion: contractVersion,
  };
  const documentUid = invoice.uID ?? '';
  const row = await invoiceRow(localData().db, { ...origin, documentUid });
  const ask = askAs(origin);
  const [{ eInvoicePreflight: answer }, { eInvoiceDispatchByDocumentUid: dispatch }] = await Promise.all([
    ask(EInvoicePreflightQuery, { input }),
    ask(EInvoiceDispatchByDocumentUidQuery, { documentUid }),
  ]).catch((error: Error) => {
    throw new Error(notKnown(failureText(error.cause)), { cause: error });
  });
  const wasSent = !!row?.createAttempted || (!!dispatch && dispatch.state !== 'NOT_ISSUED');
  if (wasSent) return { route: 'F2', maxPdfBytes: largestPdf, wasSent };
  const errors = answer?.errors.map((error) => messageText(error)).join(', ');
  const isUsable = answer && known.includes(answer.route) && answer.contractVersion === contractVersion && answer.maxPdfBytes > 0;
  if (errors || !isUsable) throw new Error(notKnown(errors || byKey('unknown_error_occurred')));
  return { route: answer.route, maxPdfBytes: Math.min(answer.maxPdfBytes, largestPdf), earlierTry: dispatch ?? undefined };
}

const notKnown = (reason: string) => byKey('einvoice_preflight_failed', reason);
