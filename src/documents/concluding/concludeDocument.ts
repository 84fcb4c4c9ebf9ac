import { customerByCode } from '../../customers/customerByCode.ts';
import { type Route, routeOf } from '../../einvoices/issuing/route.ts';
import { signingProblem } from '../../fiscal/certificate.ts';
import { clockProblem } from '../../fiscal/clockProblem.ts';
import { fiscalNow } from '../../fiscal/fiscalTime.ts';
import { defersCertificate } from '../../fiscal/missingForBills.ts';
import { type Bill, protectiveCode } from '../../fiscal/protectiveCode.ts';
import { learnLastKey, nextKnownNumber, nextNumber, numberProblem } from '../../offline/documentNumbers.ts';
import { isServerSilent, sendDocuments } from '../../offline/documentRun.ts';
import { nameInTime } from '../../offline/lostAnswers/earlierTries.ts';
import { noteTaken } from '../../offline/lostAnswers/takenRecords.ts';
import { findServer, latestEnd, triedAtAfter } from '../../offline/lostAnswers/tries.ts';
import { findRoomForNumbers } from '../../offline/numbersOnDevice.ts';
import { submit } from '../../offline/queue.ts';
import type { QueuePlace } from '../../offline/queuedRows.ts';
import { forgetUnprinted } from '../../offline/unprintedBills.ts';
import { clearLastPallet } from '../../pallets/palletsOnDevice.ts';
import { settlePayment } from '../../payments/settlePayment.ts';
import { reportError } from '../../reports/reports.ts';
import { failureText, isSilence, lastingReason, mayBeDone } from '../../server/failure.ts';
import { inTime } from '../../server/inTime.ts';
import { loaded } from '../../server/loaded.ts';
import { customersPatience } from '../../server/silence.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { currentUser } from '../../session/session.ts';
import { type SubmissionIdentity, submissionIdentity, withIdentity } from '../../session/submissionIdentity.ts';
import type { DocumentType, DocumentTypePair, User } from '../../session/user.ts';
import { deleteForGood, moveToBin, putText } from '../../storage/drafts/keyValues.ts';
import { noteToConclude } from '../../storage/drafts/toConclude.ts';
import { localData } from '../../storage/localData.ts';
import { concat } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { endOfEntries } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { replacedNumber } from '../documentKeys.ts';
import type { Draft } from '../drafts/draft.ts';
import { withDayOfIssue } from '../drafts/draftHeader.ts';
import type { DraftPlace } from '../drafts/keeper.ts';
import { draftForm, notTried, writeDraft } from '../drafts/storedDraft.ts';
import { functionalityGroup } from '../functionalities.ts';
import { draftTotals } from '../prices/totals.ts';
import { readableKey } from '../readableKey.ts';
import { type ConcludedKind, concludedKinds, type SavedDocument } from './concludedKinds.ts';
import { type Conclusion, documentFromAnotherInput } from './documentInputs.ts';
import { changedSinceTry, inputAsIn, isForAnotherCustomer, readThereBefore, settleDraft } from './earlierTry.ts';
import { invoiceType, sendEInvoice } from './eInvoice.ts';
import { fetchSaved } from './fetchSaved.ts';
import { giveOutSaved } from './giveOut.ts';
import { offlineMove } from './offlineMove.ts';
import { billToPrint } from './unprinted.ts';

/** A document that is being entered, as far as its conclusion goes. */
export interface Concluded {
  readonly type: DocumentType;
  readonly pair?: DocumentTypePair;
  readonly place: QueuePlace;
  now(): Draft;
  /** Nothing else changes it until its conclusion has ended. */
  change(values: Partial<Draft>): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
  /** From now on its editor writes nothing any more. */
  close(): Promise<void>;
}

/**
 * Makes a document of a draft that is complete: has it paid, settles its number and protective code, keeps it, sends it, and gives the
 * customer the bill. `isReady` asks all that there is to ask; what an earlier try has done is settled before that. True: the document is out of the
 * user's hands, and its editor closes. A draft: the user goes on with that one. Otherwise all is as before, and the user knows why.
 */
export async function concludeDocument(document: Concluded, isReady = async () => true): Promise<boolean | Draft> {
  const user = currentUser();
  const identity = submissionIdentity(user?.id, user?.companySettings?.id);
  if (!user || !identity) return refuse(byKey('document_origin_user_mismatch'));
  const { type } = document;
  const { db } = localData();
  const group = functionalityGroup(type);
  if (group === 'Unknown') return refuse(byKey('unknown_document_combination'));
  const sale = { document, user, identity, kind: concludedKinds[group] };

  const earlier = await settleDraft(document, sale.kind);
  if (!earlier) return false;
  if (earlier.name) {
    const own = await compareWithSaved(document, earlier.name);
    if (own) return own;
    if (earlier.isChosen) document.change({ triedAt: undefined, takenFor: earlier.name });
  } else {
    // A change goes out once more under its key, and what its first try has changed there isn't somebody else's doing.
    if (!document.now().updateExisting) document.change(notTried);
    if (!(await isReady())) return false;
  }
  const saved = earlier.name ? await finish(sale, earlier.name) : await issue(sale);
  if (!saved) return false;
  if (saved === 'left') return true;

  // The next document must not lie on the pallet of this one.
  await clearLastPallet(db).catch(reportError);
  if (saved !== 'waits') await giveOutSaved(saved, saved.isEInvoice ? invoiceType(type, document.now()) : type, user);
  await forgetUnprinted(db, document.place).catch(reportError);
  return true;
}

/**
 * Tells what the user has changed since the try by which a document was saved. For another customer the draft is a document of its own by now: answers
 * that.
 */
async function compareWithSaved(document: Concluded, acKey: string): Promise<Draft | undefined> {
  const draft = document.now();
  const { triedSubmittingGeneric: sent } = draft;
  if (!sent) return;
  if (isForAnotherCustomer(sent, inputAsIn(sent, draft, document))) return splitOff(document, acKey, sent.pantheonReceiverAcSubject);
  const changes = changedSinceTry(sent, draft, document);
  if (changes.length) await showInfo(byKey('changes_missing_in_saved_x', readableKey(acKey), changes.join('\n')));
}

/** Leaves the saved document to the customer with this code, and makes a draft of its own for the new one. */
async function splitOff(document: Concluded, acKey: string, savedFor: string | null | undefined): Promise<Draft> {
  const { now, place, type } = document;
  const code = savedFor?.trim() ?? '';
  const customer = await withOverlay(() => inTime(customerByCode(code, type), customersPatience)).catch(reportError);
  await showInfo(byKey('document_x_was_saved_for_y', readableKey(acKey), customer?.acName2?.trim() || code));
  const own = { ...now(), ...notTried, uid: crypto.randomUUID(), thereBefore: undefined, cardPayment: undefined, syncError: undefined };
  const { db } = localData();
  await putText(db, { ...place, key: own.uid }, writeDraft(draftForm, own));
  await noteTaken(db, acKey, place.key);
  await forgetDraft(document);
  return own;
}

/** In milliseconds. A long document takes its time, but nobody wants to look at a veil for minutes: the next try finds the document. */
const longestSaving = 60_000;
/** So long a customer waits for a bill, from the question about its number to the paper. Then it is issued without the server. */
const longestWait = 15_000;

interface Sale {
  document: Concluded;
  kind: ConcludedKind;
  user: User;
  identity: SubmissionIdentity;
  /** The card terminal's answer. */
  paymentResponse?: string;
  /** The way of an invoice that may become an e-invoice. */
  route?: Route;
  thereBefore?: Draft['thereBefore'];
}

async function issue(unsettled: Sale): Promise<SavedDocument | 'waits' | 'left' | undefined> {
  const { document, kind, user } = unsettled;
  const { type } = document;
  const draft = document.now();
  const mayBeEInvoice = defersCertificate(type, user.companySettings);
  const isBill = type.mustFiscalize && kind.canBeIssuedOffline;
  if (mayBeEInvoice && !navigator.onLine) return tellToWait(document, 'einvoice_needs_a_connection');
  if (!isBill && !navigator.onLine) return tellToWait(document);
  const route = mayBeEInvoice ? await routeFor(document) : undefined;
  if (mayBeEInvoice && !route) return;
  const sale = { ...unsettled, route };
  if (route?.wasSent) {
    await showInfo(byKey('einvoice_was_sent_before'));
    return issueEInvoice(sale, route);
  }
  if (!(await canBeIssued(sale))) return;
  const isFoundAgain = !isBill && route?.route !== 'F2' && !draft.updateExisting;
  const there = isFoundAgain ? await whatIsThere(sale) : {};
  if (!there) return;
  const { updateExisting, cancelledPayment } = draft;
  const earlier = updateExisting ? { replacedPayment: cancelledPayment } : { cancelledPayment };
  const payment = await settlePayment(document, { total: draftTotals(draft, type).forPayTotal, ...earlier });
  if (payment.state !== 'paid') return void (await refuse(payment.message));
  const paid = { ...sale, ...there, paymentResponse: payment.response };
  if (route?.route === 'F2') return issueEInvoice(paid, route);
  return (isBill ? issueBill : send)(paid);
}

/** A document that needs the server is found again by what was there before. Nothing when the server can't be reached, and the user knows it. */
async function whatIsThere({ document, kind }: Sale): Promise<Pick<Sale, 'thereBefore'> | undefined> {
  try {
    return { thereBefore: await withOverlay(() => readThereBefore(document, kind)) };
  } catch (failure) {
    await (isSilence(failure) ? tellToWait(document) : showError(failureText(failure)));
  }
}

/** The user is reminded of it when there is a connection. */
async function tellToWait({ place }: Concluded, text: TextKey = 'document_waits_for_a_connection'): Promise<undefined> {
  await noteToConclude(place);
  await showInfo(byKey(text));
}

function routeFor({ now, type, pair }: Concluded): Promise<Route | undefined> {
  const record = documentFromAnotherInput(now(), { type, pair, printTime: fiscalNow(), protectiveCode: '' });
  return withOverlay(() => loaded(() => routeOf(record)));
}

async function refuse(message: string): Promise<false> {
  await showError(message);
  return false;
}

/** Whatever on this device can refuse a document does so before anybody pays. */
async function canBeIssued({ document, user, route }: Sale): Promise<boolean> {
  try {
    await document.keep();
    if (!document.type.mustFiscalize) return true;
    const number = await knownNumber(document);
    const problem =
      numberProblem(number) ??
      (await clockProblem()) ??
      (route?.route === 'F1' ? await withOverlay(() => signingProblem(document.type, user)) : undefined);
    if (problem) return refuse(problem);
    await findRoomForNumbers();
    await codeOf(document, user, { number: number as number, issuedAt: fiscalNow() }, route);
    return true;
  } catch (error) {
    return refuse(failureText(error));
  }
}

const knownNumber = async ({ now, type }: Concluded) =>
  replacedNumber(now()) ?? (await nextKnownNumber(type)) ?? (await withOverlay(() => nextNumber(type)));

/** Empty for invoices that the tax office gets in another way. */
const codeOf = async ({ now, type }: Concluded, user: User, bill: Omit<Bill, 'amount'>, route: Route | undefined) =>
  route && route.route !== 'F1'
    ? ''
    : protectiveCode(user.companySettings, type, { ...bill, amount: draftTotals(now(), type).forPayTotal });

/**
 * Number and code belong to the moment in which the document is issued: another till may have taken the number that the editor showed. While the
 * server is silent about the bill before, nobody waits for it again.
 */
async function settle({ document, user, route, paymentResponse }: Sale): Promise<Conclusion | undefined> {
  const { type, pair } = document;
  const isNumbered = !!type.mustFiscalize || !!route;
  const replaced = replacedNumber(document.now());
  if (isNumbered && replaced === undefined && !isServerSilent()) await withOverlay(() => learnFreeNumber(type));
  const printTime = fiscalNow();
  const number = isNumbered ? (replaced ?? (await nextKnownNumber(type, printTime))) : document.now().documentCounter;
  const problem = type.mustFiscalize && numberProblem(number);
  if (problem) return void (await refuse(problem));
  document.change({ ...withDayOfIssue(document.now(), type, printTime), documentCounter: number });
  const code = type.mustFiscalize && number !== undefined ? await codeOf(document, user, { number, issuedAt: printTime }, route) : '';
  return { type, pair, printTime, protectiveCode: code, paymentResponse, route: route?.route };
}

/** A bill that waits may get a new number when it arrives. So it goes first, unless the customer would wait too long. */
async function learnFreeNumber(type: DocumentType) {
  await inTime(sendDocuments().catch(reportError), customersPatience);
  await learnLastKey(type);
}

/** A fiscal bill is issued with the server or without it. It waits on the device from the first moment on, so that it can't get lost. */
async function issueBill(sale: Sale): Promise<SavedDocument | 'left' | undefined> {
  const { document, user } = sale;
  const { type, place } = document;
  const begunAt = performance.now();
  const timeLeft = () => Math.max(longestWait - (performance.now() - begunAt), 0);
  const conclusion = await settle(sale);
  if (!conclusion) return;
  const draft = document.now();
  const printable = offlineMove(draft, conclusion, user);
  await document.keep();
  const finished = {
    docId: type.id,
    docType: type.type ?? '',
    documentCounter: draft.documentCounter,
    triedSubmittingGeneric: documentFromAnotherInput(draft, conclusion),
    serverModelTHeMoveMimic: printable,
  };
  const end = await withOverlay(() => submit(place, finished, { patience: timeLeft() - customersPatience }));
  if (end.state === 'refused') {
    document.change({ syncError: end.message });
    return void (await refuse(end.message));
  }
  await document.close();
  if (end.state === 'left') {
    void tellThatItCounts(printable);
    return end.state;
  }
  const acKey = end.state === 'saved' ? end.acKey : undefined;
  const bill = await billToPrint(
    { place, printable, acKey, fromDocAcKeys: draft.fromDocAcKeys },
    user,
    Math.min(customersPatience, timeLeft()),
  );
  return end.state === 'issued' ? { ...bill, unsent: { ...end, place } } : bill;
}

/** The sign-in page closes whatever was said before. */
async function tellThatItCounts({ singleVHeMoveFiscalisation: fiscal }: THeMovePDFQuery) {
  await endOfEntries();
  await showInfo(byKey('bill_counts_though_signed_out', fiscal?.acHrfiskalNumber));
}

async function issueEInvoice(sale: Sale, route: Route): Promise<SavedDocument | 'waits' | undefined> {
  const { document, user, identity } = sale;
  const conclusion = await settle(sale);
  if (!conclusion) return;
  const { place, type, change: note, keep, close } = document;
  const draft = document.now();
  const record = withIdentity(documentFromAnotherInput(draft, conclusion), identity);
  return sendEInvoice({ uid: place.key, type: invoiceType(type, draft), user, route, note, keep, close }, record);
}

/** Any other document needs the server. When its answer gets lost, the next try looks first whether the document is there. */
async function send(sale: Sale): Promise<SavedDocument | undefined> {
  const acKey = await sendAnew(sale);
  return acKey ? finish(sale, acKey) : undefined;
}

interface Finished {
  document: Pick<Concluded, 'type' | 'close'> & { place: DraftPlace; now?(): Pick<Draft, 'takenFor'> };
  kind: ConcludedKind;
}

export async function finish({ document, kind }: Finished, acKey: string): Promise<SavedDocument> {
  await noteTaken(localData().db, acKey, document.place.key).catch(reportError);
  await forgetDraft(document);
  return fetchSaved(document.type, kind, acKey);
}

/** The server has the document: nothing that fails now may bring its draft back. Only one that the user has taken for it lies in the bin. */
export async function forgetDraft({ place, close, now }: Pick<Finished['document'], 'place' | 'close' | 'now'>): Promise<void> {
  await close();
  await (now?.().takenFor ? moveToBin : deleteForGood)(localData().db, place).catch(reportError);
}

/** Sends a document that needs the server, and answers the key that it gets. */
export const savedInTime = ({ key }: DraftPlace, save: () => Promise<string | null | undefined>): Promise<string> =>
  withOverlay(() => nameInTime(key, findServer().then(save), longestSaving));

/** Answers the key that the server gave the document. */
async function sendAnew(sale: Sale): Promise<string | undefined> {
  const { document, kind, identity } = sale;
  const conclusion = await settle(sale);
  if (!conclusion) return;
  const sent = documentFromAnotherInput(document.now(), conclusion);
  document.change({ triedAt: latestEnd(), triedSubmittingGeneric: sent, thereBefore: sale.thereBefore, syncError: undefined });
  try {
    await document.keep();
    return await savedInTime(document.place, () => kind.send(document.now(), conclusion, identity));
  } catch (failure) {
    const triedAt = triedAtAfter(failure);
    const reason = isSilence(failure) || mayBeDone(failure) ? undefined : lastingReason(failure);
    document.change({ ...(triedAt ? { triedAt } : notTried), syncError: reason });
    if (!reason) await noteToConclude(document.place);
    // A gateway that gives an error doesn't know what the server behind it has saved.
    await refuse(concat([reason, triedAt && byKey('document_may_be_saved')], '\n') ?? byKey('document_waits_for_a_connection'));
  }
}
