/*
 * Plays card payments from start to end against a pretend terminal and a test server, and checks
 * what the cards were charged. `stored` stands for the disk: `reopen` parses a document from it
 * and `keep` writes it back. Settling a fresh `reopen()` is therefore like starting the app again,
 * while settling the same document twice is a second try in one session. The terminal takes its
 * behaviour from `behaviours`, and the user's decisions are queued with `answerWith`, so both must
 * be set before the call that uses them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { type CardTerminal, cardTerminal } from '../device/cards/cardTerminal.ts';
import { device } from '../device/device.ts';
import { saveMove } from '../documents/concluding/concludedKinds.ts';
import type { CardPayment } from '../documents/drafts/cardPayment.ts';
import type { Functionality } from '../documents/functionalities.ts';
import { connectTo, loseAnswer } from '../server/testing.ts';
import { signIn, signOut } from '../session/session.ts';
import { putText } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { setLanguage } from '../text/texts.ts';
import { confirm, showError, showInfo } from '../ui/dialogs/messages.tsx';
import type { PaidDocument, PaidDraft, Payment } from './paidDocument.ts';
import { refundPayment } from './refund.ts';
import { settlePayment } from './settlePayment.ts';
import { waitAtTerminal } from './terminalDialog.tsx';

// A `confirm` for which no answer is queued gives undefined. The tests use that for a user who
// doesn't know.
vi.mock('../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showError: vi.fn(), showInfo: vi.fn() }));
// `vi.mock` is moved above the imports, so the test store is imported inside the function.
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));
/** The user loses patience quickly. */
vi.mock('./terminalDialog.tsx', () => ({
  waitAtTerminal: vi.fn((_: number, answered: Promise<unknown>) =>
    Promise.race([answered, new Promise<void>((resolve) => setTimeout(resolve, 30))]),
  ),
}));

const company = testCompany();
const asked = connectTo(company);
// With a package name given, `merchant()` doesn't reach for `location.hostname`. The identifier
// becomes 'unknown'.
device.about = async () => ({ packageName: 'app' });

/**
 * They differ in whether the card is charged, whether `last` moves on, and what the app hears.
 * 'charges and stays silent' does both and never answers. 'fails and forgets' does neither and
 * throws. 'charges and repeats its last answer' does both, but hands out the answer to the
 * transaction before. 'declines' moves `last` on without a charge.
 */
type Behaviour =
  | 'approves'
  | 'declines'
  | 'refuses the token'
  | 'charges and stays silent'
  | 'fails and forgets'
  | 'charges and repeats its last answer'
  | 'only repeats its last answer';

/** The terminal's next answers, one after the other; after them it approves. */
let behaviours: Behaviour[];
/** In cents, in the order in which the cards were charged. */
let charged: number[];
/**
 * Also holds requests that were declined or that failed.
 */
let requests: { sequenceNumber: number; idToken: string }[];
/**
 * What the terminal tells when it is asked for its last transaction, approved or not.
 */
let last: string;
/** The draft as it lies on the disk. */
let stored: string;

const terminal: CardTerminal = {
  async startPayment({ softpos_ecr: text }) {
    const request = JSON.parse(text);
    const behaviour = behaviours.shift() ?? 'approves';
    requests.push(request);
    // The try must be on the disk, with its number and amount, before the terminal hears of it.
    // Otherwise an app that ends now would know nothing of a charge when it starts again.
    expect(JSON.parse(stored).cardPayment.asked).toMatchObject({ number: request.sequenceNumber, amount: request.transactionAmount });
    if (behaviour === 'fails and forgets') throw new Error('The terminal is gone');
    // Kept here because `last` is overwritten below, and two behaviours answer with the older
    // text.
    const before = last;
    if (behaviour === 'only repeats its last answer') return before;
    // A behaviour without an entry gets 000, also one that goes wrong later: the card is charged
    // first, and then the answer is lost or mixed up.
    const responseCode = { declines: '104', 'refuses the token': '905' }[behaviour as string] ?? '000';
    if (responseCode === '000') charged.push(request.transactionAmount);
    // Numbered by request, so guid-2 belongs to the second request even if the first one failed.
    const additionalData = { responseCode, guid: `guid-${requests.length}` };
    // The answer repeats the request with its sequence number, which sets it apart from the answer
    // to another request.
    last = JSON.stringify({ ...request, actionResult: responseCode === '000' ? 0 : 1, additionalData });
    if (behaviour === 'charges and repeats its last answer') return before;
    // This promise never settles. The mocked `waitAtTerminal` gives up on it after 30
    // milliseconds.
    return behaviour === 'charges and stays silent' ? new Promise(() => {}) : last;
  },
  lastTransactionInfo: async () => last,
  appStatus: async () => '{}',
};

/** A document that is paid by card, as it was kept. */
function reopen(functionality: Functionality = 'INVOICES'): PaidDocument {
  let draft: PaidDraft = JSON.parse(stored);
  return {
    type: { cardPaymentProvider: 'SOFT_POS7_PAY_ERSTE', functionality, acType: null },
    // `change` puts a new object in place of the draft, so after waiting, the newest state is had
    // only by calling this again.
    now: () => draft,
    change(change: { cardPayment: CardPayment | undefined }) {
      draft = { ...draft, ...change };
    },
    // A change that isn't kept is lost to the next `reopen`.
    async keep() {
      stored = JSON.stringify(draft);
    },
  };
}

const answerWith = (...answers: (boolean | undefined)[]) => {
  for (const answer of answers) vi.mocked(confirm).mockResolvedValueOnce(answer);
};

beforeEach(async () => {
  await signOut();
  await signIn(await tokenOf(company, 'demo'));
  cardTerminal.find = async () => terminal;
  // A reset also drops queued answers that a test didn't use up. They would otherwise answer the
  // questions of the next test.
  vi.mocked(confirm).mockReset();
  vi.mocked(showError).mockReset();
  vi.mocked(showInfo).mockReset();
  // Emptied in place, because the array from `connectTo` is the one that gets filled, and after
  // signing in, so that those requests don't count.
  asked.length = 0;
  [behaviours, charged, requests, last] = [[], [], [], '{}'];
  // K is the payment type that counts as paid by card. The tests use G for cash.
  stored = JSON.stringify({ acPayMethodPaymentType: 'K' });
});

// Each row is settled twice, and the last column is what both tries charged together. A silent
// terminal can still be asked for its last transaction, so the user isn't needed. After 'fails and
// forgets' he decides: true counts as paid and nothing is charged, false lets the second try
// charge 1999, and undefined leaves it unclear, so the second try charges nothing either.
test.each<[Behaviour, answer: boolean | undefined, firstEnd: string, chargedInTheEnd: number[]]>([
  ['charges and stays silent', undefined, 'paid', [1999]],
  ['fails and forgets', true, 'paid', []],
  ['fails and forgets', false, 'refused', [1999]],
  ['fails and forgets', undefined, 'unclear', []],
  ['declines', undefined, 'refused', [1999]],
])('when the terminal %s and the user says %s, it is %s, and nobody pays twice', async (behaviour, answer, firstEnd, chargedInTheEnd) => {
  behaviours = [behaviour];
  answerWith(answer);
  expect(await settlePayment(reopen(), { total: 19.99 })).toMatchObject({ state: firstEnd });
  await settlePayment(reopen(), { total: 19.99 });
  expect(charged).toEqual(chargedInTheEnd);
});

test('when the app ends during a payment, the next try finds it at the terminal', async () => {
  behaviours = ['charges and stays silent'];
  // The first try is left hanging for good. This promise resolves as soon as the wait at the
  // terminal begins, and what follows has only the disk and the terminal to go by, as after a
  // restart.
  await new Promise<void>((end) => {
    vi.mocked(waitAtTerminal).mockImplementationOnce(() => {
      end();
      return new Promise(() => {});
    });
    // Not awaited, since it never ends.
    void settlePayment(reopen(), { total: 19.99 });
  });
  const payment = await settlePayment(reopen(), { total: 19.99 });
  expect(payment).toEqual({ state: 'paid', response: expect.stringContaining('guid-1') });
  expect(charged).toEqual([1999]);
  expect(confirm).not.toHaveBeenCalled();
});

test('a customer who is charged after the user has given up has paid, and the user hears of it', async () => {
  const document = reopen();
  // Takes over the resolver of the pending `startPayment`, so that the test chooses when the
  // terminal answers.
  let pay = (_: string) => {};
  cardTerminal.find = async () => ({ ...terminal, startPayment: () => new Promise((resolve) => (pay = resolve)) });
  answerWith(false);
  expect(await settlePayment(document, { total: 19.99 })).toMatchObject({ state: 'refused' });
  pay('{"actionResult":0,"additionalData":{"responseCode":"000"}}');
  // The late answer is handled after `settlePayment` has returned, so there is nothing to await
  // and the test has to poll.
  await vi.waitFor(() => expect(JSON.parse(stored).cardPayment.paid.amount).toBe(1999));
  // Messages are compared by their keys as long as no language is set.
  await vi.waitFor(() => expect(showInfo).toHaveBeenCalledWith('card_payment_stays'));
  expect(await settlePayment(document, { total: 19.99 })).toMatchObject({ state: 'paid' });
});

test('a customer whose card is approved while the next try begins is not charged again', async () => {
  const document = reopen();
  let pay = (_: string) => {};
  cardTerminal.find = async () => ({ ...terminal, startPayment: () => new Promise((resolve) => (pay = resolve)) });
  answerWith(false);
  await settlePayment(document, { total: 19.99 });
  // The approval of the first try arrives while the second is still looking for the terminal, and
  // the second goes on only after it has been handled.
  cardTerminal.find = async () => {
    pay('{"actionResult":0,"additionalData":{"responseCode":"000"}}');
    await vi.waitFor(() => expect(showInfo).toHaveBeenCalled());
    return terminal;
  };
  expect(await settlePayment(document, { total: 19.99 })).toEqual({ state: 'refused', message: 'card_payment_stays' });
  // `charged` is empty because the approval was given by hand. A second charge would have gone
  // through `terminal` and shown up here.
  expect([await settlePayment(document, { total: 19.99 }), charged]).toMatchObject([{ state: 'paid' }, []]);
});

// The first refund gets no answer in time. During the next try its approval comes in while a
// question is open, and the user's yes would send the same refund again. It must go out once:
// -1250 alone for the bill, or -1999 and then 2500 for the new total.
test.each([
  ['of a bill that is cancelled', [false], -12.5, 'refused', [-1250]],
  ['before another total is paid', [false], 25, 'paid', [-1999, 2500]],
  ['of which nobody knew at first', [undefined, false], 25, 'paid', [-1999, 2500]],
])('a refund %s is paid out once, also when it is approved while the next try asks the user', async (_, answers, total, end, expected) => {
  // Another total needs a payment that can go back. The cancelled bill is one that the server
  // doesn't know, so that the user is asked before the refund although no earlier one is found.
  if (total > 0) await settlePayment(reopen(), { total: 19.99 });
  else stored = JSON.stringify({ acPayMethodPaymentType: 'K', fromDocAcKey: 'not on the server' });
  const document = reopen();
  const amounts: number[] = [];
  // Forgets the sale that may just have been made, so the terminal can't tell how the refund ended
  // and the user has to.
  last = '{}';
  let giveBack = (_: string) => {};
  const startPayment: CardTerminal['startPayment'] = (request) => {
    amounts.push(JSON.parse(request.softpos_ecr).transactionAmount);
    // Only the first request hangs. Later ones get the usual answers.
    return amounts.length > 1 ? terminal.startPayment(request) : new Promise((resolve) => (giveBack = resolve));
  };
  cardTerminal.find = async () => ({ ...terminal, startPayment });
  // The first yes agrees to the refund. The other answers say whether the money went back after
  // the terminal stayed silent.
  answerWith(true, ...answers);
  await settlePayment(document, { total, cancelledPayment });
  vi.mocked(confirm).mockImplementationOnce(async () => {
    const before = stored;
    giveBack('{"actionResult":0,"additionalData":{"responseCode":"000"}}');
    // The approval must be on the disk before the question is answered, or the test wouldn't cover
    // this order of events.
    await vi.waitFor(() => expect(stored).not.toBe(before));
    return true;
  });
  expect(await settlePayment(document, { total, cancelledPayment })).toMatchObject({ state: end });
  expect(await settlePayment(document, { total, cancelledPayment })).toMatchObject({ state: 'paid' });
  expect(amounts).toEqual(expected);
});

test('a refund that is approved after the user has given up leaves no payment with the document, and nobody is told that one stays', async () => {
  await settlePayment(reopen(), { total: 19.99 });
  const document = reopen();
  last = '{}';
  let giveBack = (_: string) => {};
  cardTerminal.find = async () => ({ ...terminal, startPayment: () => new Promise((resolve) => (giveBack = resolve)) });
  // Yes to the refund of the 19.99, then no to the question whether it went through.
  answerWith(true, false);
  expect(await settlePayment(document, { total: 25 })).toMatchObject({ state: 'refused' });
  giveBack('{"actionResult":0,"additionalData":{"responseCode":"000"}}');
  await vi.waitFor(() => expect(JSON.parse(stored).cardPayment).toBeUndefined());
  // Gives a message that would follow the change one more turn to appear. Without this, the check
  // below could pass too early.
  await new Promise((resolve) => setTimeout(resolve));
  expect(showInfo).not.toHaveBeenCalled();
});

// Both tries are given up before either is answered, and then the document needs no card any more.
// The refusal of the first must not hide the approval of the second.
test('two tries hang, and the customer pays in cash: the user hears of the one that is approved after the other was refused', async () => {
  const document = reopen();
  const answers: ((text: string) => void)[] = [];
  cardTerminal.find = async () => ({ ...terminal, startPayment: () => new Promise((resolve) => answers.push(resolve)) });
  answerWith(false, false);
  for (const _ of ['first', 'second']) await settlePayment(document, { total: 19.99 });
  // Only this call sees the other payment type. `change` and `keep` still work on the same draft.
  await settlePayment({ ...document, now: () => ({ ...document.now(), acPayMethodPaymentType: 'G' }) }, { total: 19.99 });
  answers[0]?.('{"actionResult":1,"additionalData":{"responseCode":"104"}}');
  answers[1]?.('{"actionResult":0,"additionalData":{"responseCode":"000"}}');
  await vi.waitFor(() => expect(showError).toHaveBeenCalledWith('card_charged_late'));
});

test('a document that the server refused keeps its payment', async () => {
  const first = await settlePayment(reopen(), { total: 19.99 });
  expect(await settlePayment(reopen(), { total: 19.99 })).toEqual(first);
  expect(charged).toEqual([1999]);
});

// With cash the total is still 19.99, but nothing is due by card, so 1999 goes back and no charge
// follows. If the user says no, the payment stays and the new total isn't charged.
test.each([
  ['another total', true, {}, 25, [1999, -1999, 2500], 'paid'],
  ['cash', true, { acPayMethodPaymentType: 'G' }, 19.99, [1999, -1999], 'paid'],
  ['another total', false, {}, 25, [1999], 'refused'],
])('with %s the payment is refunded first, if the user says %s', async (_, answer, changes, total, expected, end) => {
  await settlePayment(reopen(), { total: 19.99 });
  stored = JSON.stringify({ ...JSON.parse(stored), ...changes });
  answerWith(answer);
  expect(await settlePayment(reopen(), { total })).toMatchObject({ state: end });
  expect(charged).toEqual(expected);
});

test('a draft is discarded once its payment is refunded', async () => {
  await settlePayment(reopen(), { total: 19.99 });
  // Only the first refund is declined. It leaves the payment in the draft, so the second call can
  // try again.
  behaviours = ['declines'];
  answerWith(true, true);
  expect([await refundPayment(reopen()), vi.mocked(showError).mock.calls.length]).toEqual([false, 1]);
  expect(await refundPayment(reopen())).toBe(true);
  expect(charged).toEqual([1999, -1999]);
  // The refund goes out under the number and guid of the sale that it takes back.
  expect(requests.at(-1)).toMatchObject({ sequenceNumber: requests[0]?.sequenceNumber, additionalData: { guid: 'guid-1' } });
  expect(JSON.parse(stored).cardPayment).toBeUndefined();
});

// Both sales are for 1999, so the amount can't show that an answer belongs to the other one. In
// the first row the terminal's last transaction is the new sale, guid-2, and settles it. In the
// second it is still the old sale, and the user's no decides.
test.each<[Behaviour, Partial<Payment>, number[]]>([
  ['charges and repeats its last answer', { state: 'paid', response: expect.stringContaining('guid-2') }, [1999, 1999]],
  ['only repeats its last answer', { state: 'refused' }, [1999]],
])('the answer to the sale before closes no document when the terminal %s', async (behaviour, end, expected) => {
  behaviours = ['approves', behaviour];
  const unpaid = stored;
  await settlePayment(reopen(), { total: 19.99 });
  // Puts back the draft without its payment, which makes the next call a second document with the
  // same total.
  stored = unpaid;
  answerWith(false);
  expect(await settlePayment(reopen(), { total: 19.99 })).toMatchObject(end);
  expect(charged).toEqual(expected);
});

/**
 * The terminal's record of the bill that is cancelled: 12.50 paid, under number 5.
 */
const cancelledPayment = '{"sequenceNumber":5,"transactionType":1,"transactionAmount":1250,"additionalData":{"guid":"g"}}';

const fromDocAcKey = '2633009000001';

/** The bill that is cancelled. */
function givePaidBill() {
  company.store.insert('THeMove', { acKey: fromDocAcKey, acDocType: '3300' });
  company.store.insert('THeMoveItem', { acKey: fromDocAcKey, anNo: 1, acIdent: 'VIJ-0001', anQty: 1, anPrice: 10 });
  stored = JSON.stringify({ acPayMethodPaymentType: 'K', fromDocAcKey });
}

test('a cancelled document gives back what was paid for the first one, and never more', async () => {
  givePaidBill();
  // The total is in whole currency units and the record in cents: -1250 asks for 125000 cents
  // where 1250 were paid.
  expect(await settlePayment(reopen(), { total: -1250, cancelledPayment })).toMatchObject({
    state: 'refused',
    message: 'card_refund_exceeds_payment',
  });
  expect(await settlePayment(reopen(), { total: -12.5 })).toMatchObject({ state: 'refused', message: 'card_payment_record_missing' });
  expect(await settlePayment(reopen(), { total: -12.5, cancelledPayment })).toMatchObject({ state: 'paid' });
  // Just one request: the two refusals above never reached the terminal. A refund has type 3, a
  // sale type 1.
  expect(requests).toMatchObject([{ transactionType: 3, sequenceNumber: 5, transactionAmount: -1250, additionalData: { guid: 'g' } }]);
});

test('when goods are exchanged for dearer ones, the customer pays the difference', async () => {
  givePaidBill();
  // The earlier payment matters only for money that goes back. A positive total is an ordinary
  // sale.
  expect(await settlePayment(reopen(), { total: 4.5, cancelledPayment })).toMatchObject({ state: 'paid' });
  expect(requests).toMatchObject([{ transactionType: 1, transactionAmount: 450 }]);
});

const saved = (paymentProviderResponse?: string, originPantheonAcKey = fromDocAcKey, quantity = -1) => {
  const line = { originPantheonAnNo: 1, quantity, price: 10, rebate1: 0, rebate2: 0, rebate3: 0, packQuantity: 0 };
  const documentType = company.store.row('DocumentType', { type: '3300' })?.id ?? 0;
  return saveMove({ documentType, originPantheonAcKey, items: [line], paymentProviderResponse });
};
/** The server has refused it, so it is a draft. */
const unsaved = () =>
  putText(localData().db, { context: 'generic_documents', key: 'first', isDeletable: false }, stored.replace('{', '{"uid":"first",'));

// The bill was paid with 1250. After 1250 has gone back, or 500 when 1250 more is wanted, the sum
// would be 2500 or 1750, so it is refused whatever the user would say. 500 and 500 make 1000,
// which fits, so he decides. A cancellation without a card response doesn't count towards the sum,
// but it does raise the question.
test.each<
  [string, first: number, keep: (response?: string) => Promise<unknown>, second: number, answer: boolean | undefined, expected: number[]]
>([
  ['all of it went back', -12.5, saved, -12.5, true, [-1250]],
  ['all of it went back, by a document that is only on this device', -12.5, unsaved, -12.5, true, [-1250]],
  ['a part went back, and the user wants that again', -5, saved, -5, true, [-500, -500]],
  ['a part went back, and the user had forgotten it', -5, saved, -5, false, [-500]],
  ['a part went back, and less than wanted is left', -5, saved, -12.5, true, [-500]],
  ['the customer may have got cash, and the user knows that it was not so', 0, saved, -12.5, true, [-1250]],
  ['the customer may have got cash, and the user does not know', 0, saved, -12.5, undefined, []],
])('a bill is cancelled a second time. The first time, %s', async (_, first, keep, second, answer, expected) => {
  givePaidBill();
  const unpaid = stored;
  // A first total of 0 stands for a cancellation without a card refund.
  const payment = first ? await settlePayment(reopen(), { total: first, cancelledPayment }) : undefined;
  await keep(payment?.state === 'paid' ? payment.response : undefined);
  // The second cancellation starts as a new draft that knows nothing of the first.
  stored = unpaid;
  answerWith(answer);
  await settlePayment(reopen(), { total: second, cancelledPayment });
  expect(charged).toEqual(expected);
});

test('what a customer has paid again after a refund goes back with the document that it was paid for', async () => {
  givePaidBill();
  const unpaid = stored;
  // Each call is a new cancellation of the same bill, begun from the unpaid draft.
  const settle = async (total: number, payment?: string) => {
    stored = unpaid;
    return settlePayment(reopen(), { total, cancelledPayment: payment });
  };
  const refund = await settle(-12.5, cancelledPayment);
  const cancellation = (await saved(refund.state === 'paid' ? refund.response : undefined)) ?? expect.fail();
  expect(await settle(-12.5, cancelledPayment)).toMatchObject({ state: 'refused', message: 'card_was_refunded' });
  // Cancels the cancellation: the piece goes out again, so the customer owes it once more. The
  // bill's own 1250 is still used up, but the refusal now points to the newer payment.
  await saved(undefined, cancellation, 1);
  expect(await settle(-12.5, cancelledPayment)).toMatchObject({ state: 'refused', message: 'customer_has_paid_again' });
  expect(charged).toEqual([-1250]);
});

test('when the server can’t say whether a bill was cancelled before, the user decides', async () => {
  givePaidBill();
  for (const answer of [false, true]) {
    // Without this answer `checkEarlierRefunds` can't tell whether money went back before, so it
    // leaves the decision to the user.
    loseAnswer('documentsLinkedToTHeMove');
    answerWith(answer);
    expect(await settlePayment(reopen(), { total: -12.5, cancelledPayment })).toMatchObject({ state: answer ? 'paid' : 'refused' });
  }
  expect(charged).toEqual([-1250]);
});

// The first token and one replacement make two. When that is refused as well, the try ends without
// a third.
test.each<[Behaviour[], string, number]>([
  [['refuses the token'], 'paid', 2],
  [['refuses the token', 'refuses the token'], 'refused', 2],
])('when the terminal %s, it gets a new one once', async (behaves, end, tokens) => {
  behaviours = behaves;
  expect(await settlePayment(reopen(), { total: 19.99 })).toMatchObject({ state: end });
  // The repeated request gets a number of its own, although it belongs to the same call.
  expect(new Set(requests.map(({ sequenceNumber }) => sequenceNumber)).size).toBe(2);
  expect(asked.filter((operation) => operation === 'getSoftPOS7PayIdToken')).toHaveLength(tokens);
});

test.each<[Functionality, total: number]>([
  ['ORDERS', 8.24],
  ['ORDERS', -8.24],
  ['WOEX', 8.24],
  ['APPROVALS', 8.24],
  ['APPROVALS', -8.24],
])('the card is charged for the bill, and not for its order or credit note: %s, %d', async (functionality, total) => {
  // Paid without a response: there was nothing to settle by card.
  expect(await settlePayment(reopen(functionality), { total })).toEqual({ state: 'paid' });
  expect(charged).toEqual([]);
});

test('without a terminal nothing is approved, and nothing is asked for what is paid in cash', async () => {
  cardTerminal.find = async () => undefined;
  expect(await settlePayment(reopen(), { total: 19.99 })).toEqual({ state: 'refused', message: 'no_card_terminal' });
  stored = JSON.stringify({ acPayMethodPaymentType: 'G' });
  expect(await settlePayment(reopen(), { total: 19.99 })).toEqual({ state: 'paid' });
  // Neither call reached the server: without a terminal no token is fetched.
  expect(asked).toEqual([]);
});

test('a document that replaces a paid one is paid already, unless its total has changed', async () => {
  const replacedPayment = '{"sequenceNumber":5,"transactionType":1,"transactionAmount":1999,"additionalData":{"guid":"g"}}';
  expect(await settlePayment(reopen(), { total: 19.99, replacedPayment })).toEqual({ state: 'paid', response: replacedPayment });
  // The replaced payment isn't refunded from here. With another total the document is just
  // refused.
  expect(await settlePayment(reopen(), { total: 25, replacedPayment })).toMatchObject({ state: 'refused' });
  expect(charged).toEqual([]);
});

test('three pieces for 12.50 come back one by one, each for 4.17: the last cent is not on the card, and the quantities are right', async () => {
  vi.stubGlobal('document', { documentElement: {} });
  // Sets a real language, so that the amounts in the message can be read. It stays set, so a test
  // that compares keys has to run before this one.
  await setLanguage('hr');
  givePaidBill();
  const unpaid = stored;
  // The user agrees to each question, so a refusal below comes from the sums and not from him.
  vi.mocked(confirm).mockResolvedValue(true);
  const giveBack = (total: number) => settlePayment(reopen(), { total, cancelledPayment });
  for (let piece = 0; piece < 2; piece++) {
    const refund = await giveBack(-4.17);
    await saved(refund.state === 'paid' ? refund.response : undefined);
    stored = unpaid;
  }
  // Two refunds of 417 make 834 and leave 416 of the 1250. The third would bring the sum to 1251,
  // one cent too many. One cent of rounding is allowed for each earlier refund, here two, so the
  // message speaks of the rest on the card and not of wrong quantities.
  expect(await giveBack(-4.17)).toEqual({
    state: 'refused',
    message: 'Na karticu treba vratiti 4,17 €, a od plaćenoga je ostalo samo 4,16 €. Odaberite drugi način plaćanja.',
  });
  // Two cents over is still within the rounding of two refunds. Three cents over, in the next
  // check, is not.
  expect(await giveBack(-4.18)).toMatchObject({ message: expect.stringContaining('Odaberite drugi način plaćanja') });
  expect(await giveBack(-4.19)).toMatchObject({ message: expect.stringContaining('Ispravite količine') });
  expect(charged).toEqual([-417, -417]);
});
