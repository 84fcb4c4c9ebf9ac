/*
 * Sends the connect command to the scanner service: once on opening, if the manufacturer is
 * recognized as iMin, and at each tap of the button on any device.
 */
import { useEffect } from 'react';
import { device, deviceModelFromAndroidManufacturer } from '../../device/device.ts';
import { scannerCommands, terminalScanner } from '../../device/scanners/terminalScanner.ts';
import { reportError } from '../../reports/reports.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { tell } from '../tell.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    iminTrial: PageProps;
  }
}

/**
 * Shared by the effect and the button, so both send the same command.
 */
const connect = () => terminalScanner.command(scannerCommands.connectImin);

/** Connects the scanner service of iMin terminals: on one of them by itself. */
export default function IminTrialPage(_: PageTable['iminTrial']) {
  useEffect(() => {
    // Asking about the device takes time, so the command follows only after the answer. No tap is
    // waiting for this attempt, so a failure goes to the reports, while the button's attempt runs
    // through tell.
    device
      .about()
      .then(({ manufacturer }) => deviceModelFromAndroidManufacturer(manufacturer) === 'Imin' && connect())
      .catch(reportError);
  }, []);
  return (
    <PageFrame title="Device Testing">
      <BigMaterialButton text="Connect" fullWidth onClick={() => tell(connect)} />
    </PageFrame>
  );
}
