import { openOutside } from '../device/browser.ts';
import { filesOf } from '../device/zip.ts';
import { protectiveCode } from '../fiscal/protectiveCode.ts';
import { ZippedPlainTHeSetItemsQuery } from '../offline/codebooks/codebooks.generated.ts';
import { palletCode, palletCodeOfYear } from '../pallets/palletCode.ts';
import { fontTestPdf } from '../pdf/documents/fontTest.ts';
import { writePdf } from '../pdf/writing/writePdf.ts';
import { paymentSlipText } from '../printing/papers/paymentSlip.ts';
import { printTicket } from '../printing/printTicket.ts';
import { sizesTicket } from '../printing/testTicket.ts';
import { type Content, feed, image, pdf417, qrCode } from '../printing/ticket.ts';
import { useAnswers } from '../server/answers.ts';
import { handledQuery } from '../server/handled.ts';
import { signOutSaved } from '../session/leaving.ts';
import { currentSession, currentUser } from '../session/session.ts';
import { pickEnvironment } from '../session/signIn/serverAddress.ts';
import type { DocumentType } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { showImage } from '../ui/frames/pictures.tsx';
import { open } from '../ui/navigation.tsx';
import { showOverlay } from '../ui/overlay.ts';
import { bytesOf, codePicture, logoPicture, pixelsOf, receiptPicture } from './pictures.ts';
import { showReadout } from './showReadout.tsx';

// Each tries one thing on this device, with the same functions as the real work.

const print = (...content: Content[]) => printTicket(() => content);

const shop = { name: 'Prodavaonica Primjer d.o.o.', place: '10000 Zagreb' };

const slip =
  paymentSlipText({
    payer: { ...shop, address: 'Trg bana Jelačića 1' },
    recipient: { ...shop, address: 'Ilica 5' },
    amount: 1234.32,
    iban: 'HR1210010051863000160',
    reference: '22-300-000007',
    description: 'Uplata po računu 7-1-300',
  }) ?? '';

export const printQrCode = () => print(qrCode('Hello world'), feed(3));
export const printSlip = () => print(pdf417(slip, { vertical: true }), feed(3));
export const printSizes = () => printTicket(sizesTicket);
export const showSlip = async () => showImage(await codePicture(slip));
export const printLogo = async () => print(image(await bytesOf(await logoPicture())), feed(3));
export const printSampleReceipt = async () => print(image(await bytesOf(await receiptPicture())));

const companyImage = () => currentUser()?.companySettings?.pantheonCompanyImage ?? [];

export async function printCompanyImage() {
  if (!companyImage().length) return showInfo(byKey('company_image_not_found'));
  await print(image(companyImage(), { enhanceContrast: true }), feed(3));
}

export async function showCompanyImage() {
  if (!companyImage().length) return showInfo(byKey('company_image_not_found'));
  const picture = new Blob([new Uint8Array(companyImage())]);
  const isReadable = await createImageBitmap(picture).then(
    () => true,
    () => false,
  );
  await (isReadable ? showImage(picture) : showInfo(byKey('image_opening_error')));
}

/** Packs a picture and unpacks it again, and tells what became of it. */
export async function tryCompression() {
  const picture = await logoPicture();
  await showImage(picture);
  const raw = new Blob([await pixelsOf(picture)]);
  const packed = await throughStream(raw, new CompressionStream('gzip'));
  const unpacked = await throughStream(packed, new DecompressionStream('gzip'));
  await showReadout({ Imagesize: String(raw.size), Gziped: String(packed.size), Ungzipped: String(unpacked.size) });
}

const throughStream = (data: Blob, stream: CompressionStream | DecompressionStream) =>
  new Response(data.stream().pipeThrough(stream)).blob();

/** A new type needs no code, so this one is empty. */
export async function makeProtectiveCode() {
  const till = { acWorkPlace: '321', acFiscalDevice: '123' } as DocumentType;
  const bill = { number: 6, amount: 2.9, issuedAt: new Date(2022, 0, 1) };
  await showInfo(byKey('generated_zki', await protectiveCode(currentUser()?.companySettings, till, bill)));
}

export async function openForm() {
  const { jsonSchema, uISchema } = currentUser()?.companySettings?.workOrderItemsAdditionalReportData ?? {};
  if (!jsonSchema) return showInfo(byKey('json_schema_form_not_found'));
  await open('form', { jsonSchema, uISchema: uISchema || '{}', context: {} });
}

/** Signs the user out first: another server doesn't know them, and the bills that wait on the device aren't for it. */
export async function changeServer() {
  await signOutSaved({ isCertain: false });
  if (!currentSession()) await pickEnvironment();
}

export const showFonts = async () => open('pdf', { customTitle: 'test', file: await writePdf(fontTestPdf(currentUser()), 'test') });

export async function downloadZip() {
  const { zippedPlainTHeSetItem: answer } = await handledQuery(
    ZippedPlainTHeSetItemsQuery,
    { adTimeChg: new Date(0).toISOString() },
    { allowRetry: true },
  );
  if (!answer?.data?.length) return showInfo(byKey('no_data'));
  const [[name, content] = ['', undefined]] = filesOf(new Uint8Array(answer.data));
  const size = (await content?.().arrayBuffer())?.byteLength ?? 0;
  await showReadout({ zipFileName: name, 'zipFileData.length': String(size) });
}

export function throwError(): never {
  throw new Error('Deliberate exception testing');
}

export const makePalletCodeOfYear = () => showInfo(byKey('generated_pallet_code_x', palletCodeOfYear(new Date())));

export async function makePalletCode() {
  const user = currentUser();
  if (!user?.pantheonUser?.encodedUserId) return showInfo(byKey('necessary_encoded_user_id_not_found'));
  await showInfo(byKey('generated_pallet_code_x', palletCode(user, new Date())));
}

/** It blocks everything, so it goes by itself. */
export async function showLoading() {
  setTimeout(showOverlay(), 5000);
}

export const clearAnswers = async () => useAnswers.getState().client.clear();

export async function openPaymentApp() {
  if (!openOutside('app://7pay?amount=1&currency=EUR&ref=Test from Vamo App'))
    throw new Error('7pay app not installed/does not handle this scheme.');
}
