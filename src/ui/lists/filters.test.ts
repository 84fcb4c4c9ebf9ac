import { expect, test } from 'vitest';
import { chosenFilters, conditions, type Filters, startValues } from './filters.ts';

interface Values {
  warehouse: string;
  customer: string | undefined;
  month: string | undefined;
  secret: boolean;
}

interface Variables {
  warehouse: string;
  whom?: string;
  where?: object;
}

const filters: Filters<Values, Variables> = {
  warehouse: {
    label: 'Skladište',
    default: 'ZG',
    required: true,
    choose: () => ({ warehouse: 'ST' }),
    condition: (warehouse) => ({ warehouse }),
  },
  customer: {
    label: 'Kupac',
    locked: true,
    choose: () => ({ customer: 'K2' }),
    condition: (whom, { warehouse }) => ({ whom: whom && `${whom} ${warehouse}` }),
  },
  month: {
    label: 'Mjesec',
    default: '2026-03',
    text: (month) => month?.slice(5),
    choose: async () => undefined,
    condition: (month) => ({ where: month ? { month } : undefined }),
  },
  secret: { default: true, condition: (secret) => ({ where: secret ? { secret } : undefined }) },
};

const start = startValues(filters);

/** The filter page as the user sees and uses it, and the values that come of it. */
function page(values: Values) {
  let after = values;
  const { rows, ...all } = chosenFilters(filters, values, (changes) => {
    after = { ...after, ...changes };
  });
  return { ...all, rows: Object.fromEntries(rows.map((row) => [row.name, row])), values: () => after };
}

test.each<[Partial<Values>, object]>([
  [{ customer: 'K1' }, { whom: 'K1 ZG', where: { and: [{ month: '2026-03' }, { secret: true }] } }],
  [{ secret: false }, { where: { month: '2026-03' } }],
  [{ month: undefined, secret: false }, {}],
])('with %j, filters ask the server for all that is chosen', (values, asked) => {
  expect(conditions(filters, { ...start, ...values })).toEqual({ warehouse: 'ZG', ...asked });
});

test('a choice is kept, and one that was left changes nothing', async () => {
  const { rows, values } = page(start);
  await rows.warehouse?.choose?.();
  await rows.month?.choose?.();
  expect(values()).toEqual({ ...start, warehouse: 'ST' });
});

test('taken back, a filter is empty, or has its default where it needs a value', () => {
  const { rows, values } = page({ ...start, warehouse: 'ST' });
  expect(rows.month?.text).toBe('03');
  rows.warehouse?.clear?.();
  rows.month?.clear?.();
  expect(values()).toEqual({ ...start, month: undefined });
});

test('a locked filter is only read, a hidden one not even that; clearing all resets both', () => {
  const { rows, clear, values } = page({ ...start, customer: 'K1', secret: false });
  expect(rows.customer).toMatchObject({ text: 'K1', choose: undefined, clear: undefined });
  expect(rows.secret).toBeUndefined();
  clear?.();
  expect(values()).toEqual(start);
  expect(page(start).clear).toBeUndefined();
});

test.each([
  ['2026-03', true],
  [undefined, false],
  ['', false],
])('whoever finds nothing reads of a filter that is on: %j, %s', (month, isOn) => {
  expect(page({ ...start, month }).rows.month?.isOn).toBe(isOn);
});
