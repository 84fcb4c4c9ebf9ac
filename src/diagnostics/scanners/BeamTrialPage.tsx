/*
 * Shows the latest message of the terminal's scanner service and keeps the beam on while the
 * button is held. Opening the page creates a profile and starts listening; each message replaces
 * the three texts, and leaving the page undoes the listening.
 */
import { useEffect, useState } from 'react';
import { scannerCommands, terminalScanner } from '../../device/scanners/terminalScanner.ts';
import { readJson } from '../../text/json.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';

/**
 * Interfaces of the same name merge, so this adds the page to the shared table that types
 * navigation.
 */
declare module '../../ui/navigation.tsx' {
  interface PageTable {
    beamTrial: PageProps;
  }
}

const start = ['Barcode will be shown here', 'Symbology will be shown here', 'Scan Time will be shown here'];

const setBeam = (beam: boolean) => terminalScanner.command(scannerCommands.setBeam(beam));

/** Talks to the scanner service of Zebra terminals itself. */
export default function BeamTrialPage(_: PageTable['beamTrial']) {
  const [[code, symbology, time], setShown] = useState(start);
  useEffect(() => {
    terminalScanner.command(scannerCommands.createProfile('VamoDiagnostics'));
    const stop = terminalScanner.listen((_, message) => {
      // A default stands in for a missing member. A message from which readJson gets nothing shows
      // "error" in all three lines.
      const { scanData = 'error', symbology = 'error', dateTime = 'error' } = readJson(message) ?? {};
      setShown([`Barcode: ${scanData}`, `Symbology: ${symbology}`, `At: ${dateTime}`]);
    });
    return () => {
      // The page may close while the button is still held, so the beam is turned off here as well.
      setBeam(false);
      stop();
    };
  }, []);
  return (
    <PageFrame title="DataWedge demo" data-testid="beam-trial">
      <div style={{ display: 'grid', gap: 16, textAlign: 'center' }}>
        <strong>{code}</strong>
        <span>{symbology}</span>
        <span>{time}</span>
        <div
          onPointerDown={(event) => {
            // The finger may slide off the button.
            event.currentTarget.setPointerCapture(event.pointerId);
            // The beam follows the press and not the click, so the button's own onClick does
            // nothing. Capture ends when the finger lifts or the touch is cancelled, so its loss
            // is the one signal for turning the beam off.
            setBeam(true);
          }}
          onLostPointerCapture={() => setBeam(false)}
        >
          <BigMaterialButton text="SCAN" fullWidth onClick={() => undefined} />
        </div>
      </div>
    </PageFrame>
  );
}
