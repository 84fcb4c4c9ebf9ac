import PrintIcon from '@mui/icons-material/PrintOutlined';
import QrCodeIcon from '@mui/icons-material/QrCodeScanner';
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { Fragment } from 'react';
import type { Article } from '../articles/article.ts';
import { attachCode } from '../articles/attachCode.tsx';
import { available } from '../articles/availability.ts';
import { shownPrice } from '../articles/prices.ts';
import { THeSetItemOnlyOptionalFieldsQuery, UpdateTHeSetItemMutation } from '../articles/stock.generated.ts';
import { beep } from '../device/sounds.ts';
import { printLabels } from '../pdf/labels/printLabels.tsx';
import { scanBarcode } from '../scanning/camera/camera.ts';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import { refuseScan, useScans } from '../scanning/scans.ts';
import { handledMutation, handledQuery, unnoticed } from '../server/handled.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType } from '../session/user.ts';
import { formatNumber } from '../text/format.ts';
import { valueNamed } from '../text/records/valueNamed.ts';
import { suffix, truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { type Action, ActionButtons, showActions } from '../ui/actions.tsx';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import { showManualInputDialog } from '../ui/dialogs/manualInput.tsx';
import { showError, showInfo } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { PaneHint } from '../ui/frames/PaneHint.tsx';
import { SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { withWholeNumbers } from '../ui/wholeNumbers.tsx';
import css from './StockPage.module.css';

interface ArticleInStockProps {
  article: Article | undefined;
  type: DocumentType;
  /** Shows the article as it is now. */
  update: (article: Article) => void;
}

const mayChange = ({ create, update }: DocumentType) => create || update;

/** An article of the warehouse: what it costs, how much is there, on which shelf, under which codes. */
export function ArticleInStock({ article, type, update }: ArticleInStockProps) {
  const labels = withoutNulls(type.labelDefinitionLocations).filter(({ location }) => location === 'WAREHOUSE_OVERVIEW');
  const attach = async (scanned: ScannedCode | undefined) => {
    if (!article || !scanned) return;
    if (!mayChange(type)) return refuseScan(byKey('not_allowed'));
    const code = parseBarcode(scanned, { skipGS1: type.skipGS1BarcodeCheck });
    if (!code) return refuseScan(byKey('error_adding_barcode'));
    beep.success();
    const changed = await attachCode(code, { type, article });
    if (changed?.acIdent === article.acIdent) update(changed);
  };
  const scan = async () => attach(await scanBarcode());
  const print = async () => {
    const [only, another] = labels;
    const label = another ? await showOptionPicker(byKey('pick_label_type'), labels, ({ labelDefinition }) => labelDefinition?.name) : only;
    if (label && article) await printLabels(label, article);
  };
  const actions: Action[] = [
    { id: 'add_barcode', icon: <QrCodeIcon />, when: mayChange(type) && !!article, run: scan },
    { id: 'print_labels', icon: <PrintIcon />, when: !!article && labels.length > 0, run: print },
  ];
  return (
    <PageFrame wide data-testid="article_in_stock" title={byKey('idents_overview')} actions={<ActionButtons actions={actions} />}>
      {article ? <Facts article={article} type={type} attach={attach} scan={scan} /> : <PaneHint text={byKey('choose_article')} />}
    </PageFrame>
  );
}

interface FactsProps {
  article: Article;
  type: DocumentType;
  attach: (code: ScannedCode) => unknown;
  scan: () => unknown;
}

function Facts({ article, type, attach, scan }: FactsProps) {
  const { acIdent, acName, acUm, anExcise, anExciseP, tHeSetItemExtItemSubj: codes } = article;
  const field = type.warehousePositionTHeSetItemFieldName;
  const shelf = useShelf(article, field);
  useScans((text, symbology) => attach({ text, symbology }));
  return (
    <div className={css.article}>
      <h2>{withWholeNumbers(acName)}</h2>
      <SpacedHorizontalText label={byKey('code')} value={acIdent?.trim()} />
      {!type.articleDontShowPriceAnyWhere && (
        <>
          <SpacedHorizontalText label={byKey('price')} value={formatNumber(shownPrice(article, undefined, type))} />
          {(anExcise || anExciseP) !== 0 && <SpacedHorizontalText label="PN" value={formatNumber(anExcise)} />}
        </>
      )}
      {!type.articleDontShowStockAnyWhere && (
        <SpacedHorizontalText
          label={byKey('available_quantity')}
          value={suffix(formatNumber(available(article, undefined), { decimalDigits: type.quantityDecimalPlaces }), acUm)}
        />
      )}
      {truthy(field) && (
        <>
          <hr />
          <SpacedHorizontalText label={byKey('shelf')} value={shelf.text} />
        </>
      )}
      {!type.hideWarehouseSupplier && (
        <>
          <hr />
          <h3>{byKey('barcodes')}</h3>
          <SpacedHorizontalText bold="both" label={byKey('supplier')} value={byKey('barcode')} />
          {codes?.map((entry, index) => (
            <Fragment key={index}>{entry && <SpacedHorizontalText label={entry.acSubject ?? ''} value={entry.acCode} copyable />}</Fragment>
          ))}
        </>
      )}
      {!type.hideWarehouseItemActions && (
        <div className={css.actions}>
          <BigMaterialButton text={byKey('add_barcode')} onClick={scan} />
          <BigMaterialButton text={byKey('link_the_shelf')} color="inherit" onClick={() => shelf.link(type)} />
          <small>{byKey('barcode_for_linking_info')}</small>
        </div>
      )}
    </div>
  );
}

/** Each company keeps the shelf in another field of its articles. */
function useShelf({ acIdent }: Article, field: string | null) {
  const queries = useQueryClient();
  const queryKey = ['shelf', acIdent];
  const { data } = useQuery({
    queryKey,
    queryFn: truthy(field) ? () => handledQuery(THeSetItemOnlyOptionalFieldsQuery, { acIdent: acIdent ?? '' }, unnoticed) : skipToken,
    gcTime: 0,
  });
  const found = valueNamed(data?.singleTHeSetItem ?? {}, field ?? '');

  async function write(shelf: string | undefined, type: DocumentType) {
    if (shelf === undefined) return;
    if (!mayChange(type)) return showError(byKey('not_allowed'));
    const { updateTHeSetItem: updated } = await handledMutation(UpdateTHeSetItemMutation, {
      acIdent: acIdent ?? '',
      updates: { [field ?? '']: shelf },
    });
    if (!updated) return showError(byKey('error_while_linking_shelf'));
    await queries.invalidateQueries({ queryKey });
    await showInfo(byKey('shelf_linked_successfully'));
  }

  return {
    text: data && (truthy(found) ? String(found) : ' - '),
    async link(type: DocumentType) {
      if (!truthy(field)) return showError(byKey('shelf_linking_settings_not_configured'));
      const ways: Action<Promise<string | undefined>>[] = [
        { id: 'camera', run: async () => (await scanBarcode())?.text },
        { id: 'scanning', run: () => openDialog<string>((close) => <ShelfScanDialog close={close} />) },
        { id: 'manual_input', run: () => showManualInputDialog(byKey('manual_shelf_input'), { lines: 1 }) },
      ];
      await write(await showActions(byKey('choose'), ways), type);
    },
  };
}

/** Takes the next scan as it is: shelves have codes of the company's own. */
function ShelfScanDialog({ close }: { close: (shelf?: string) => void }) {
  useScans((text) => close(text));
  return (
    <DialogFrame title={byKey('link_the_shelf')} onClose={() => close()}>
      {byKey('scan_barcode_for_adding_shelf')}
    </DialogFrame>
  );
}
