/*
 * Fetches the ways to pay and to deliver for a document type. Both go through offlineOrGraphql,
 * which gets the online query as a callback, and both drop the null entries from the answer.
 */
import { codebookQuery, offlineOrGraphql } from '../codebooks/codebookQuery.ts';
import { type QueryOptions, toldByCaller } from '../server/handled.ts';
import type { THeSetDelMetsQuery as DeliveryAnswer, THeSetPayMetsQuery as PaymentAnswer } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType } from '../session/user.ts';
import { THeSetDelMetsQuery, THeSetPayMetsQuery } from './methods.generated.ts';

/**
 * The server's lists and their entries may be null; these types name an entry that is there, as
 * withoutNulls leaves it.
 */
export type PayMethod = NonNullable<NonNullable<PaymentAnswer['tHeSetPayMets']>[number]>;
export type DeliveryMethod = NonNullable<NonNullable<DeliveryAnswer['tHeSetDelMet']>[number]>;

/** The ways to pay that a point of sale offers. */
export const payMethods = (type: DocumentType | undefined, options?: QueryOptions): Promise<PayMethod[]> =>
  offlineOrGraphql(type, async (type) => {
    // The caller's options are spread last, so they win over toldByCaller where both set the same
    // one.
    const { tHeSetPayMets } = await codebookQuery(THeSetPayMetsQuery, {}, type, { ...toldByCaller, ...options });
    return withoutNulls(tHeSetPayMets);
  });

export const deliveryMethods = (type: DocumentType | undefined): Promise<DeliveryMethod[]> =>
  offlineOrGraphql(type, async (type) => {
    const { tHeSetDelMet } = await codebookQuery(THeSetDelMetsQuery, {}, type, toldByCaller);
    return withoutNulls(tHeSetDelMet);
  });
