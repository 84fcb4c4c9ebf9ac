import { randomUUID } from 'node:crypto';
import { type Route, refuse } from '../core/domain.ts';
import type { ApplicationUser, CreateGenericDocumentFromAnotherDtoInput, EInvoiceDispatchDto, THeMove } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { deliver, halt, moveOn, progress } from '../einvoices/dispatches.ts';
import { enterMove } from './moveEntry.ts';

/** An invoice that goes to its buyer electronically is booked when its dispatch is committed: at once, later or never. */
export function enterEInvoice(store: Store, user: ApplicationUser, entry: CreateGenericDocumentFromAnotherDtoInput): THeMove | null {
  const { uID, originApplicationUserId, originCompanySettingsId } = entry;
  if (!uID || originApplicationUserId !== user.id || originCompanySettingsId !== user.companySettingsId)
    refuse('E-račun je poslan u ime drugog korisnika.', 'EINVOICE_ORIGIN_MISMATCH');
  // An invoice that wasn't issued may be tried again.
  store.remove('EInvoiceDispatchDto', { documentUid: uID, state: 'NOT_ISSUED' });
  if (!store.booksRepeats && store.row('EInvoiceDispatchDto', { documentUid: uID })) return null;
  const now = new Date().toISOString();
  const dispatch = store.insert('EInvoiceDispatchDto', {
    dispatchId: randomUUID(),
    documentUid: uID,
    originApplicationUserId,
    originCompanySettingsId,
    ...progress.AWAITING_COMMIT,
    createdAt: now,
    updatedAt: now,
    entry: JSON.stringify(entry),
  });
  return commit(store, dispatch);
}

function commit(store: Store, dispatch: EInvoiceDispatchDto): THeMove | null {
  const { at } = halt(store);
  if (at === 'NOT_ISSUED') moveOn(store, dispatch, at);
  if (at === 'NOT_ISSUED' || at === 'AWAITING_COMMIT') return null;
  const user = store.row('ApplicationUser', { id: dispatch.originApplicationUserId }) as ApplicationUser;
  const move = enterMove(store, user, JSON.parse(dispatch.entry ?? ''));
  moveOn(store, dispatch, 'AWAITING_PDF', { acKey: move.acKey, issuedAt: new Date().toISOString() });
  return move;
}

/** For tests, and for developers who want to see an invoice that waits or isn't issued. Those that waited go on as is said now. */
export const haltDispatches: Route = {
  open: true,
  async answer({ request, store }) {
    const { at = null, because = null } = (await request.json()) as { at?: EInvoiceDispatchDto['state'] | null; because?: string | null };
    store.transaction(() => {
      store.update('CompanySettings', { id: 1 }, { dispatchesHaltAt: at, dispatchesHaltBecause: because });
      for (const dispatch of store.rows('EInvoiceDispatchDto', { where: { state: 'AWAITING_COMMIT' } })) commit(store, dispatch);
      const underWay = { state: 'PROCESSING', artifactId: { neq: null } };
      for (const dispatch of store.rows('EInvoiceDispatchDto', { where: underWay })) deliver(store, dispatch);
    });
    return new Response(null, { status: 204 });
  },
};
