import { zagrebTime } from '../text/companyDays.ts';
import { startOfDay } from '../text/dates.ts';

/** That moment as a local time that reads as the tax authority's clock does. A till may keep the time of another country. */
export function onFiscalClock(moment: Date): Date {
  const { year, month, day, hour, minute, second } = zagrebTime(moment);
  return new Date(Number(year), Number(month) - 1, Number(day), Number(hour), Number(minute), Number(second));
}

/** The day of that moment in Croatia. The numbers of documents begin anew with its year, also where the device keeps another time. */
export const fiscalDay = (moment: Date): Date => startOfDay(onFiscalClock(moment));

/** The time for a bill. It has no fractions of a second: what is printed is what the protective code was made of. */
export const fiscalNow = () => new Date(Math.floor(Date.now() / 1000) * 1000);
