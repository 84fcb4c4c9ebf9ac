import { roundToCents } from '../../text/round.ts';

interface Party {
  name: string;
  address: string;
  /** Post code and place. */
  place: string;
}

interface Payment {
  payer: Party;
  recipient: Party;
  amount: number;
  iban: string;
  reference: string;
  description: string;
  currency?: string;
}

/** The text of the barcode with which a bank's app fills in a payment slip (HUB3). A refund has none. */
export function paymentSlipText({ payer, recipient, amount, iban, reference, description, currency = 'EUR' }: Payment) {
  if (amount < 0) return;
  const cents = roundToCents(amount).toFixed(2).replace('.', '');
  const lines: [value: string, length: number][] = [
    ['HRVHUB30', 8],
    [currency, 3],
    [cents.padStart(15, '0'), 15],
    [payer.name, 30],
    [payer.address, 27],
    [withoutCountry(payer.place), 27],
    [recipient.name, 25],
    [recipient.address, 25],
    [withoutCountry(recipient.place), 27],
    [iban.replace(/\s/g, ''), 21],
    ['HR00', 4],
    [reference, 22],
    ['COST', 4],
    [description, 35],
  ];
  return lines.map(([value, length]) => `${oneLine(value).slice(0, length)}\n`).join('');
}

const withoutCountry = (place: string) => place.replaceAll('HR-', '');

/** The bank's app finds each value by its line. */
const oneLine = (value: string) => value.replace(/[\r\n]+/g, ' ').trim();
