import { failureText } from '../../server/failure.ts';
import type { CreateGenericDocumentFromAnotherDtoInput, EInvoiceRoute } from '../../server/types.generated.ts';
import { captureSession } from '../../session/captured.ts';
import { byKey, messageText } from '../../text/texts.ts';
import { EInvoicePreflightQuery } from '../einvoices.generated.ts';
import { askAs } from './asking.ts';
import { contractVersion, largestPdf } from './contract.ts';

/** The way that an invoice takes, as the server has chosen it. */
export interface Route {
  route: EInvoiceRoute;
  maxPdfBytes: number;
}

const known: EInvoiceRoute[] = ['F1', 'F2', 'LEGACY_MANUAL', 'NOT_APPLICABLE'];

type Invoice = Pick<
  CreateGenericDocumentFromAnotherDtoInput,
  'documentType' | 'documentPair' | 'originPantheonAcKey' | 'pantheonReceiverAcSubject' | 'pantheonAcPayMethod' | 'updateExisting' | 'uID'
>;

/** Fails with what the user can do about it. */
export async function routeOf(invoice: Invoice): Promise<Route> {
  const origin = captureSession()?.identity;
  if (!origin) throw new Error(byKey('document_origin_user_mismatch'));
  const input = {
    ...{ documentTypeId: invoice.documentType, pairId: invoice.documentPair, sourceAcKey: invoice.originPantheonAcKey },
    ...{ buyerCode: invoice.pantheonReceiverAcSubject, paymentMethodCode: invoice.pantheonAcPayMethod },
    ...{ updateExisting: !!invoice.updateExisting, documentUid: invoice.uID },
    ...{ originApplicationUserId: origin.originalUserId, originCompanySettingsId: origin.companySettingsId },
    eInvoiceContractVersion: contractVersion,
  };
  const { eInvoicePreflight: answer } = await askAs(origin)(EInvoicePreflightQuery, { input }).catch((error: Error) => {
    throw new Error(notKnown(failureText(error.cause)), { cause: error });
  });
  const errors = answer?.errors.map((error) => messageText(error)).join(', ');
  const isUsable = answer && known.includes(answer.route) && answer.contractVersion === contractVersion && answer.maxPdfBytes > 0;
  if (errors || !isUsable) throw new Error(notKnown(errors || byKey('unknown_error_occurred')));
  return { route: answer.route, maxPdfBytes: Math.min(answer.maxPdfBytes, largestPdf) };
}

const notKnown = (reason: string) => byKey('einvoice_preflight_failed', reason);
