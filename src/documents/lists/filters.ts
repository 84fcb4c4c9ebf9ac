import type { Customer } from '../../customers/customer.ts';
import { type DeliveryMethod, deliveryMethods } from '../../customers/methods.ts';
import type { CustomerPurpose } from '../../customers/pickers/customerFilters.ts';
import { DepartmentsQuery } from '../../customers/places.generated.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { loadedHere } from '../../server/loaded.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import type { Filter, Filters } from '../../ui/lists/filters.ts';
import { open } from '../../ui/navigation.tsx';
import { codeOf, heeds, type Listing } from './listing.ts';
import { openList } from './openList.ts';

// Filters that lists of several kinds have. A picker that is closed without a choice changes nothing.

/** A customer, warehouse or department, as far as a filter must know them. */
export type Subject = Pick<Customer, 'acSubject'>;

export const subject = (code: string | null | undefined): Subject | undefined => (code?.trim() ? { acSubject: code } : undefined);

export const subjectText = (subject: Subject | undefined) => subject?.acSubject?.trim();

/** The customers, suppliers and places that such documents can have in this role. */
export const pickSubject = (list: Listing, purpose: Omit<CustomerPurpose, 'type'>, title: string) => () =>
  open('customerPicker', { ...purpose, type: list.settings, title });

export const pickWarehouse = () => open('warehousePicker');

export async function pickDepartment(): Promise<Subject | null | undefined> {
  const answer = await loadedHere(() => handledQuery(DepartmentsQuery, {}, toldByCaller));
  if (!answer) return;
  const departments = withoutNulls(answer.tHeSetSubj);
  return showOptionPicker(byKey('pick_department'), departments, ({ acName2 }) => acName2, {
    mapToSubtitle: ({ acSubject }) => acSubject,
    showClearButton: true,
  });
}

/** How a filter takes what a picker answers: null removes the choice, and nothing leaves it as it was. */
export const picksInto =
  <Name extends string, Value>(name: Name, pick: () => Promise<Value | null | undefined>) =>
  async () => {
    const picked = await pick();
    return picked === undefined ? undefined : ({ [name]: picked ?? undefined } as { [Filter in Name]: Value | undefined });
  };

/** A filter for one customer, supplier or place. `name` is the filter's own. */
export const subjectFilter = <Name extends string>(name: Name, label: string, pick: () => Promise<Subject | null | undefined>) => ({
  label,
  text: subjectText,
  choose: picksInto(name, async () => {
    const picked = await pick();
    return picked && { acSubject: picked.acSubject };
  }),
});

/** Sets a filter to the signed-in user, where they make documents only of those that are meant for them. */
export function boundToUser(list: Listing, rule: 'filterByUserOnAcReceiver' | 'filterByUserOnAcIssuer') {
  const { pair, user } = list;
  if (!pair?.[rule] || !heeds(list, rule)) return {};
  return { locked: true, default: { acSubject: codeOf(user) } };
}

export interface DeliveryValues {
  acDelivery: Pick<DeliveryMethod, 'acDelivery'> | undefined;
}

export const deliveryFilter = {
  text: (method: DeliveryValues['acDelivery']) => method?.acDelivery?.trim(),
  choose: picksInto('acDelivery', pickDelivery),
} satisfies Partial<Filter<DeliveryValues['acDelivery'], DeliveryValues, object>>;

async function pickDelivery(): Promise<DeliveryMethod | null | undefined> {
  const methods = await loadedHere(() => deliveryMethods(undefined));
  if (!methods) return;
  if (methods.length) {
    return showOptionPicker(byKey('select_delivery_method'), methods, ({ acName }) => acName ?? ' - ', {
      mapToSubtitle: ({ acDelivery }) => acDelivery ?? ' - ',
      showClearButton: true,
    });
  }
  await showError(byKey('no_deliveries_for_picking'));
}

export interface KeyRangeValues {
  fromAcKey: string | undefined;
  toAcKey: string | undefined;
}

/** From one document to another: the user chooses them in a second list like this one. */
export function keyRangeFilters(list: Listing): Filters<KeyRangeValues, { fromAcKey?: string | null; toAcKey?: string | null }> {
  const filter = (name: keyof KeyRangeValues): Filter<string | undefined, KeyRangeValues, object> => ({
    label: list.picksKeyFor ? undefined : byKey(name),
    text: (acKey) => acKey && asReadableKey(acKey, list.user?.companySettings),
    choose: async ({ fromAcKey: _from, toAcKey: _to, ...others }) => {
      const acKey = await openList({ ...list, picksKeyFor: others });
      return acKey?.trim() ? { [name]: acKey } : undefined;
    },
    condition: (acKey) => ({ [name]: acKey }),
  });
  return { fromAcKey: filter('fromAcKey'), toAcKey: filter('toAcKey') };
}

/** The filters of a list that starts with these values. What the user can't change stays as it is. */
export function startingWith<Values, Variables>(
  filters: Filters<Values, Variables>,
  start: object | undefined,
): Filters<Values, Variables> {
  const started = Object.entries(filters as Record<string, Filter<unknown, Values, Variables>>).map(([name, filter]) => {
    const value = (start as Record<string, unknown> | undefined)?.[name];
    return [name, filter.locked || value == null ? filter : { ...filter, default: value }];
  });
  return Object.fromEntries(started) as Filters<Values, Variables>;
}
