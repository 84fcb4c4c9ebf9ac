import type { Customer } from '../../customers/customer.ts';
import type { User } from '../../session/user.ts';
import { valueNamed } from '../../text/records/valueNamed.ts';
import { truthy } from '../../text/strings.ts';
import { toNumber } from '../../text/typed.ts';

// Parts of a goods move that is printed before the server has it, as the server would answer them.

/** The user as the clerk of a bill. The ERP keeps a clerk's names in one text, and may have filled it up with blanks. */
export function clerkOf({ pantheonUser }: Pick<User, 'pantheonUser'>) {
  const names = pantheonUser?.pantheonAcWorker?.split(/\s+/).filter(truthy) ?? [];
  return { acName: names.at(0) ?? '', acSurname: names.at(-1) ?? '', acRegNo: pantheonUser?.pantheonAcRegNo, acPost: undefined };
}

type Party = Pick<Customer, 'acName2' | 'acAddress' | 'acPost' | 'acPin' | 'acWayOfSale' | 'acPostNavigation'>;

/** The record of a customer or payer. The ERP knows the place to each of its post codes; the device may lack it. */
export function partyOf({ acName2, acAddress, acPost, acPin, acWayOfSale, acPostNavigation: place }: Party) {
  const isPlaced = !!place || truthy(acPost);
  const acPostNavigation = isPlaced ? { acPost: place?.acPost ?? acPost, acName: place?.acName } : undefined;
  return { acName2, acAddress, acPost, acPin, acWayOfSale, acPostNavigation };
}

const texts = [
  'acFieldSA',
  'acFieldSb',
  'acFieldSc',
  'acFieldSd',
  'acFieldSe',
  'acFieldSF',
  'acFieldSg',
  'acFieldSh',
  'acFieldSi',
  'acFieldSJ',
] as const;
const dates = ['adFieldDA', 'adFieldDb', 'adFieldDc', 'adFieldDd'] as const;
const numbers = [
  'anFieldNA',
  'anFieldNB',
  'anFieldNc',
  'anFieldNd',
  'anFieldNe',
  'anFieldNf',
  'anFieldNg',
  'anFieldNh',
  'anFieldNi',
  'anFieldNj',
] as const;

/** The fields that each company uses in its own way, from what was `entered` for them, by their names in whatever letters. */
export function ownFields(entered: Readonly<Record<string, string>> = {}) {
  const textOf = (name: string) => [valueNamed(entered, name)].find(truthy) as string | undefined;
  return {
    ...each([...texts, ...dates], textOf),
    ...each(numbers, (name) => toNumber(textOf(name) ?? '')),
  };
}

const each = <Name extends string, Value>(names: readonly Name[], value: (name: Name) => Value) =>
  Object.fromEntries(names.map((name) => [name, value(name)])) as Record<Name, Value>;
