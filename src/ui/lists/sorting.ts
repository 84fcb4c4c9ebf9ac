import { useState } from 'react';
import { byKey, type TextKey } from '../../text/texts.ts';

export interface SortOrder<Field> {
  /** Without one, the order is the server's own. */
  field?: Field;
  descending: boolean;
}

/** The order as the search page takes it. */
export interface ChosenOrder {
  rows: { label: string; direction?: 'ascending' | 'descending'; choose: () => void }[];
  /** Back to what the list started with; nothing while it stands so. */
  clear?: () => void;
}

/** Fields that a newer server may have and this app doesn't know are never offered. */
type Known<Field extends string> = Exclude<Field, '%future added value'>;

/** The order of a list while it is open, and the query variables that come of it. `nameOf` gives a field another name than its label's text. */
export function useSorting<Field extends string>(
  labels: Record<Known<Field>, TextKey>,
  start: SortOrder<Known<Field>>,
  nameOf: (label: TextKey) => string = byKey,
) {
  const [order, setOrder] = useState(start);
  const rows: ChosenOrder['rows'] = Object.entries<TextKey>(labels).map(([name, label]) => {
    const field = name as Known<Field>;
    return { label: nameOf(label), direction: directionOf(order, field), choose: () => setOrder(withTappedField(order, field)) };
  });
  return {
    rows,
    clear: order.field === start.field && order.descending === start.descending ? undefined : () => setOrder(start),
    variables: { sortField: order.field, sortDescending: order.descending },
  };
}

function directionOf<Field>({ field, descending }: SortOrder<Field>, asked: Field) {
  if (field === asked) return descending ? 'descending' : 'ascending';
}

/** The order of a list after a tap on a field: the one by which it is sorted turns its direction, another one starts ascending. */
export const withTappedField = <Field>(order: SortOrder<Field>, field: Field): SortOrder<Field> => ({
  field,
  descending: order.field === field && !order.descending,
});
