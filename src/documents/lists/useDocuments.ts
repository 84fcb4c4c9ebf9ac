import { useEffect, useEffectEvent, useState } from 'react';
import type { Rows } from '../../server/rows.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { useFilters } from '../../ui/lists/filters.ts';
import { useSorting } from '../../ui/lists/sorting.ts';
import { findByNumber } from '../findByNumber.ts';
import { startingWith } from './filters.ts';
import type { DocumentKind, ListedDocument } from './kind.ts';
import { isForNobody, type ListInput, listing } from './listing.ts';

/** The documents that a list shows, as the user filters and sorts them. */
export function useDocuments<Row extends ListedDocument, Values extends object, Variables, Field extends string>(
  kind: DocumentKind<Row, Values, Variables, Field>,
  input: ListInput,
) {
  const [begun] = useState(() => listing(input, currentUser(), new Date()));
  const opened = { ...begun, now: useToday() };
  const filters = useFilters(startingWith(kind.filters(opened), input.picksKeyFor));
  // What can be filtered by is called the same where it is sorted by: the receiver of a transfer is no customer.
  const filterOf = (label: string) => filters.rows.find(({ name }) => label.endsWith(`.${name}`));
  const order = useSorting<Field>(kind.sortFields, kind.order(opened), (label) => filterOf(label)?.label ?? byKey(label));

  const askFirst = useEffectEvent(async () => {
    if (!input.to || input.picksKeyFor) return;
    for (const name of kind.askedFirst?.(opened) ?? []) await filters.rows.find((filter) => filter.name === name)?.choose?.();
  });
  useEffect(() => void askFirst(), []);

  const limits = kind.limits(opened);
  const { anUserIns } = limits as { anUserIns?: number | null };
  const variables = { ...limits, ...filters.variables, ...order.variables };
  return {
    list: { ...opened, modifierChar: kind.modifierChar?.(filters.values) },
    filters: { ...filters, limit: anUserIns ? byKey('others_documents_are_not_listed') : undefined },
    order,
    rows: isForNobody(variables, opened.user) ? ofNobody : findByNumber(kind.rows(variables)),
  };
}

/**
 * A moment of the present day, another one after midnight. A timer until then would stand still while the device sleeps. When it wakes up it may have no
 * connection yet: until then the list stays as it is, since an error would take its place.
 */
function useToday(): Date {
  const [today, setToday] = useState(() => new Date());
  useEffect(() => {
    const isToday = (day: Date) => day.toDateString() === new Date().toDateString();
    const look = () => setToday((before) => (navigator.onLine === false || isToday(before) ? before : new Date()));
    const timer = setInterval(look, 60_000);
    document.addEventListener('visibilitychange', look);
    window.addEventListener('online', look);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', look);
      window.removeEventListener('online', look);
    };
  }, []);
  return today;
}

const ofNobody: Rows<never> = {
  key: ['documents of nobody'],
  load: async () => {
    throw new Error(byKey('only_own_documents_but_unknown_to_erp'));
  },
};
