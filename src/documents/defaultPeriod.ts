import type { DocumentType } from '../session/user.ts';

/** From the first to the last moment of the days that a list shows; without one of them it is open on that side. */
interface Period {
  from?: Date;
  until?: Date;
}

/** The days that a list of documents shows until the user chooses others. */
export function defaultPeriod(type: DocumentType['dateFilterType'], now: Date): Period {
  const [year, month, today] = [now.getFullYear(), now.getMonth(), now.getDate()];
  const startOf = (day: number, monthsBack = 0) => new Date(year, month - monthsBack, day);
  const endOf = (day: number) => new Date(year, month, day, 23, 59, 59, 999);
  const daysSinceMonday = (now.getDay() + 6) % 7;

  switch (type) {
    case 'TODAY':
      return { from: startOf(today), until: endOf(today) };
    case 'YESTERDAY':
      return { from: startOf(today - 1), until: endOf(today - 1) };
    case 'THIS_WEEK':
      return { from: startOf(today - daysSinceMonday), until: endOf(today) };
    case 'THIS_MONTH':
      return { from: startOf(1), until: endOf(today) };
    case 'LAST_MONTH':
      return { from: startOf(1, 1), until: endOf(0) };
    case 'UNTIL_TODAY':
      return { until: endOf(today) };
    default:
      return {};
  }
}
