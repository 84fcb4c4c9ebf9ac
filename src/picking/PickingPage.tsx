import DetailsIcon from '@mui/icons-material/DescriptionOutlined';
import LeftoverIcon from '@mui/icons-material/PendingActions';
import PickIcon from '@mui/icons-material/QrCodeScanner';
import { type CSSProperties, useEffect, useEffectEvent } from 'react';
import { useScreenOn } from '../device/screen/screen.ts';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import { useScans } from '../scanning/scans.ts';
import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { TabBar } from '../ui/frames/TabBar.tsx';
import { useDisplayTime } from '../ui/frames/useDisplayTime.ts';
import { useKeys } from '../ui/keys.ts';
import type { PageTable } from '../ui/navigation.tsx';
import { useBackGuard } from '../ui/navigation.tsx';
import { colors, textOn } from '../ui/theme.ts';
import { concludePicking, refresh } from './conclude.ts';
import { DetailsTab, LeftoverTab } from './Lines.tsx';
import { type OpenPicking, usePicking } from './openPicking.ts';
import css from './PickingPage.module.css';
import { PickingActions, PickingTab } from './PickingTab.tsx';
import { awaitsLabel, focusedLine, isFinished, type Picking, withLastScan } from './picking.ts';
import { leavePicking } from './pickOrder.ts';
import { keepReserved } from './reservation.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** An order is picked; it belongs to the page, which closes it. */
    picking: PageProps<{ picking: OpenPicking }>;
  }
}

const tabs = [
  { id: 'details', icon: <DetailsIcon /> },
  { id: 'leftover', icon: <LeftoverIcon /> },
  { id: 'picking', icon: <PickIcon /> },
] as const;

/** The page on which an order is picked, one article after the other, by scanning. */
export default function PickingPage({ picking, close }: PageTable['picking']) {
  const { to, happen } = picking;
  const tab = usePicking(picking, (state) => state.tab);
  const status = usePicking(picking, statusColor);
  const isLoaded = usePicking(picking, (state) => !!state.draft.items);
  const hasLine = usePicking(picking, (state) => !!focusedLine(state));
  const mayBeBooked = usePicking(picking, ({ draft, isLoading, isEnding }) => !!draft.triedSubmittingGeneric && !isLoading && !isEnding);
  const take = (scanned: ScannedCode) => {
    const code = parseBarcode(scanned, { skipGS1: to.skipGS1BarcodeCheck });
    if (code) happen({ type: 'scan', code });
  };
  useDisplayTime('picking', isLoaded);
  useScreenOn();
  useScans(
    (text, symbology) => take({ text, symbology }),
    () => awaitsLabel(picking.state.getState()),
  );
  useKeys((key) => press(key, picking));
  useBackGuard(() => leavePicking(picking));
  const load = async (movesOn?: boolean) => {
    await refresh(picking, movesOn);
    if (!picking.isOpen()) close();
  };
  const conclude = async () => {
    await concludePicking(picking);
    if (!picking.isOpen()) close();
  };
  const begin = useEffectEvent(load);
  useEffect(() => {
    void begin();
    return () => void picking.close();
  }, [picking]);
  useEffect(() => (mayBeBooked ? keepReserved(picking, () => begin()) : undefined), [picking, mayBeBooked]);

  if (tab === 'picking') {
    return (
      <div className={css.status} style={{ '--status': status, '--on-status': textOn(status) } as CSSProperties} data-testid="picking_tab">
        <PickingTab picking={picking} load={load} conclude={conclude} take={take} />
      </div>
    );
  }
  return (
    <PageFrame
      title={byKey('picking')}
      subtitle={to.acName?.trim()}
      actions={hasLine && <PickingActions take={take} />}
      wide
      bottomBar={
        <TabBar
          tabs={tabs.map(({ id, icon }) => ({
            label: byKey(id),
            icon,
            selected: tab === id,
            onClick: () => happen({ type: 'tab', tab: id }),
          }))}
        />
      }
    >
      {tab === 'details' ? <DetailsTab picking={picking} load={() => load(true)} /> : <LeftoverTab picking={picking} />}
    </PageFrame>
  );
}

/** How it stands, seen from the corner of the eye. */
function statusColor(picking: Picking): string {
  const line = focusedLine({ draft: withLastScan(picking) });
  if (line) return isFinished(line) ? colors.green : line.scannedAtLeastOnce ? colors.orange : colors.red;
  const { items } = picking.draft;
  return items?.every(({ skipped, confirmed }) => skipped || confirmed) ? colors.blue : colors.red;
}

/** A terminal's own keys multiply the last scan; the space bar says that the article is done. */
function press(key: string, { happen }: OpenPicking) {
  if (key === ' ') happen({ type: 'confirm' });
  else if (key === 'Backspace') happen({ type: 'backspace' });
  else if (/^[\d,.]$/.test(key)) happen({ type: 'key', character: key === '.' ? ',' : key });
}
