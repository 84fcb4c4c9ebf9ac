import { defaultPeriod } from '../documents/defaultPeriod.ts';
import type { Listing } from '../documents/lists/listing.ts';
import { type PeriodValues, periodFilters } from '../documents/lists/period.tsx';
import { type MoveFilters, moveFilters } from '../moves/moveFilters.ts';
import type { DailyRecapQueryVariables } from '../server/types.generated.ts';
import type { Filter, Filters } from '../ui/lists/filters.ts';

const partners = ['acDept', 'acDeptOut', 'acIssuer', 'acReceiver', 'acPrsn3'] as const;

type Partner = (typeof partners)[number];
type RecapitulationFilters = PeriodValues & Pick<MoveFilters, Partner | 'acDelivery'>;
type Variables = Omit<DailyRecapQueryVariables, 'docType'>;

/** The same choices as in the list of documents; at first, all of today. */
export function recapitulationFilters(list: Listing): Filters<RecapitulationFilters, Variables> {
  const { from, until } = defaultPeriod('TODAY', list.now);
  const days = periodFilters(list);
  const moves = moveFilters(list);
  const partner = (name: Partner) =>
    ({
      ...moves[name],
      default: undefined,
      locked: false,
      condition: (subject) => ({ [name]: subject?.acSubject }),
    }) as Filter<MoveFilters[Partner], RecapitulationFilters, Variables>;
  return {
    fromDate: { ...days.fromDate, default: from, required: true, condition: (date) => ({ from: (date ?? from)?.toISOString() }) },
    toDate: { ...days.toDate, default: until, required: true, condition: (date) => ({ to: (date ?? until)?.toISOString() }) },
    acDept: partner('acDept'),
    acDeptOut: partner('acDeptOut'),
    acIssuer: partner('acIssuer'),
    acReceiver: partner('acReceiver'),
    acPrsn3: partner('acPrsn3'),
    acDelivery: {
      ...(moves.acDelivery as Filter<MoveFilters['acDelivery'], RecapitulationFilters, Variables>),
      condition: (method) => ({ acDelivery: method?.acDelivery }),
    },
  };
}
