import { useState } from 'react';
import { byKey } from '../../text/texts.ts';

/** One filter of a list. `Values` are those of all its filters. */
export interface Filter<Value, Values, Variables> {
  /** Without it, the user doesn't see the filter. */
  label?: string;
  /** The filter's value until the user chooses one, and again when all filters are cleared. */
  default?: Value;
  /** The value as the user reads it. */
  text?: (value: Value) => string | null | undefined;
  /** Lets the user choose, and answers what is different then, also in other filters; nothing when they left without a choice. */
  choose?: (values: Values) => Choice<Values> | Promise<Choice<Values>>;
  /** The user sees it, but can't change it. */
  locked?: boolean;
  /** The filter always has a value: its default, when the user takes theirs back. */
  required?: boolean;
  /** The filter's part of the question to the server; `{}` when it is off. Conditions that several filters put into a `where` all hold. */
  condition: (value: Value, values: Values) => Partial<Variables>;
}

type Choice<Values> = Partial<Values> | undefined;

/** All filters of a list by their names, in the order in which the user sees them. Together they make the `Variables`. */
export type Filters<Values, Variables = object> = { readonly [Name in keyof Values]-?: Filter<Values[Name], Values, Variables> };

/** A filter as a row of the filter page. */
interface FilterRow {
  name: string;
  label: string;
  text: string;
  /** It narrows the list now. */
  isOn: boolean;
  choose?: () => Promise<void>;
  /** Takes the user's choice back. */
  clear?: () => void;
}

/** The filters as the search page takes them. */
export interface ChosenFilters {
  rows: FilterRow[];
  /** What the list leaves out whatever the user chooses, as a sentence. */
  limit?: string;
  isFiltered: boolean;
  /** All of them start anew; nothing when they stand as they started. */
  clear?: () => void;
}

/** The filters of a list while it is open: what is chosen, and the query variables that come of it. */
export function useFilters<Values extends object, Variables>(filters: Filters<Values, Variables>) {
  const [chosen, setChosen] = useState<Partial<Values>>({});
  const start = startValues(filters);
  const values = { ...start, ...chosen };
  // A filter that gets its default back goes with it again: tomorrow that may be another one.
  const isOwn = ([name, value]: [string, unknown]) => value !== start[name as keyof Values];
  const change = (changes: Partial<Values>) =>
    setChosen((before) => Object.fromEntries(Object.entries({ ...before, ...changes }).filter(isOwn)) as Partial<Values>);
  return { values, change, variables: conditions(filters, values), ...chosenFilters(filters, values, change) };
}

type AnyValues = Record<string, unknown>;

/** Filters of whatever kind: the types have seen to it that names and values belong together. */
const entries = (filters: object) => Object.entries(filters) as [string, Filter<unknown, AnyValues, object>][];

export const startValues = <Values>(filters: Filters<Values>) =>
  Object.fromEntries(entries(filters).map(([name, filter]) => [name, filter.default])) as Values;

export function conditions<Values extends object, Variables>(filters: Filters<Values, Variables>, values: Values): Variables {
  const asked = entries(filters).map(([name, { condition }]) => condition((values as AnyValues)[name], values as AnyValues) as Asked);
  const where = asked.flatMap((each) => each.where ?? []);
  return Object.assign({}, ...asked, where.length && { where: where.length > 1 ? { and: where } : where[0] });
}

/** The variables of one filter. */
interface Asked {
  where?: object;
}

export function chosenFilters<Values extends object>(
  filters: Filters<Values>,
  values: Values,
  change: (changes: Partial<Values>) => void,
): ChosenFilters {
  const set = change as (changes: AnyValues) => void;
  const all = entries(filters).map(([name, filter]) => {
    const value = (values as AnyValues)[name];
    return { name, filter, value, isDefault: isSame(value, filter.default) };
  });

  const row = ({ name, filter, value, isDefault }: (typeof all)[number]): FilterRow => {
    const { label = name, text = plainText, choose, locked, required } = filter;
    const mayClear = !locked && (required ? !isDefault : value != null);
    const shown = text(value) ?? '';
    return {
      name,
      label,
      text: shown,
      // An empty list of classes leaves the list as it is.
      isOn: value != null && value !== false && shown !== '',
      choose: choose && !locked ? async () => set((await choose(values as AnyValues)) ?? {}) : undefined,
      clear: mayClear ? () => set({ [name]: required ? filter.default : undefined }) : undefined,
    };
  };

  return {
    rows: all.filter(({ filter }) => filter.label).map(row),
    isFiltered: all.some(({ value }) => value != null),
    clear: all.every(({ isDefault }) => isDefault) ? undefined : () => change(startValues(filters)),
  };
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

const plainText = (value: unknown) => (typeof value === 'boolean' ? byKey(value ? 'yes' : 'no') : String(value ?? '-'));
