/*
 * Checks how requests to the card terminal are built and how its answers are read, with fixed
 * texts and no terminal. Answers go through `readResponse` first, which fills gaps with empty
 * values, and the functions that judge an outcome or match an answer to a request work on that
 * result. `earlierPayment` is the exception: it reads the stored text itself, so a missing number
 * stays distinct from 0.
 */
import { expect, test } from 'vitest';
import { answers, earlierPayment, isAbout, outcomeOf, paymentRequest, readResponse } from './terminalMessages.ts';

/**
 * In cents, and with a comma before the milliseconds. The tables of times below depend on this
 * moment.
 */
const asked = { number: 17, amount: 1999, time: '2026-03-02 08:16:00,250' };

test('a payment is asked for in the terminal’s own words', () => {
  const merchant = { taxNumber: '12345678903', packageName: 'app', identifier: 'a-phone' };
  // Compared as entries because `toEqual` ignores the order of an object's keys, and the order of
  // the values is part of the message.
  expect(Object.entries(paymentRequest(asked, merchant, 'token'))).toEqual([
    ['partnerID', '7P0000000000001'],
    ['merchantTaxID', '12345678903'],
    ['senderAppID', 'app'],
    ['version', '2.3'],
    ['ecrID', expect.any(Number)],
    ['sequenceNumber', 17],
    ['transactionType', 1],
    ['transactionAmount', 1999],
    ['amountCurrency', 978],
    ['timestamp', '2026-03-02 08:16:00,250'],
    ['idToken', 'token'],
    ['additionalData', { guid: '' }],
  ]);
  expect(paymentRequest({ ...asked, amount: -1999 }, merchant, 'token', 'g')).toMatchObject({
    transactionType: 3,
    transactionAmount: -1999,
    additionalData: { guid: 'g' },
  });
});

/**
 * `JSON.stringify` drops undefined values, so `answer()` yields `{"additionalData":{}}`, which is
 * read as result -1 without a code.
 */
const answer = (actionResult?: number, responseCode?: unknown) => JSON.stringify({ actionResult, additionalData: { responseCode } });

// Without a code, result 0 or less leaves the end open, while 1 is already a refusal. Codes 904,
// 905 and 908 decide the message even though the result is 1.
test.each([
  [answer(0, '000'), true],
  [answer(0, '001'), '_softpos_card_declined'],
  [answer(1, 109), '_softpos_card_declined'],
  [answer(1), '_softpos_card_declined'],
  [answer(2), '_softpos_user_aborted'],
  [answer(1, '904'), '_softpos_user_aborted'],
  [answer(1, '905'), '_softpos_token_invalid'],
  [answer(1, '908'), '_softpos_token_invalid'],
  [answer(0), undefined],
  [answer(), undefined],
  ['[]', undefined],
  ['Error', undefined],
])('%s ends a payment with %s', (text, end) => {
  const outcome = outcomeOf(readResponse(text));
  expect(outcome?.isApproved ? true : outcome?.message).toBe(end);
});

test('the server gets every value, also those that the terminal left out', () => {
  const outcome = outcomeOf(
    readResponse('{"additionalData":{"guid":"g","responseCode":"000","more":1},"actionResult":0,"sequenceNumber":17}'),
  );
  // The response is compared as text, so this also fixes the order: `guid` moves to the end, and
  // the unknown `more` is dropped.
  expect(outcome).toEqual({
    isApproved: true,
    response:
      '{"partnerID":"","senderAppID":"","version":"","ecrID":0,"sequenceNumber":17,"transactionType":0,"transactionAmount":0,"amountCurrency":0,' +
      '"timestamp":"","actionResult":0,"additionalData":{"responseCode":"000","traceNumber":null,"authorizationCode":null,"rrn":null,' +
      '"merchantID":null,"terminalID":null,"settlementDate":null,"cardNumber":null,"cardType":null,"cardApplicationName":null,"aid":null,' +
      '"pinAuthentication":null,"transactionCryptogram":null,"tsi":null,"installmentSaleDetails":null,"guid":"g"}}',
  });
});

// The window opens at the full second, 08:16:00,000, and closes 15 minutes later at 08:31:00,000.
// That admits a time without milliseconds; an empty one becomes NaN and fails both comparisons.
test.each([
  [17, 1999, '2026-03-02 08:16:00,250', true],
  [17, 1999, '2026-03-02T08:16:00', true],
  [17, 1999, '2026-03-02 08:19:12,000', true],
  [17, 1999, '2026-03-02 08:15:59,999', false],
  [17, 1999, '2026-03-02 08:40:00,000', false],
  [17, 1999, '', false],
  [18, 1999, '2026-03-02 08:16:00,250', false],
  [17, 999, '2026-03-02 08:16:00,250', false],
])('whether transaction %d of %d cents at "%s" is ours: %s', (sequenceNumber, transactionAmount, timestamp, expected) => {
  const last = readResponse(JSON.stringify({ sequenceNumber, transactionAmount, timestamp }));
  expect(last && isAbout(last, asked)).toBe(expected);
});

// A value left out is read as 0 and counts as agreeing, so `{}` passes. Amounts are compared
// without their sign; the type, 3 against 1, tells a refund from a sale.
test.each([
  ['{}', true],
  ['{"sequenceNumber":17,"transactionAmount":-1999,"transactionType":3}', true],
  ['{"sequenceNumber":16}', false],
  ['{"transactionAmount":1998}', false],
  ['{"sequenceNumber":17,"transactionAmount":1999,"transactionType":1}', false],
])('whether %s answers the refund of 1999 cents by transaction 17: %s', (text, expected) => {
  const response = readResponse(text);
  expect(response && answers(response, { ...asked, amount: -1999 })).toBe(expected);
});

// A blank `guid` is refused before the number is looked at, but one left out becomes an empty
// text. Numbers may come as digits in a text, and 17.5 is cut to 17.
test.each([
  [undefined, { refusal: 'card_payment_record_missing' }],
  [' ', { refusal: 'card_payment_record_missing' }],
  ['[1]', { refusal: 'card_payment_record_invalid' }],
  ['{"sequenceNumber":1,"additionalData":{"guid":" "}}', { refusal: 'card_payment_guid_missing' }],
  ['{"sequenceNumber":"x"}', { refusal: 'card_payment_number_missing' }],
  ['{"sequenceNumber":"17"}', { number: 17, guid: '' }],
  ['{"sequenceNumber":17.5,"additionalData":{"guid":"g"}}', { number: 17, guid: 'g' }],
])('from %j the terminal learns what to give back: %j', (record, expected) => {
  expect(earlierPayment(record)).toEqual(expected);
});
