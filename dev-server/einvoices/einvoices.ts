import { createHash, randomUUID } from 'node:crypto';
import { dayAt } from '../core/days.ts';
import { type Domain, refuse } from '../core/domain.ts';
import { Random } from '../core/random.ts';
import { utc } from '../core/schema.ts';
import type { Store } from '../core/store.ts';
import { documentTypeWith } from '../documents/documentKeys.ts';
import { pullInvoices } from '../files/incomingInvoices.ts';
import { deliver } from './dispatches.ts';
import { seedEInvoices } from './einvoiceSeeds.ts';

const maxPdfBytes = 10_485_760;

export const einvoices: Domain = {
  tables: {
    EInvoiceDispatchDto: { indexes: ['documentUid', 'acKey'] },
  },

  resolvers: {
    BaseQuery: {
      eInvoicePreflight: (_, { input }, { store, user }) => {
        const type = documentTypeWith(store, input.documentTypeId);
        const company = store.row('CompanySettings', { id: user.companySettingsId });
        const buyer = store.row('THeSetSubj', { acSubject: { eq: input.buyerCode?.trim() } });
        const isPaidIntoAccount =
          store.row('THeSetPayMet', { acPayMethod: { eq: input.paymentMethodCode?.trim() } })?.acFiscalGroup === 'T';
        const sendsEInvoices = type.sendB2BAsEInvoice && type.pantheonDirection === 'OUT' && company?.vamoPhoneEInvoiceEnabled;
        const isBusiness = buyer?.acWayOfSale === 'Z' && !!buyer.acPin;
        // The exchange ends at the border: somebody in the office sends these.
        const isAbroad = buyer?.acWayOfSale === 'E' || buyer?.acWayOfSale === 'I';
        const route =
          sendsEInvoices && isBusiness
            ? 'F2'
            : sendsEInvoices && isAbroad
              ? 'LEGACY_MANUAL'
              : type.mustFiscalize && !isPaidIntoAccount
                ? 'F1'
                : 'NOT_APPLICABLE';
        return { route, requiresF1Signing: route === 'F1', errors: [], contractVersion: 1, maxPdfBytes };
      },

      eInvoiceDispatchByDocumentUid: (_, { documentUid }, { store }) => store.row('EInvoiceDispatchDto', { documentUid }),

      fiscalizationCertificateGateInfo: (_, __, { store, user }) => {
        const company = store.row('CompanySettings', { id: user.companySettingsId });
        return { error: company?.certificateError, notAfterUtc: company?.certificateExpires ?? dayAt(new Date(), 400) };
      },

      unfiscalizedDocumentCount: (_, { docId }, { store }) =>
        store.count('FiscalizationQueueEntry', { where: { documentTypeId: docId, fiscalized: false } }),
    },

    BaseMutation: {
      saveEInvoicePdfArtifact: (_, { input }, { store, user }) => {
        const { dispatchId, documentUid, filename, byteLength, sha256, contentBase64 } = input;
        const dispatch =
          store.row('EInvoiceDispatchDto', { dispatchId, documentUid: { eq: documentUid } }) ?? refuse('E-račun ne postoji.');
        const { originApplicationUserId, originCompanySettingsId } = dispatch;
        const isOf = (userId: string | null | undefined, companyId: number | null) =>
          userId === originApplicationUserId && companyId === originCompanySettingsId;
        if (!isOf(input.originApplicationUserId, input.originCompanySettingsId) || !isOf(user.id, user.companySettingsId))
          refuse('PDF e-računa šalje drugi korisnik.', 'EINVOICE_ORIGIN_MISMATCH');
        const content = Buffer.from(contentBase64 ?? '', 'base64');
        const digest = digestOf(content);
        if (content.length !== byteLength || digest !== sha256?.toLowerCase() || content.length > maxPdfBytes)
          refuse('PDF e-računa je oštećen ili prevelik.', 'EINVOICE_PDF_INVALID');
        // The first PDF is the one that goes out; sending it again changes nothing.
        if (dispatch.artifactId)
          return { artifactId: dispatch.artifactId, sha256: dispatch.pdfSha256, byteLength: dispatch.pdfByteLength, dispatch };
        const { artifactId } = store.insert('EInvoiceArtifact', { artifactId: randomUUID(), filename, content });
        const pdf = { artifactId, pdfSha256: digest, pdfByteLength: byteLength };
        return { artifactId, sha256: digest, byteLength, dispatch: deliver(store, dispatch, pdf) };
      },

      // The exchange has something new once a day.
      startMerDownload: (_, __, { store }) => {
        const today = dayAt(new Date(), 0);
        if (store.row('VaMerdownloadReport', { vrijemeSlanja: { gte: today }, acReportStatus: 'Document' })) return false;
        const now = new Date().toISOString();
        pullInvoices(store, new Random(today), now);
        reportSentInvoices(store, now);
        return true;
      },

      fISBarcodeScanned: (_, { barcode }) => /\d{11}/.test(barcode),
    },
  },

  routes: {
    // For tests, and for developers who want to see what an expired certificate does.
    'PUT /certificate': {
      open: true,
      async answer({ request, store }) {
        const { expires = null, error = null } = (await request.json()) as { expires?: string | null; error?: string | null };
        store.update('CompanySettings', { id: 1 }, { certificateExpires: expires && utc(expires), certificateError: error });
        return new Response(null, { status: 204 });
      },
    },
  },

  examples: {
    AddFISBarcode: () => ({ barcode: '12345678903' }),
    SaveEInvoicePdfArtifact(store) {
      const { dispatchId, documentUid, originApplicationUserId } = store.row('EInvoiceDispatchDto', { artifactId: { eq: null } }) ?? {};
      const content = Buffer.from('%PDF-1.4');
      const pdf = {
        filename: 'racun.pdf',
        byteLength: content.length,
        sha256: digestOf(content),
        contentBase64: content.toString('base64'),
      };
      return { input: { dispatchId, documentUid, originApplicationUserId, originCompanySettingsId: 1, ...pdf } };
    },
  },

  seed: seedEInvoices,
};

const digestOf = (content: Uint8Array) => createHash('sha256').update(content).digest('hex');

/** The exchange also tells of the latest invoices that went out, and of one that it has lost. */
function reportSentInvoices(store: Store, vrijemeSlanja: string) {
  const sent = store.rows('EInvoiceDispatchDto', { where: { state: 'COMPLETED' }, order: { acKey: 'DESC' }, first: 3 });
  store.remove('VaMerdownloadReport', { acReportType: 'IRA' });
  for (const [index, { acKey }] of sent.entries()) {
    const brojDokumenta = store.row('VHeMoveFiscalisation', { acKey: { eq: acKey } })?.acHrfiskalNumber;
    const subjekt = store.row('THeSetSubj', { acSubject: { eq: store.row('THeMove', { acKey: { eq: acKey } })?.acPrsn3 } })?.acName2;
    const isLost = index === 0;
    store.insert('VaMerdownloadReport', {
      brojDokumenta,
      subjekt,
      vrijemeSlanja,
      tipDokumenta: 'Račun',
      acReportType: 'IRA',
      ...(isLost
        ? { acReportStatus: 'Error', greska: `Račun ${brojDokumenta} nije pronađen na razmjeni.` }
        : { acReportStatus: 'Document' }),
    });
  }
}

/** How an invoice's dispatch stands, in short, for lists. */
export function dispatchStatus(store: Store, acKey: string | null) {
  const dispatch = store.row('EInvoiceDispatchDto', { acKey });
  return dispatch && { ...dispatch, hasFailure: dispatch.state === 'NEEDS_ATTENTION' || dispatch.state === 'RECONCILE_REQUIRED' };
}
