import { type Subject, subjectFilter, subjectText } from '../../documents/lists/filters.ts';
import type { Listing } from '../../documents/lists/listing.ts';
import { nameWithCode } from '../../documents/lists/parts.ts';
import { type PeriodValues, periodFilters } from '../../documents/lists/period.tsx';
import type { ListVariables } from '../../server/rows.ts';
import type {
  GetPantheonUsersQuery_tHeSetSubjContact,
  THeMoveWorkOrdersPagedQueryVariables,
  THrPrsnPagedQuery_tHrPrsnPaged_nodes,
} from '../../server/types.generated.ts';
import { concat, truthy } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import type { Filter, Filters } from '../../ui/lists/filters.ts';
import { open } from '../../ui/navigation.tsx';

type Variables = ListVariables<THeMoveWorkOrdersPagedQueryVariables>;
export type Worker = Pick<THrPrsnPagedQuery_tHrPrsnPaged_nodes, 'acWorker'>;
type Clerk = Pick<GetPantheonUsersQuery_tHeSetSubjContact, 'anUserId' | 'acUserId' | 'acName' | 'acSurname'>;

interface WorkOrderFilters extends PeriodValues {
  customerOverride: Subject | undefined;
  receiverOverride: Subject | undefined;
  workOrderFinished: boolean | undefined;
  showOnlyWOWhereCurrentUserSpecExists: boolean | undefined;
  anUserId: Clerk | undefined;
  worker: Worker | undefined;
}

/** The list starts with the user's own work orders: as the clerk, and as the worker if they are one. */
export function workOrderFilters(list: Listing): Filters<WorkOrderFilters, Variables> {
  const { settings, receiver, user } = list;
  const erpUser = user?.pantheonUser;
  const pickCustomer = (title: TextKey) => () => open('customerPicker', { type: settings, title: byKey(title) });
  return {
    ...periodOf(list),
    customerOverride: {
      ...subjectFilter('customerOverride', byKey('customer'), pickCustomer('customer')),
      condition: (customer) => ({ acIssuer: subjectText(customer) }),
    },
    receiverOverride: {
      ...subjectFilter('receiverOverride', byKey('recipient'), pickCustomer('recipient')),
      default: receiver,
      condition: (recipient) => ({ acPrsn3: subjectText(recipient) }),
    },
    workOrderFinished: {
      label: byKey('workOrderFinished'),
      text: yesOrNo,
      choose: ({ workOrderFinished: before }) => ({ workOrderFinished: before === undefined ? false : before ? undefined : true }),
      condition: (isFinished) => ({ adFieldDAIsNotNull: isFinished }),
    },
    showOnlyWOWhereCurrentUserSpecExists: {
      label: byKey('showOnlyWOWhereCurrentUserSpecExists'),
      default: settings.showOnlyWOWhereCurrentUserSpecExists ?? false,
      text: yesOrNo,
      choose: ({ showOnlyWOWhereCurrentUserSpecExists: before }) => ({ showOnlyWOWhereCurrentUserSpecExists: !before }),
      condition: (onlyOwn) => ({ showOnlyWOWhereCurrentUserSpecExists: onlyOwn }),
    },
    anUserId: {
      label: byKey('clerk'),
      default: erpUser
        ? { anUserId: erpUser.pantheonAnUserId, acUserId: erpUser.pantheonAcUserId, acName: user.firstName, acSurname: user.lastName }
        : undefined,
      text: clerkText,
      choose: async () => picked('anUserId', await open('userList')),
      condition: (clerk) => ({ anUserId: clerk?.anUserId }),
    },
    worker: {
      label: byKey('worker'),
      default: truthy(erpUser?.pantheonAcWorker) ? { acWorker: erpUser.pantheonAcWorker } : undefined,
      text: (worker) => worker?.acWorker?.trim(),
      choose: async () => picked('worker', await open('workerPicker', { type: settings })),
      condition: (worker) => ({ acWorker: worker?.acWorker?.trim() || undefined }),
    },
  };
}

/** The days on which work orders were entered. The server wants two of them, so an open end lies far away. */
function periodOf(list: Listing): Filters<PeriodValues, Variables> {
  const { fromDate, toDate } = periodFilters(list);
  return {
    fromDate: { ...fromDate, default: undefined, condition: (date) => ({ fromDate: daysBetween({ fromDate: date }).fromDate }) },
    toDate: { ...toDate, default: undefined, condition: (date) => ({ toDate: daysBetween({ toDate: date }).toDate }) },
  };
}

export const daysBetween = ({ fromDate, toDate }: Partial<PeriodValues>) => ({
  fromDate: (fromDate ?? new Date(2000, 0, 1)).toISOString(),
  toDate: (toDate ?? new Date(2100, 0, 1)).toISOString(),
});

const yesOrNo: Filter<boolean | undefined, WorkOrderFilters, Variables>['text'] = (value) =>
  value === undefined ? '' : byKey(value ? 'yes' : 'no');

/** Two may have one name. */
function clerkText(clerk: Clerk | undefined): string {
  if (!clerk) return ' - ';
  const { acName, acSurname, acUserId, anUserId } = clerk;
  return nameWithCode(concat([acSurname?.trim(), acName?.trim()]), acUserId) || String(anUserId);
}

/** A picker that is closed without a choice leaves the filter as it was. */
const picked = <Name extends 'anUserId' | 'worker'>(name: Name, value: WorkOrderFilters[Name]) =>
  value && ({ [name]: value } as Partial<WorkOrderFilters>);
