import { readDateTime, startOfDay, writeDay } from '../../text/dates.ts';
import { formatDate } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { showFormDialog } from '../../ui/dialogs/formDialog.tsx';
import { DateField } from '../../ui/fields/DateField.tsx';
import type { Filters } from '../../ui/lists/filters.ts';
import { defaultPeriod } from '../defaultPeriod.ts';
import type { Listing } from './listing.ts';

export interface PeriodValues {
  fromDate: Date | undefined;
  toDate: Date | undefined;
}

interface PeriodVariables {
  fromDate?: string | null;
  toDate?: string | null;
}

/** The days whose documents a list shows; at first those of its document type, unless it is about certain documents, or a customer's history. */
export function periodFilters({ settings, now, ...list }: Listing): Filters<PeriodValues, PeriodVariables> {
  const isOfCustomer = list.isHistory && (list.receiver ?? list.consignee ?? list.party);
  const { from, until } = defaultPeriod(list.acKeys?.length || isOfCustomer ? null : settings.dateFilterType, now);
  const choose = async (before: PeriodValues): Promise<PeriodValues | undefined> => {
    const chosen = await choosePeriod(before, now);
    // The usual last day, also when it is chosen again, goes on with the calendar. A first day that was chosen stays.
    return chosen?.toDate?.getTime() === until?.getTime() ? chosen && { ...chosen, toDate: until } : chosen;
  };
  return {
    fromDate: {
      label: byKey('fromDate'),
      default: from,
      text: (date) => formatDate(date),
      choose,
      condition: (date) => ({ fromDate: date?.toISOString() }),
    },
    toDate: {
      label: byKey('toDate'),
      default: until,
      text: (date) => formatDate(date),
      choose,
      condition: (date) => ({ toDate: date?.toISOString() }),
    },
  };
}

/** Asks for the first and the last day; the list can be open on either side. */
export async function choosePeriod({ fromDate, toDate }: PeriodValues, now: Date): Promise<PeriodValues | undefined> {
  const { earliest, latest } = choosableDays({ fromDate, toDate }, now);
  const start = { from: fromDate ? writeDay(fromDate) : '', until: toDate ? writeDay(toDate) : '' };
  const chosen = await showFormDialog(byKey('period'), start, ({ from, until }, change) => (
    <>
      <DateField label={byKey('fromDate')} value={from} min={earliest} max={until || latest} onChange={(from) => change({ from })} />
      <DateField label={byKey('toDate')} value={until} min={from || earliest} max={latest} onChange={(until) => change({ until })} />
    </>
  ));
  return chosen && period(chosen);
}

/** From the beginning of last year to ten days from now, and all that is chosen already. */
export function choosableDays({ fromDate, toDate }: PeriodValues, now: Date) {
  const lastYear = new Date(now.getFullYear() - 1, 0, 1);
  const soon = startOfDay(now, 10);
  return {
    earliest: writeDay(fromDate && fromDate < lastYear ? fromDate : lastYear),
    latest: writeDay(toDate && toDate > soon ? toDate : soon),
  };
}

/** The days between two that the user chose: whole ones, the last one too. */
export const period = ({ from, until }: { from: string; until: string }): PeriodValues => ({
  fromDate: from ? readDateTime(from) : undefined,
  toDate: until ? new Date(startOfDay(readDateTime(until), 1).getTime() - 1) : undefined,
});
