import QrCodeIcon from '@mui/icons-material/QrCodeScanner';
import { useRef, useState } from 'react';
import { SingleTHeFaQuery } from '../articles/stock.generated.ts';
import { beep } from '../device/sounds.ts';
import { scanBarcode } from '../scanning/camera/camera.ts';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import { refuseScan, useScans } from '../scanning/scans.ts';
import { failureText } from '../server/failure.ts';
import { handledQuery, toldByCaller } from '../server/handled.ts';
import type { SingleTHeFaQuery_singleTHeFa } from '../server/types.generated.ts';
import type { DocumentType } from '../session/user.ts';
import { formatDate, formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { ActionButtons } from '../ui/actions.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { MenuCard } from '../ui/rows/MenuCard.tsx';
import { Figures, ListItemBodyText, ListItemHeader, ListItemHeaderText, SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { colors } from '../ui/theme.ts';
import css from './StockPage.module.css';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    fixedAssets: PageProps<{ type: DocumentType }>;
  }
}

type Asset = SingleTHeFaQuery_singleTHeFa;

const most = 10;

/** Looks up what the company owns by its inventory number, and shows the last ones found. */
export default function FixedAssetsPage({ type }: PageTable['fixedAssets']) {
  const [found, setFound] = useState<readonly { asset: Asset; scan: number }[]>([]);
  const scans = useRef(0);
  const find = async (scanned: ScannedCode | undefined) => {
    const code = scanned && parseBarcode(scanned, { skipGS1: type.skipGS1BarcodeCheck });
    if (!code) return;
    const variables = { inventNum: code.gtin, acType: type.filterByAcType ?? '' };
    const scan = ++scans.current;
    let asset: Asset | null;
    try {
      asset = (await handledQuery(SingleTHeFaQuery, variables, toldByCaller)).singleTHeFa;
    } catch (failure) {
      return refuseScan(failureText(failure));
    }
    if (!asset) return refuseScan(`${byKey('fixed_asset_not_found_for')} '${code.gtin}'.`);
    beep.success();
    // On top stands the one that was scanned last, however late an earlier one is found.
    setFound((before) => [...before, { asset, scan }].toSorted((one, other) => other.scan - one.scan).slice(0, most));
  };
  useScans((text, symbology) => find({ text, symbology }));

  const figures = ({ anQty, adDateOfAcq }: Asset) =>
    [
      ['quantity', formatNumber(anQty, { decimalDigits: type.quantityDecimalPlaces })],
      ['date', formatDate(adDateOfAcq)],
    ] as const;
  const [newest, ...older] = found;
  return (
    <PageFrame
      title={byKey('fixed_assets')}
      actions={<ActionButtons actions={[{ id: 'scanning', icon: <QrCodeIcon />, run: async () => find(await scanBarcode()) }]} />}
      bottomBar={found.length > 8 && <div className={css.most}>{byKey('showing_only_last_10_scanned_fixed_assets')}</div>}
    >
      {!newest && <p className={css.invite}>{byKey('scan_fixed_asset_for_details')}</p>}
      {newest && (
        <div className={css.found}>
          <MenuCard color={colors.green} data-testid={`asset-${newest.asset.acInventNum}`}>
            <ListItemHeaderText big text={newest.asset.acName} />
            <ListItemHeaderText text={`${byKey('code')}: ${newest.asset.acInventNum}`} />
            {figures(newest.asset).map(([key, value]) => (
              <SpacedHorizontalText key={key} bold="both" label={byKey(key)} value={value} />
            ))}
          </MenuCard>
          {older.map(({ asset, scan }) => (
            <ListItem
              key={scan}
              header={<ListItemHeader text={asset.acName} end={asset.acInventNum} />}
              body={
                <Figures>
                  {figures(asset).map(([key, value]) => (
                    <ListItemBodyText key={key} label={byKey(key)} text={value} />
                  ))}
                </Figures>
              }
            />
          ))}
        </div>
      )}
    </PageFrame>
  );
}
