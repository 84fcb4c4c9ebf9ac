/*
 * Opens the PDF viewer on the latest invoice under different settings, on a font test and on the
 * report of a filled form, and also tries labels and open items. The invoice, label and form
 * trials read the current user when they run, so a change of user needs no new list. A missing
 * document type, label location or paper ends its trial quietly.
 */
import { concludedKinds } from '../documents/concluding/concludedKinds.ts';
import { THeMovePagedQuery } from '../moves/moves.generated.ts';
import { documentPdf } from '../pdf/documentPdf.ts';
import { fontTestPdf } from '../pdf/documents/fontTest.ts';
import { formReportPdf } from '../pdf/forms/formReport.ts';
import { printLabels } from '../pdf/labels/printLabels.tsx';
import { showOpenItems } from '../pdf/showOpenItems.ts';
import type { PdfPageProps } from '../pdf/viewer/PdfPage.tsx';
import { writePdf } from '../pdf/writing/writePdf.ts';
import { handledQuery } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import { documentTypes } from '../session/user.ts';
import { open } from '../ui/navigation.tsx';
import { Trials } from './Trials.tsx';

/** What the viewer can be asked for. */
const viewers: Record<string, PdfPageProps> = {
  'to read': {},
  'to sign': { allowSign: true },
  'unsigned counts too': { allowSign: true, saveUnsignedAsSignedPdf: true },
  'signed before it is sent': {
    allowSign: true,
    allowBack: true,
    requireSignatureToSend: true,
    email: { to: ['kupac@demo.example'], subject: 'Račun', body: 'Poštovani,\nračun je u privitku.' },
  },
  'signed for now': { allowSign: true, allowBack: true, isTemporarySignature: true },
};

export default function PapersSection() {
  return (
    <Trials
      functions={{
        ...Object.fromEntries(Object.entries(viewers).map(([name, look]) => [name, () => openInvoice(look)])),
        'signed before': () => {
          // A missing user or signature becomes an empty array, so the viewer still gets
          // existingSignature and not undefined.
          const existingSignature = Uint8Array.from(currentUser()?.pantheonUser?.pantheonSignature ?? []);
          return openInvoice({ allowSign: true, allowBack: true, existingSignature });
        },
        labels: async () => {
          // Joins the label locations of all document types into one list and takes the first;
          // types without any add nothing.
          const [location] = documentTypes(currentUser()).flatMap(({ labelDefinitionLocations }) => labelDefinitionLocations ?? []);
          if (location) await printLabels(location, { acIdent: 'VIJ-0001', acName: 'Vijak M8 × 20', anSalePrice: 1.5 });
        },
        'open items': () => showOpenItems({ acSubject: 'D0003', acName2: 'Dobavljač' }),
        'own form': () => enterForm(),
        letters: async () => open('pdf', { customTitle: 'test', file: await writePdf(fontTestPdf(currentUser()), 'test') }),
      }}
    />
  );
}

/** The newest one. */
async function openInvoice(look: PdfPageProps) {
  const user = currentUser();
  // Takes the first invoice type that is not for retail, in the order of the user's list, and the
  // query below covers that type alone.
  const type = documentTypes(user).find(({ functionality, isRetail }) => functionality === 'INVOICES' && !isRetail);
  if (!user || !type) return;
  const { tHeMovePagedParametrizedDto: page } = await handledQuery(THeMovePagedQuery, {
    docTypes: type.type,
    first: 1,
    sortDescending: true,
  });
  const { acKey, paper } = await concludedKinds.Move.fetch(page?.nodes?.[0]?.acKey ?? '');
  if (!paper) return;
  const signed = await open('pdf', {
    name: acKey,
    // The PDF is made from the paper fetched above with whatever signature the viewer hands in.
    // The look is spread after this, so a name or function given there would win.
    createPDFUsing: (signature) => documentPdf({ acKey, paper }, { type, user, signature }),
    ...look,
  });
  // Sizes replace the contents: a PDF of 5000 bytes is told as pdf: 5000. A viewer left without a
  // result passes that on as it is.
  return signed && { ...signed, signature: signed.signature?.length, pdf: signed.pdf.size };
}

/** The company's own form, and then its report. */
async function enterForm() {
  const company = currentUser()?.companySettings;
  // Without this data all three are undefined, and both schemas fall back to '{}', which
  // JSON.parse below can read.
  const { jsonSchema, uISchema, reportUserSignatureText: signatureText } = company?.workOrderItemsAdditionalReportData ?? {};
  const context = { item: { serialNumber: 'OVO JE SERIJSKI BROJ!' } };
  const data = await open('form', { jsonSchema: jsonSchema || '{}', uISchema: uISchema || '{}', context });
  if (!data) return;
  const report = formReportPdf(JSON.parse(jsonSchema || '{}'), [{ data, context, signatureText }], company);
  await open('pdf', { customTitle: 'report', file: await writePdf(report, 'report') });
}
