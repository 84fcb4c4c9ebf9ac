import { askAs, isStill } from '../../einvoices/issuing/asking.ts';
import { largestPdf } from '../../einvoices/issuing/contract.ts';
import { issue, waitingText, whileInHand } from '../../einvoices/issuing/issue.ts';
import { invoiceWriter } from '../../einvoices/issuing/pdf.ts';
import { owesCopy, pdfContext } from '../../einvoices/issuing/pdfContext.ts';
import { beginInvoice, type InvoiceId, invoiceRow, keepPdf } from '../../einvoices/issuing/queue.ts';
import type { Route } from '../../einvoices/issuing/route.ts';
import type { IssuingState } from '../../einvoices/issuing/steps.ts';
import { dprint } from '../../reports/log.ts';
import { reportError } from '../../reports/reports.ts';
import { failureText } from '../../server/failure.ts';
import { inTime } from '../../server/inTime.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { captureSession } from '../../session/captured.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType, User } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { readJson } from '../../text/json.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError, showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import type { DraftBase } from '../drafts/draft.ts';
import { type SavedDocument, savedMove } from './concludedKinds.ts';
import { giveOutSaved } from './giveOut.ts';
import { keepSignature } from './signing.ts';

/** In milliseconds. So long nobody wonders what is going on. */
const calmness = 5000;
/** Nobody wants to look at a veil for longer than a minute: then the invoice goes on without the user. */
const patience = 60_000 - calmness;

/** The invoice can be given out; or it waits, and the user knows for what; or it was refused, and its draft can be changed. */
type Issued = SavedDocument | 'waits' | { refusal: string };

/** An open document or picking that becomes an e-invoice. */
interface Sent {
  uid: string;
  type: DocumentType;
  user: User;
  route: Route;
  /** Notes in its draft what is sent, or that it can be changed again. */
  note(values: Pick<DraftBase, 'triedSubmittingGeneric' | 'triedAt' | 'syncError'>): void;
  keep(): Promise<void>;
  close(): Promise<void>;
}

/**
 * Makes an e-invoice of a draft. What is sent lies in the draft from before that on, so that nothing else can ever come of it. Nothing when
 * it is refused, and the user knows why.
 */
export async function sendEInvoice(
  { uid, type, user, route, note, keep, close }: Sent,
  record: DraftBase['triedSubmittingGeneric'],
): Promise<SavedDocument | 'waits' | undefined> {
  const id = await beginEInvoice(uid, type, user, route);
  note({ triedSubmittingGeneric: record, syncError: undefined });
  try {
    await keep();
  } catch (error) {
    note({ triedSubmittingGeneric: undefined });
    throw error;
  }
  const issued = await whileInHand(id, issueEInvoice(id));
  if (issued === 'waits' || !('refusal' in issued)) {
    await close();
    return issued;
  }
  note({ triedSubmittingGeneric: undefined, triedAt: undefined, syncError: issued.refusal });
  await showError(issued.refusal);
}

/** Nobody signs a cancellation: customers who don't come back would hold a valid bill that is void here. */
export const invoiceType = (type: DocumentType, { negateValues }: DraftBase): DocumentType =>
  negateValues ? { ...type, requireASignature: false } : type;

/** `wasSent`: the server may have it. */
async function beginEInvoice(uid: string, type: DocumentType, user: User, { maxPdfBytes = largestPdf, ...how }: Partial<Route>) {
  const origin = captureSession()?.identity;
  if (!origin) throw new Error(byKey('document_origin_user_mismatch'));
  const id: InvoiceId = { ...origin, documentUid: uid };
  await beginInvoice(localData().db, id, { documentTypeId: type.id, context: pdfContext(user, type, maxPdfBytes), ...how });
  return id;
}

/** Goes on with an e-invoice whose sending was interrupted. */
export async function goOnWithEInvoice(
  { uid = '', triedSubmittingGeneric: sent, negateValues }: DraftBase & { uid?: string },
  type: DocumentType,
): Promise<void> {
  const user = currentUser();
  if (!user) return;
  const isOthers = sent?.originApplicationUserId !== user.id || sent.originCompanySettingsId !== user.companySettings?.id;
  if (isOthers) return showError(byKey('document_origin_user_mismatch'));
  const ownType = invoiceType(type, { negateValues });
  try {
    const id = await beginEInvoice(uid, ownType, user, { wasSent: true });
    const issued = await whileInHand(id, issueEInvoice(id));
    if (issued === 'waits') return;
    if ('refusal' in issued) await showError(issued.refusal);
    else await giveOutSaved(issued, ownType, user);
  } catch (error) {
    reportError(error);
    await tellFailure(error);
  }
}

/** Has an invoice issued whose record lies in its draft, and signed if that is wanted, as far as it comes now. */
async function issueEInvoice(id: InvoiceId): Promise<Issued> {
  const end = await issueAndSign(id).catch((error: Error) => error);
  if (!isStill(id)) return 'waits';
  if (end instanceof Error || end.step === 'concludeAgain') {
    if (end instanceof Error) dprint('E-invoice interrupted:', id.documentUid, end);
    const reason = end instanceof Error ? failureText(end.cause ?? end) : waitingText(end.step);
    return (await confirm(byKey('einvoice_interrupted_try_again', reason))) ? issueEInvoice(id) : 'waits';
  }
  if (end.refusal !== undefined) return { refusal: end.refusal };
  const waitsFor = waitingText(end.step);
  if (!waitsFor) return handOut(id);
  await showInfo(byKey('einvoice_is_among_unfinished_documents', waitsFor));
  return 'waits';
}

async function issueAndSign(id: InvoiceId): Promise<IssuingState> {
  const end = (await withOverlay(() => tellWhenSlow(issue(id, { isConcluded: true })))) ?? { step: 'awaitCommit' };
  const isSigned = end.step === 'sign' && (await haveSigned(id, end));
  return isSigned ? issueAndSign(id) : end;
}

async function tellWhenSlow(work: Promise<IssuingState>): Promise<IssuingState | undefined> {
  const end = await inTime(work, calmness);
  if (end) return end;
  showToast(byKey('einvoice_takes_longer'));
  const lateEnd = await inTime(work, patience);
  if (!lateEnd) void work.then(tellEnd, reportError);
  return lateEnd;
}

/** The user has gone on in the belief that it will be issued. */
function tellEnd({ step, refusal }: IssuingState) {
  if (refusal !== undefined) void showError(refusal);
  else if (step === 'concludeAgain') void showInfo(byKey('einvoice_did_not_arrive'));
}

/** The invoice exists already, so the user may leave it and have it signed later. */
async function haveSigned(id: InvoiceId, { dispatch }: IssuingState): Promise<boolean> {
  const { db } = localData();
  const paper = dispatch && (await withOverlay(() => inTime(invoiceWriter({ db, id, dispatch, ask: askAs(id) }), patience)));
  if (!paper) return false;
  const signed = await open('pdf', {
    name: dispatch.acKey ?? undefined,
    createPDFUsing: paper.write,
    allowSign: true,
    allowBack: true,
    allowDocumentActions: false,
    requireSignatureToSend: true,
    saveUnsignedAsSignedPdf: !!paper.type.saveUnsignedAsSignedPDF,
  });
  if (!signed || !isStill(id)) return false;
  return keepSignature(() => keepPdf(db, id, dispatch, signed.pdf));
}

/** The issued invoice, for the customer who waits. The server gets the rest of it meanwhile. */
async function handOut(id: InvoiceId): Promise<SavedDocument> {
  const row = await invoiceRow(localData().db, id);
  if (!row?.acKey) throw new Error('EINVOICE_INTENT_MISSING');
  void sendRest(id).catch(reportError);
  const saved = readJson(row.savedModelJson);
  const document = saved ? savedMove(saved) : { acKey: row.acKey, docType: undefined };
  return { ...document, signedCopy: row.fileContent, isEInvoice: true };
}

async function sendRest(id: InvoiceId) {
  const end = await issue(id).catch((error) => dprint('E-invoice not finished:', id.documentUid, error));
  if (end) tellEnd(end);
  const row = await invoiceRow(localData().db, id);
  if (row && owesCopy(row)) showToast(byKey('signed_copy_on_its_way'));
}
