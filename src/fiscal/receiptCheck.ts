import { zagrebTime } from '../text/companyDays.ts';
import { roundToCents, roundToSensible } from '../text/round.ts';

const taxAuthority = import.meta.env?.VITE_RECEIPT_CHECK_SERVER || 'https://porezna.gov.hr';

const jirForm = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;
const zkiForm = /^[0-9a-f]{32}$/;

interface FiscalBill {
  /** The tax authority's identifier of the bill. */
  jir: string | null | undefined;
  /** The issuer's protective code, which stands in for it until it is known. */
  zki: string | null | undefined;
  issuedAt: Date;
  amount: number;
}

/** The text of a bill's QR code, with which a buyer looks it up at the tax authority. */
export function receiptCheckAddress({ jir, zki, issuedAt, amount }: FiscalBill): string {
  const [authorityCode, issuerCode] = [jir, zki].map((code) => code?.trim().toLowerCase() ?? '') as [string, string];
  const identifier = jirForm.test(authorityCode) ? `jir=${authorityCode}&` : zkiForm.test(issuerCode) ? `zki=${issuerCode}&` : '';
  const { year, month, day, hour, minute } = zagrebTime(issuedAt);
  const cents = roundToSensible(roundToCents(amount) * 100, 0);
  return `${taxAuthority}/rn?${identifier}datv=${year}${month}${day}_${hour}${minute}&izn=${cents}`;
}
