import { asksForMoney } from '../documents/documentTypes.ts';
import { functionalityGroup } from '../documents/functionalities.ts';
import { roundToCents } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { checkEarlierRefunds } from './earlierRefunds.ts';
import { type PaidDocument, type Payment, refused, unlessDeviceRefuses } from './paidDocument.ts';
import { refundablePayment, refundBecauseChanged } from './refund.ts';
import { paidAmount } from './terminalMessages.ts';
import { findOutEarlier, money, transact } from './transaction.ts';

/** The amount that the customer owes. */
interface Due {
  /** The document's total, negative when the customer gets money back. */
  total: number;
  /** For money that goes back: what the terminal said when the cancelled document was paid (its `paymentResponse`). */
  cancelledPayment?: string | null;
  /** The same of a document that this one replaces: it is paid already. */
  replacedPayment?: string | null;
}

/**
 * Sees to it that the customer has paid exactly this by card, or nothing when the document isn't paid by card. Call it at each conclusion: an
 * earlier payment counts, and one that no longer fits is refunded first, after a question.
 */
export const settlePayment = (document: PaidDocument, { total, cancelledPayment, replacedPayment }: Due): Promise<Payment> =>
  unlessDeviceRefuses(async () => {
    const unclear = await findOutEarlier(document);
    if (unclear) return unclear;
    const { type } = document;
    const draft = document.now();
    const amount = isPaidByCard(document) ? Math.round(roundToCents(total) * 100) : 0;
    if (replacedPayment) {
      const before = paidAmount(replacedPayment);
      const isSame = before === amount;
      return isSame
        ? { state: 'paid', response: replacedPayment }
        : refused(byKey('replaced_document_was_paid', money({ amount: before })));
    }
    const paid = draft.cardPayment?.paid;
    if (paid?.amount === amount) {
      await document.keep();
      return { state: 'paid', response: paid.response };
    }
    if (amount && type.cardPaymentProvider !== 'SOFT_POS7_PAY_ERSTE')
      return refused(byKey('unknown_functionality_try_upgrading_the_application', type.cardPaymentProvider));
    const earlier = amount < 0 ? refundablePayment(draft, amount, cancelledPayment) : undefined;
    if (earlier && 'refusal' in earlier) return refused(byKey(earlier.refusal, ...(earlier.values ?? [])));
    const refusal = earlier && (await checkEarlierRefunds(document.now(), amount, { ...earlier, record: cancelledPayment ?? '' }));
    if (refusal) return refusal;
    if (paid) {
      const undone = await refundBecauseChanged(document, paid, amount);
      if (undone.state !== 'paid') return undone;
    }
    if (!amount) {
      // So `takeLate` tells the user of a card that is charged from now on.
      document.change({ cardPayment: {} });
      return { state: 'paid' };
    }
    return transact(document, amount, earlier);
  });

/** Orders and production orders say how the goods will be paid: the card is charged for the bill that is made of them. */
export const isPaidByCard = ({ type, now }: Pick<PaidDocument, 'type' | 'now'>) =>
  functionalityGroup(type) === 'Move' &&
  asksForMoney(type) &&
  !!type.cardPaymentProvider &&
  type.cardPaymentProvider !== 'NONE' &&
  now().acPayMethodPaymentType === 'K';
