import { execFileSync } from 'node:child_process';

/** What a device prints that keeps the time of this zone. In `code`, the functions of the module are called as in `its.formatDate(day)`. */
export function printedIn(zone: string, module: URL, code: string): string {
  const script = `import * as its from '${module}'; console.log(${code});`;
  const env = { ...process.env, TZ: zone };
  return execFileSync(process.execPath, ['--input-type=module', '-e', script], { env, encoding: 'utf8' }).trim();
}
