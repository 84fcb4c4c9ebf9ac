import type { Seeding } from '../core/domain.ts';
import { numberIn } from '../documents/documentKeys.ts';
import { documentTypes } from '../session/documentTypes.ts';

/** The tax office has got all invoices but the latest, for which it didn't answer; it isn't told of those paid into the account. */
export function seedFiscalData({ store, random }: Seeding) {
  const paidIntoAccount = new Set(store.rows('THeSetPayMet', { where: { acFiscalGroup: 'T' } }).map(({ acPayMethod }) => acPayMethod));
  for (const { type, mustFiscalize, acWorkPlace, acFiscalDevice } of documentTypes) {
    if (!mustFiscalize) continue;
    const sold = store.rows('THeMove', { where: { acDocType: type }, order: { acKey: 'DESC' } });
    const reported = sold.filter(({ acPayMethod }) => !paidIntoAccount.has(acPayMethod));
    const waiting = reported.slice(0, 2).map(({ acKey }) => acKey);
    const accepted = new Set(reported.slice(2).map(({ acKey }) => acKey));
    store.insertAll(
      'VHeMoveFiscalisation',
      sold.map(({ acKey }) => ({
        acKey,
        acHrfiskalNumber: `${numberIn(acKey)}/${acWorkPlace}/${acFiscalDevice}`,
        acZik: random.uuid().replaceAll('-', ''),
        acJir: accepted.has(acKey) ? random.uuid() : null,
        acError: waiting.includes(acKey) ? 'Porezna uprava ne odgovara.' : null,
      })),
    );
    const queues = store.rows('DocumentType', { where: { type } });
    store.insertAll(
      'FiscalizationQueueEntry',
      queues.flatMap(({ id }) => waiting.map((acKey) => ({ acKey, documentTypeId: id, fiscalized: false }))),
    );
  }
}

/** The answers of the bank's app to the cards that were read in the shop. */
export function seedCardPayments({ store, random }: Seeding) {
  const paidByCard = store.rows('THeMove', { where: { acDocType: '3100', acPayMethod: '2' } });
  store.insertAll(
    'THeMovePaymentRecord',
    paidByCard.map(({ acKey, anForPay }) => {
      const card = { cardNumber: `************${random.between(1000, 9999)}`, cardType: 'Visa' };
      const payment = {
        version: '2.3',
        transactionType: 1,
        transactionAmount: Math.round(anForPay * 100),
        amountCurrency: 978,
        actionResult: 0,
      };
      const additionalData = { responseCode: '000', ...card, guid: random.uuid() };
      return { tHeMoveAcKey: acKey, paymentResponse: JSON.stringify({ ...payment, additionalData }) };
    }),
  );
}
