import { serverTime } from '../server/serverTime.ts';
import { preferences } from '../storage/small/preferences.ts';
import { formatDateTime } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { fiscalDay } from './fiscalTime.ts';

const minute = 60_000;
const day = 24 * 60 * minute;

/**
 * Why no bill can be issued by the clock of this device: in another year it would get a number that a customer has. While it is only a little wrong the
 * user reads so, once a day, and goes on.
 */
export async function clockProblem(): Promise<string | undefined> {
  const there = serverTime();
  if (!there) return;
  const here = new Date();
  const apart = Math.abs(here.getTime() - there.getTime());
  const times = [formatDateTime(here), formatDateTime(there)];
  if (apart > day && fiscalDay(here).getFullYear() !== fiscalDay(there).getFullYear()) return byKey('clock_has_another_year', ...times);
  const today = fiscalDay(there).toDateString();
  if (apart <= 5 * minute || preferences.get('clockToldOn') === today) return;
  preferences.set('clockToldOn', today);
  await showInfo(byKey('clock_is_wrong', ...times));
}
