import type { EInvoiceDispatchDto } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';

const notSent = { exchange: 'NOT_ATTEMPTED', fiscalization: 'PENDING' } as const;

/** The states that this company's invoices go through, with the fields of a dispatch in each of them. */
export const progress = {
  AWAITING_COMMIT: { state: 'AWAITING_COMMIT', stage: 'COMMIT', ...notSent },
  AWAITING_PDF: { state: 'AWAITING_PDF', stage: 'PDF', ...notSent },
  PROCESSING: { state: 'PROCESSING', stage: 'PROVIDER_EXCHANGE', ...notSent },
  COMPLETED: { state: 'COMPLETED', stage: 'FISCALIZATION', exchange: 'ACCEPTED', fiscalization: 'CONFIRMED' },
  NOT_ISSUED: { state: 'NOT_ISSUED', stage: 'COMMIT', ...notSent },
} satisfies { [State in EInvoiceDispatchDto['state']]?: Partial<EInvoiceDispatchDto> & { state: State } };

/** The state in which invoices stay or end, when somebody wants to see that; otherwise they are issued at once. */
export function halt(store: Store) {
  const { dispatchesHaltAt, dispatchesHaltBecause } = store.row('CompanySettings', { id: 1 }) ?? {};
  return { at: dispatchesHaltAt, because: dispatchesHaltBecause };
}

export function moveOn(
  store: Store,
  { dispatchId }: EInvoiceDispatchDto,
  state: keyof typeof progress,
  more: Partial<EInvoiceDispatchDto> = {},
) {
  const updatedAt = new Date().toISOString();
  const reasonCode = state === 'NOT_ISSUED' ? (halt(store).because ?? 'BUYER_NOT_REGISTERED') : null;
  const fiscalizedAt = state === 'COMPLETED' ? updatedAt : null;
  return store.update('EInvoiceDispatchDto', { dispatchId }, { ...progress[state], ...more, reasonCode, fiscalizedAt, updatedAt });
}

/** An invoice that has its PDF goes to the buyer. */
export function deliver(store: Store, dispatch: EInvoiceDispatchDto, pdf: Partial<EInvoiceDispatchDto> = {}) {
  const { at } = halt(store);
  return moveOn(store, dispatch, at === 'PROCESSING' || at === 'NOT_ISSUED' ? at : 'COMPLETED', pdf);
}
