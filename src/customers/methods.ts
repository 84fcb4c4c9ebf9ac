import { handledQuery } from '../server/handled.ts';
import type { THeSetDelMetsQuery as DeliveryAnswer, THeSetPayMetsQuery as PaymentAnswer } from '../server/types.generated.ts';
import { THeSetDelMetsQuery, THeSetPayMetsQuery } from './methods.generated.ts';

export type PayMethod = NonNullable<NonNullable<PaymentAnswer['tHeSetPayMets']>[number]>;
export type DeliveryMethod = NonNullable<NonNullable<DeliveryAnswer['tHeSetDelMet']>[number]>;

/** The ways to pay that a point of sale offers. */
export async function payMethods({ hideLoading = false } = {}): Promise<PayMethod[]> {
  const { tHeSetPayMets } = await handledQuery(THeSetPayMetsQuery, {}, { silentErrorHandling: true, hideLoading });
  return tHeSetPayMets?.filter((method) => method !== null) ?? [];
}

export async function deliveryMethods({ hideLoading = false } = {}): Promise<DeliveryMethod[]> {
  const { tHeSetDelMet } = await handledQuery(THeSetDelMetsQuery, {}, { silentErrorHandling: true, hideLoading });
  return tHeSetDelMet?.filter((method) => method !== null) ?? [];
}
