import type { CardTransaction } from '../documents/drafts/cardPayment.ts';
import { formatDateAs } from '../text/datePattern.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { isRecord } from '../text/records/isRecord.ts';
import type { Refusal } from '../text/refusal.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import type { Merchant } from './merchant.ts';

// Messages to the card terminal and its answers. Names and order of the values are the terminal's.

interface SoftposMakePaymentRequest {
  partnerID: string;
  merchantTaxID: string;
  senderAppID: string;
  version: string;
  ecrID: number;
  sequenceNumber: number;
  /** 1 takes money, 3 gives it back. */
  transactionType: number;
  /** In cents. */
  transactionAmount: number;
  /** The euro's number in ISO 4217. */
  amountCurrency: number;
  timestamp: string;
  idToken: string;
  additionalData: { guid: string };
}

export const timeOfRequest = (now: Date) => formatDateAs(now, 'yyyy-MM-dd HH:mm:ss,SSS');

/** The question to the card terminal, to take money or to give it back. `guid` names the payment that is given back. */
export const paymentRequest = (
  { number, amount, time }: CardTransaction,
  { taxNumber, packageName, identifier }: Merchant,
  idToken: string,
  guid = '',
): SoftposMakePaymentRequest => ({
  partnerID: import.meta.env?.VITE_CARD_PARTNER_ID?.trim() || '7P0000000000001',
  merchantTaxID: taxNumber,
  senderAppID: packageName,
  version: '2.3',
  ecrID: numberOfDevice(identifier),
  sequenceNumber: number,
  transactionType: typeOf(amount),
  transactionAmount: amount,
  amountCurrency: 978,
  timestamp: time,
  idToken,
  additionalData: { guid },
});

const typeOf = (amount: number) => (amount < 0 ? 3 : 1);

/** The terminal wants a whole number that stays the same for a device. */
const numberOfDevice = (identifier: string) =>
  Math.abs([...identifier].reduce((hash, letter) => (Math.imul(hash, 31) + (letter.codePointAt(0) ?? 0)) | 0, 7));

/** An answer in which nothing stands. */
const emptyResponse = {
  partnerID: '',
  senderAppID: '',
  version: '',
  ecrID: 0,
  sequenceNumber: 0,
  transactionType: 0,
  transactionAmount: 0,
  amountCurrency: 0,
  timestamp: '',
  /** 0 when it went well, 2 when somebody broke it off. */
  actionResult: -1,
};

const emptyDetails = {
  responseCode: null,
  traceNumber: null,
  authorizationCode: null,
  rrn: null,
  merchantID: null,
  terminalID: null,
  settlementDate: null,
  cardNumber: null,
  cardType: null,
  cardApplicationName: null,
  aid: null,
  pinAuthentication: null,
  transactionCryptogram: null,
  tsi: null,
  installmentSaleDetails: null,
  guid: null,
};

type SoftposPaymentResponse = typeof emptyResponse & {
  additionalData?: Record<keyof typeof emptyDetails, string | number | null>;
};

type Json = Record<string, unknown>;

const asObject = (value: unknown): Json | undefined => (isRecord(value) ? value : undefined);

/** All values of `empty`, in its order, with what is known of them. */
const filled = <T extends object>(empty: T, known: Json) =>
  Object.fromEntries(Object.entries(empty).map(([name, nothing]) => [name, known[name] ?? nothing])) as T;

/** The terminal's answer about a transaction, in the form in which the server gets it; nothing when it can't be read. */
export function readResponse(text: string): SoftposPaymentResponse | undefined {
  const answered = parsed(text);
  if (!answered) return;
  const details = asObject(answered.additionalData);
  const responseCode = details?.responseCode == null ? null : String(details.responseCode);
  return {
    ...filled(emptyResponse, answered),
    ...(details && { additionalData: { ...filled(emptyDetails, details), responseCode } }),
  };
}

function parsed(text: string): Json | undefined {
  try {
    return asObject(JSON.parse(text));
  } catch {
    return;
  }
}

/** The end of a transaction, once somebody knows it. */
export type TransactionOutcome =
  | { isApproved: true; response: string }
  /** The card was not charged; the message tells the user why. */
  | { isApproved: false; message: string; isTokenRefused?: boolean };

/** The end of a transaction, by the terminal's answer; nothing when that doesn't say. */
export function outcomeOf(response: SoftposPaymentResponse | undefined): TransactionOutcome | undefined {
  const { actionResult = -1, additionalData } = response ?? {};
  const code = String(additionalData?.responseCode ?? '');
  if (actionResult === 0 && code === '000') return { isApproved: true, response: JSON.stringify(response) };
  if (!code && actionResult <= 0) return;
  const refused = (key: TextKey) => ({ isApproved: false as const, message: byKey(key, `${code}: ${byKey(reasonOf(code))}`) });
  if (actionResult === 2 || code === '904') return refused('_softpos_user_aborted');
  if (code === '905' || code === '908') return { ...refused('_softpos_token_invalid'), isTokenRefused: true };
  return refused('_softpos_card_declined');
}

/** The codes for which there is a text: 000, 103 to 113, 902 to 911. */
const explained = /^(000|10[3-9]|11[0-3]|90[2-9]|91[01])$/;

const reasonOf = (code: string) => (explained.test(code) ? `softpos_${code}` : 'softpos_unknown') as TextKey;

/** For a transaction of which only the user knows that it went well: what the terminal would say, as far as we know it. */
export const approvedByUser = ({ number, amount, time }: CardTransaction): TransactionOutcome => ({
  isApproved: true,
  response: JSON.stringify({
    ...emptyResponse,
    sequenceNumber: number,
    transactionType: typeOf(amount),
    transactionAmount: amount,
    amountCurrency: 978,
    timestamp: time,
  }),
});

/** Whether an answer is the one to this request, as far as it says: a terminal may repeat what it said of the sale before. */
export const answers = (
  { sequenceNumber, transactionAmount, transactionType }: SoftposPaymentResponse,
  { number, amount }: CardTransaction,
): boolean =>
  (wholeNumber(sequenceNumber) || number) === number &&
  Math.abs(wholeNumber(transactionAmount) || amount) === Math.abs(amount) &&
  (wholeNumber(transactionType) || typeOf(amount)) === typeOf(amount);

/** In milliseconds. Nobody stands at a terminal for longer. */
const longestTransaction = 15 * 60_000;

/** Whether the terminal speaks of this transaction. Numbers alone don't tell: they begin anew when the app's data are deleted. */
export function isAbout({ sequenceNumber, transactionAmount, timestamp }: SoftposPaymentResponse, asked: CardTransaction): boolean {
  if (sequenceNumber !== asked.number || Math.abs(transactionAmount) !== Math.abs(asked.amount)) return false;
  // Some clocks know no parts of a second.
  const earliest = Math.floor(timeOf(asked.time) / 1000) * 1000;
  const time = timeOf(timestamp);
  return time >= earliest && time <= earliest + longestTransaction;
}

function timeOf(timestamp: string): number {
  const text = timestamp.replace(',', '.');
  return isDate(text) ? readDateTime(text).getTime() : Number.NaN;
}

/** The marks of a payment by which the terminal gives it back. */
export interface EarlierPayment {
  number: number;
  guid: string;
}

/** In cents, from what the terminal said when a document was paid; negative when money went back. */
export function paidAmount(record: string): number {
  const { transactionAmount = 0, transactionType } = readResponse(record) ?? {};
  return transactionType === typeOf(-1) ? -Math.abs(transactionAmount) : transactionAmount;
}

/** Whether the terminal gave back this payment then, as far as it says: a refund has the number of what it gives back. */
export function isRefundOf(record: string, { number }: Pick<EarlierPayment, 'number'>): boolean {
  return paidAmount(record) < 0 && (wholeNumber(readResponse(record)?.sequenceNumber) || number) === number;
}

/** The marks of an earlier payment, read from the terminal's answer of that time; or why the payment can't be given back with it. */
export function earlierPayment(record: string | null | undefined): EarlierPayment | Refusal {
  if (!record?.trim()) return { refusal: 'card_payment_record_missing' };
  const payment = parsed(record);
  if (!payment) return { refusal: 'card_payment_record_invalid' };
  const guid = asObject(payment.additionalData)?.guid;
  if (typeof guid === 'string' && !guid.trim()) return { refusal: 'card_payment_guid_missing' };
  const number = wholeNumber(payment.sequenceNumber);
  if (number === undefined) return { refusal: 'card_payment_number_missing' };
  return { number, guid: typeof guid === 'string' ? guid : '' };
}

function wholeNumber(value: unknown): number | undefined {
  if (typeof value === 'number') return Math.trunc(value);
  return typeof value === 'string' && /^[+-]?\d+$/.test(value.trim()) ? Number(value) : undefined;
}
