/*
 * Gathers scans from the camera and from useScans into one list, shown newest first and shared as
 * a text file. Both ways lead through add, which parses the code, beeps and appends a record. The
 * tabs change only what stands above the list; scans are received on each of them.
 */
import KeyboardIcon from '@mui/icons-material/KeyboardOutlined';
import TextIcon from '@mui/icons-material/NotesOutlined';
import QrCodeIcon from '@mui/icons-material/QrCodeScanner';
import ShareIcon from '@mui/icons-material/ShareOutlined';
import ScanIcon from '@mui/icons-material/ViewWeekOutlined';
import { type KeyboardEvent, useState } from 'react';
import { barcodeSummary } from '../../articles/barcodeSummary.ts';
import { shareFile } from '../../device/sharing/share.ts';
import { beep } from '../../device/sounds.ts';
import { scanBarcode } from '../../scanning/camera/camera.ts';
import { parseBarcode } from '../../scanning/codes/barcode.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { useScans } from '../../scanning/scans.ts';
import { formatDateTime } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { TabBar } from '../../ui/frames/TabBar.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { SettingsCheckbox } from '../../ui/rows/settings.tsx';
import { ListItemHeader, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { tell } from '../tell.ts';
import { type ReceivedScan, scansAsJson, symbologyOf } from './scanExport.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    scanTrial: PageProps;
  }
}

/**
 * The keys are the ids of the tabs, in the order of the bar. Each needs a text as well: "custom"
 * is labelled by the key scan_trial_custom.
 */
const tabs = { standard: <ScanIcon />, custom: <KeyboardIcon />, text: <TextIcon /> };
type Tab = keyof typeof tabs;

/** Every scan that reaches the app, with what it says. */
export default function ScanTrialPage(_: PageTable['scanTrial']) {
  // Kept in order of arrival and only ever appended to, so a position identifies a scan. The rows
  // use it as their key: of three scans the newest has 3 and the oldest 1, and a new one doesn't
  // disturb the others.
  const [scans, setScans] = useState<readonly ReceivedScan[]>([]);
  const [tab, setTab] = useState<Tab>('standard');
  // Applies to scans parsed from now on. Those already in the list keep the barcode they were
  // given.
  const [skipGS1, setSkipGS1] = useState(false);
  const [typed, setTyped] = useState('');

  const add = (code: ScannedCode | undefined, source: ReceivedScan['source']) => {
    // The camera may give no code, and a code may not parse. Either way the barcode is undefined,
    // the error sound plays, and the attempt is still recorded.
    const barcode = code && parseBarcode(code, { skipGS1 });
    if (barcode) beep.success();
    else beep.error();
    // The updater gets the current list. The camera's add was made before the wait for the scan,
    // so its own view of the scans may be out of date by then.
    setScans((before) => [...before, { barcode, source, at: new Date() }]);
  };
  // Whatever arrives through this hook is labelled Keyboard; only the button of this page gives
  // Camera.
  useScans((text, symbology) => add({ text, symbology }, 'Keyboard'));

  // The file is made at the tap and lists the scans from the oldest, the reverse of the screen.
  const share = () => shareFile(new File([scansAsJson(scans)], 'barcodes.txt', { type: 'text/plain' }), byKey('barcodes'));
  return (
    <PageFrame
      title={byKey('testing_barcode')}
      data-testid="scan-trial"
      actions={
        <ActionButtons
          actions={[
            { id: 'share', icon: <ShareIcon />, run: () => tell(share) },
            { id: 'scan_barcode', icon: <QrCodeIcon />, run: () => tell(async () => add(await scanBarcode(), 'Camera')) },
          ]}
        />
      }
      strip={<SettingsCheckbox title={byKey('skip_gs1_check')} value={skipGS1} onChange={(value) => setSkipGS1(value === true)} />}
      bottomBar={
        <TabBar
          tabs={(Object.keys(tabs) as Tab[]).map((id) => ({
            label: byKey(`scan_trial_${id}`),
            icon: tabs[id],
            selected: id === tab,
            onClick: () => setTab(id),
          }))}
        />
      }
    >
      {tab === 'custom' && <Keys />}
      {tab === 'text' && (
        <>
          <TextField hint={byKey('barcode')} onSubmit={setTyped} />
          {typed && <p>Submitting: {typed}</p>}
        </>
      )}
      {!scans.length && <PaneHint text={byKey('scan_barcode')} />}
      {scans.toReversed().map((scan, index) => (
        <ListItem
          key={scans.length - index}
          selected={index === 0}
          header={<ListItemHeader text={scan.source} end={formatDateTime(scan.at)} />}
          body={
            <>
              <ListItemHeaderText big={index === 0} text={`${byKey('barcode')}: ${scan.barcode?.gtin ?? ' - '}`} />
              <div style={{ whiteSpace: 'pre-line' }}>{scan.barcode && barcodeSummary(scan.barcode)}</div>
              <small>{symbologyOf(scan)}</small>
            </>
          }
        />
      ))}
    </PageFrame>
  );
}

/** The keys that a typing scanner presses. They are shown and not logged: they may be a password. */
function Keys() {
  // The keys live only as long as this tab is open, since leaving it unmounts the component.
  const [keys, setKeys] = useState<readonly string[]>([]);
  // Keeps the last 60 keys, so the 61st pushes out the first. Keys that type no character appear
  // by name, such as Enter, which makes a scanner's closing key visible.
  const note = (event: KeyboardEvent) => setKeys((before) => [...before, event.key].slice(-60));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it takes the focus to hear the keys.
    <output tabIndex={0} ref={(element) => element?.focus()} onKeyDown={note} style={{ display: 'block', minHeight: 48 }}>
      {keys.join(' ')}
    </output>
  );
}
