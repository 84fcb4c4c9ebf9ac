import type { DeviceModel } from '../device/device.ts';
import { scannerCommands, type TerminalMaker, terminalScanner } from '../device/scanners/terminalScanner.ts';
import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { readJson } from '../text/json.ts';
import { afterTypedKeys } from '../ui/keys.ts';
import { symbologyNamed } from './codes/scannerMakers.ts';
import type { ScannedCode } from './codes/symbologies.ts';
import { handOver } from './scans.ts';

/** Has the terminal's scanner service work with the app. Where there is none, nobody hears it. */
export function prepareTerminalScanner(model: DeviceModel) {
  terminalScanner.command(scannerCommands.createProfile('VamoPhone'));
  if (model === 'Imin') terminalScanner.command(scannerCommands.connectImin);
  if (model === 'Sunmi') terminalScanner.command(scannerCommands.disableSunmiTyping);
}

/** The codes are handed over in the order in which they come, and after what was typed before them. */
export function listenToTerminalScanner() {
  let last = Promise.resolve();
  return terminalScanner.listen((maker, message) => {
    const code = codeIn(message, maker);
    if (!code) return dprint(`The scanner (${maker}) sent something without a code`);
    last = last
      .then(afterTypedKeys)
      .then(() => handOver(code.text, code.symbology))
      .catch(reportError);
  });
}

/** The code in what a maker's scanner service says; nothing when it tells none. */
export function codeIn(message: string, maker: TerminalMaker): ScannedCode | undefined {
  // These two send the bare code.
  if (maker === 'imin' || maker === 'sunmi') return { text: message, symbology: 'UNDEFINED' };
  const { scanData, data, symbology }: Partial<Record<string, string>> = readJson(message) ?? {};
  const text = maker === 'unitech' ? data : scanData;
  return text === undefined ? undefined : { text, symbology: symbologyNamed(symbology, maker) };
}
