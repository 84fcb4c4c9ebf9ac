import { SingleTHeSetSubjQuery } from '../customers/customers.generated.ts';
import { payMethods } from '../customers/methods.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { VOPSetDeptsQuery, VOPSetItemCategsQuery, VOPSetItemsQuery } from './codebooks.generated.ts';
import { endCustomer } from './issuedInvoice.ts';

/** So that an invoice can be begun without a connection, the session knows what its clerk chooses from, as it was when the last one was begun. */
export async function learnOffers(): Promise<void> {
  const options = { ...unnoticed, forSession: true };
  await Promise.all([
    payMethods(undefined, options),
    handledQuery(VOPSetDeptsQuery, {}, options),
    handledQuery(SingleTHeSetSubjQuery, { acSubject: endCustomer }, options),
    handledQuery(VOPSetItemCategsQuery, {}, options),
    handledQuery(VOPSetItemsQuery, {}, options),
  ]);
}
