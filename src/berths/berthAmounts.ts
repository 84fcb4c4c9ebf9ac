import type { BerthLine } from '../documents/drafts/berthDraft.ts';
import { combinedRebate } from '../documents/prices/lineAmounts.ts';
import { firstNonZero, roundToSensible } from '../text/round.ts';

/** The amounts of a line of a berth invoice. Nothing but the rebate is rounded: the screen and the ticket show cents. */
export function berthAmounts({ service, entered }: Pick<BerthLine, 'service' | 'entered'>) {
  const { quantity = 0, anPrice, rebate1 = 0, rebate2 = 0, rebate3 = 0 } = entered ?? {};
  const { anRtprice, anVAT = 0, anExcise = 0, anExciseP = 0, anExcisePercent } = service ?? {};
  const rebate = combinedRebate(rebate1, rebate2, rebate3);
  const price = firstNonZero(anPrice, anRtprice);
  const basePrice = price - (price * roundToSensible(rebate)) / 100;
  const vat = (basePrice * anVAT) / 100;
  const total = basePrice + vat;
  const excise = anExcise + (basePrice * anExciseP) / 100;
  const amount = total * quantity;
  const fixedFee = fixedFeeOf(service);
  return {
    /** All rebates together, in percent. */
    rebate,
    unit: { basePrice, vat, total, excise },
    line: {
      basePrice: basePrice * quantity,
      total: anExcisePercent ? amount + (amount * anExcisePercent) / 100 : amount + fixedFee,
      excise: fixedFee || excise * quantity,
    },
  };
}

/** The port's fee is a share of the line's amount, or else one sum, which is the whole line's excise however many pieces it has. */
export const fixedFeeOf = (service: BerthLine['service']): number => (service?.anExcisePercent ? 0 : (service?.anExciseValue ?? 0));
