import { integer, needed, record, type StoredForm, text } from '../../storage/drafts/storedForms.ts';

/** Something that the card terminal was asked for. The terminal knows it by its number. */
export interface CardTransaction {
  readonly number: number;
  /** In cents. What goes back to the customer is negative, as the total of the document that says so. */
  readonly amount: number;
  /** When it was asked, as the terminal writes times. */
  readonly time: string;
}

/**
 * The outcome of a draft's card payment. It stays with the draft until the server has the document: nobody may be charged twice because the
 * app ended or an answer got lost.
 */
export interface CardPayment {
  /** The customer has paid it, or has got it back; with what the terminal said. */
  readonly paid?: CardTransaction & { readonly response: string };
  /** Nobody knows yet what became of it. Beside `paid`, it takes that back. */
  readonly asked?: CardTransaction;
}

const transaction = { number: needed(integer), amount: needed(integer), time: needed(text) };

const filled = record<CardPayment>({
  paid: record<NonNullable<CardPayment['paid']>>({ ...transaction, response: needed(text) }),
  asked: record<CardTransaction>(transaction),
});

/** An empty one is never stored: with a card payment no draft can be deleted. */
export const cardPaymentForm: StoredForm<CardPayment> = {
  ...filled,
  write: (payment) => (payment.paid || payment.asked ? filled.write(payment) : null),
};
