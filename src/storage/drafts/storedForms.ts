import { isDate } from '../../text/dates.ts';
import { isRecord } from '../../text/records/isRecord.ts';

/**
 * How a value stands in a stored draft. Drafts are the one place where the app checks what it reads: they may be years old, and were perhaps
 * written by another version or restored from a backup.
 */
export interface StoredForm<T> {
  read(stored: unknown): T;
  write(value: T): unknown;
  /** Answers the value of a record that lacks it, or fails. Without this function the value may be missing. */
  whenMissing?(): T;
}

type FormOf<T, K extends keyof T> = undefined extends T[K] ? StoredForm<NonNullable<T[K]>> : StoredForm<T[K]> & { whenMissing(): T[K] };

/** A form for each value of a record, in the order in which they are written. */
export type Fields<T> = { readonly [K in keyof T]-?: FormOf<T, K> };

/** Something in a stored draft isn't what it should be, told with its place: "items.0.quantity is not a number". */
class Damage extends Error {
  readonly place: string;
  readonly reason: string;

  constructor(reason: string, place = '') {
    super(`${place} ${reason}`.trim());
    this.place = place;
    this.reason = reason;
  }
}

const plain = <T>(is: (stored: unknown) => boolean, what: string): StoredForm<T> => ({
  read(stored) {
    if (!is(stored)) throw new Damage(`is not ${what}`);
    return stored as T;
  },
  write: (value) => value,
});

export const text = plain<string>((stored) => typeof stored === 'string', 'a text');
export const flag = plain<boolean>((stored) => typeof stored === 'boolean', 'true or false');
export const number = plain<number>(Number.isFinite, 'a number');
export const integer = plain<number>(Number.isInteger, 'a whole number');
/** A whole number. Some were stored with decimals. */
export const whole: StoredForm<number> = { ...number, read: (stored) => Math.trunc(number.read(stored)) };

export const date = plain<string>(isDate, 'a date');

/** An object that is taken over as it is: a record of the server, or values whose names only the company knows. */
export const object = <T extends object>() => plain<T>(isRecord, 'an object');

const named = object<Record<string, unknown>>();
const array = plain<unknown[]>(Array.isArray, 'a list');

export const list = <T>(form: StoredForm<T>): StoredForm<T[]> => ({
  read: (stored) => array.read(stored).map((entry, index) => within(String(index), () => form.read(entry))),
  write: (values) => values.map(form.write),
});

/** An object that is a list of named entries. */
export const entries = <T>(form: StoredForm<T>): StoredForm<[name: string, value: T][]> => ({
  read: (stored) => Object.entries(named.read(stored)).map(([name, value]) => [name, within(name, () => form.read(value))]),
  write: (values) => Object.fromEntries(values.map(([name, value]) => [name, form.write(value)])),
});

/** A list whose places have meanings of their own; what is absent stands there as null. */
export const tuple = <T extends unknown[]>(...forms: { [I in keyof T]: StoredForm<T[I]> }): StoredForm<Partial<T>> => ({
  read(stored) {
    const found = array.read(stored);
    if (found.length < forms.length) throw new Damage(`has ${found.length} values instead of ${forms.length}`);
    return forms.map((form, index) => within(String(index), () => orNull(form).read(found[index]))) as Partial<T>;
  },
  write: (values) => forms.map((form, index) => orNull(form).write(values[index])),
});

export const needed = <T>(form: StoredForm<T>) => ({
  ...form,
  whenMissing(): T {
    throw new Damage('is missing');
  },
});

export const withDefault = <T>(form: StoredForm<T>, whenMissing: () => T) => ({ ...form, whenMissing });

export function record<T extends object>(fields: Fields<T>): StoredForm<T> {
  const forms = Object.entries<StoredForm<unknown>>(fields as Record<string, StoredForm<unknown>>);
  return {
    read(stored) {
      const found = named.read(stored);
      const values = forms.map(([name, form]) => [name, within(name, () => readOrMissing(form, found[name]))] as const);
      return Object.fromEntries(values.filter(([, value]) => value !== undefined)) as T;
    },
    write(record) {
      const values = forms.map(([name, form]) => [name, orNull(form).write(record[name as keyof T])] as const);
      return Object.fromEntries(values.filter(([, value]) => value !== null));
    },
  };
}

const readOrMissing = (form: StoredForm<unknown>, stored: unknown) => (stored == null ? form.whenMissing?.() : form.read(stored));

/** A value of a list with gaps: what is absent stands there as null. */
export const orNull = <T>({ read, write }: StoredForm<T>): StoredForm<T | null | undefined> => ({
  read: (stored) => (stored == null ? undefined : read(stored)),
  write: (value) => (value == null ? null : write(value)),
});

type Numbers<T> = { readonly [K in keyof T as T[K] extends number ? K : never]: 0 };

/** A record of the server, with zero for the numbers that it didn't have yet when the draft was stored. */
export const withNumbers = <T extends object>(numbers: Numbers<T>): StoredForm<T> => ({
  ...object<T>(),
  read(stored) {
    const found = named.read(stored);
    const missing = Object.entries(numbers).filter(([name]) => found[name] == null);
    return { ...found, ...Object.fromEntries(missing) } as T;
  },
});

function within<T>(name: string, read: () => T): T {
  try {
    return read();
  } catch (error) {
    if (!(error instanceof Damage)) throw error;
    throw new Damage(error.reason, error.place ? `${name}.${error.place}` : name);
  }
}
