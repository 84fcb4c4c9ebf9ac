import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';

test.each(['UTC', 'Asia/Shanghai', 'Europe/Zagreb'])('a till that keeps the time of %s prints the time and day of Croatia', (zone) => {
  const script = `
    import { fiscalDay, onFiscalClock } from '${new URL('./fiscalTime.ts', import.meta.url)}';
    const newYear = new Date('2026-12-31T23:14:05Z');
    console.log(onFiscalClock(newYear).toString().slice(0, 24), fiscalDay(newYear).getFullYear());`;
  const env = { ...process.env, TZ: zone };
  const printed = execFileSync(process.execPath, ['--input-type=module', '-e', script], { env, encoding: 'utf8' });
  expect(printed.trim()).toBe('Fri Jan 01 2027 00:14:05 2027');
});
