import QrCodeIcon from '@mui/icons-material/QrCodeScanner';
import { useState } from 'react';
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
  const [assets, setAssets] = useState<readonly Asset[]>([]);
  const find = async (scanned: ScannedCode | undefined) => {
    const code = scanned && parseBarcode(scanned, { skipGS1: type.skipGS1BarcodeCheck });
    if (!code) return;
    const variables = { inventNum: code.gtin, acType: type.filterByAcType ?? '' };
    let asset: Asset | null;
    try {
      asset = (await handledQuery(SingleTHeFaQuery, variables, toldByCaller)).singleTHeFa;
    } catch (failure) {
      return refuseScan(failureText(failure));
    }
    if (!asset) return refuseScan(`${byKey('fixed_asset_not_found_for')} '${code.gtin}'.`);
    beep.success();
    setAssets((found) => [asset, ...found].slice(0, most));
  };
  useScans((text, symbology) => find({ text, symbology }));

  const figures = ({ anQty, adDateOfAcq }: Asset) =>
    [
      ['quantity', formatNumber(anQty, { decimalDigits: type.quantityDecimalPlaces })],
      ['date', formatDate(adDateOfAcq)],
    ] as const;
  const [newest, ...older] = assets;
  return (
    <PageFrame
      title={byKey('fixed_assets')}
      actions={<ActionButtons actions={[{ id: 'scanning', icon: <QrCodeIcon />, run: async () => find(await scanBarcode()) }]} />}
      bottomBar={assets.length > 8 && <div className={css.most}>{byKey('showing_only_last_10_scanned_fixed_assets')}</div>}
    >
      {!newest && <p className={css.invite}>{byKey('scan_fixed_asset_for_details')}</p>}
      {newest && (
        <div className={css.found}>
          <MenuCard color={colors.green} data-testid={`asset-${newest.acInventNum}`}>
            <ListItemHeaderText big text={newest.acName} />
            <ListItemHeaderText text={`${byKey('code')}: ${newest.acInventNum}`} />
            {figures(newest).map(([key, value]) => (
              <SpacedHorizontalText key={key} bold="both" label={byKey(key)} value={value} />
            ))}
          </MenuCard>
          {older.map((asset, index) => (
            <ListItem
              key={assets.length - index}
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
