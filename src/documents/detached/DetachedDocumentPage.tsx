import AddIcon from '@mui/icons-material/Add';
import HeaderIcon from '@mui/icons-material/DescriptionOutlined';
import LinesIcon from '@mui/icons-material/FormatListBulleted';
import LinearProgress from '@mui/material/LinearProgress';
import { useRef, useState } from 'react';
import { codeAndName } from '../../customers/customer.ts';
import type { DocumentType } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { useLive } from '../../storage/useLive.ts';
import { formatNumber } from '../../text/format.ts';
import { concat, truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialTextButton, VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { useSideWidth } from '../../ui/frames/MasterDetail.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { TabBar } from '../../ui/frames/TabBar.tsx';
import { HasWayBack } from '../../ui/frames/wayBack.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { open } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { Figures, ListItemBodyText, ListItemHeaderText, SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { customerTitle } from '../documentTypes.ts';
import editorCss from '../editor/EditorPage.module.css';
import { formatQuantity } from '../formatQuantity.ts';
import { addDetachedLines } from './addLines.ts';
import css from './DetachedDocumentPage.module.css';
import { detachedHeader, detachedLines, setIssuer, setPayer, setWarehouse } from './detachedDocuments.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A document that stays on this device. */
    detachedDocument: PageProps<{ acId: string; type: DocumentType }>;
  }
}

type Props = PageTable['detachedDocument'];

/** The page on which a document is entered that stays on this device. */
export default function DetachedDocumentPage(props: Props) {
  const [tab, setTab] = useState<'header' | 'lines'>('header');
  const frame = useRef<HTMLDivElement>(null);
  const side = useSideWidth(frame);
  const [document] = useLive((db) => detachedHeader(db, props.acId)) ?? [];
  const customer = codeAndName({ acSubject: document?.issuer ?? null, acName2: document?.issuerName ?? null }).join(' ');
  const bar = { title: byKey('new_document'), subtitle: props.type.type };
  const add = { tooltip: byKey('add_item'), 'data-testid': 'add-new-item-button', onClick: () => addDetachedLines(props) };
  const headerTab = { label: byKey('document_header'), icon: <HeaderIcon />, 'data-testid': 'header-icon-button' };
  const linesTab = { label: byKey('items'), icon: <LinesIcon />, 'data-testid': 'items-icon-button' };
  const tabs = [
    { ...headerTab, selected: tab === 'header', onClick: () => setTab('header') },
    { ...linesTab, selected: tab === 'lines', onClick: () => setTab('lines') },
  ];
  return (
    <div ref={frame} className={editorCss.page}>
      {side === 'none' && (
        <PageFrame
          {...bar}
          subtitle={tab === 'header' ? bar.subtitle : concat([bar.subtitle, customer], ' · ')}
          wide
          bottomBar={<TabBar tabs={tabs} add={add} />}
        >
          {tab === 'header' ? <Header {...props} /> : <Lines {...props} />}
        </PageFrame>
      )}
      {side && side !== 'none' && (
        <>
          <section style={{ flex: `0 0 ${side}` }}>
            <PageFrame {...bar} wide>
              <Header {...props} />
            </PageFrame>
          </section>
          <section>
            <HasWayBack value={false}>
              <PageFrame title={byKey('items')} wide>
                <Lines {...props} />
                <VamoFloatingActionButton icon={<AddIcon />} {...add} />
              </PageFrame>
            </HasWayBack>
          </section>
        </>
      )}
    </div>
  );
}

function Header({ acId, type }: Props) {
  const [document] = useLive((db) => detachedHeader(db, acId)) ?? [];
  if (!document) return <LinearProgress aria-label={byKey('loading')} />;
  const { db } = localData();

  const chooseCustomer = async (set: typeof setIssuer) => {
    const customer = await open('customerPicker', { type });
    if (customer?.acSubject && !(await set(db, acId, customer.acSubject)))
      await showError(byKey('customer_x_not_on_this_device', customer.acSubject.trim()));
  };
  const chooseWarehouse = async () => {
    const warehouse = await open('warehousePicker');
    if (warehouse?.acSubject) await setWarehouse(db, acId, warehouse.acSubject);
  };
  return (
    <div className={css.header}>
      <BigMaterialTextButton
        data-testid="customer-button"
        overline={customerTitle(type)}
        text={document.issuer}
        subtitle={document.issuerName}
        onClick={() => chooseCustomer(setIssuer)}
      />
      <BigMaterialTextButton
        data-testid="payer-button"
        overline={byKey('customer')}
        text={document.payer}
        subtitle={document.payerName}
        onClick={() => chooseCustomer(setPayer)}
      />
      {!!document.anRebate && <SpacedHorizontalText label={byKey('customer_rebate')} value={`${formatNumber(document.anRebate)}%`} />}
      <BigMaterialTextButton
        data-testid="warehouse-button"
        overline={byKey('warehouse')}
        text={document.warehouse}
        onClick={chooseWarehouse}
      />
    </div>
  );
}

function Lines({ acId, type }: Props) {
  const lines = useLive((db) => detachedLines(db, acId));
  if (!lines) return <LinearProgress aria-label={byKey('loading')} />;
  if (!lines.length) return <ErrorBox text={byKey('no_data')} warning />;
  return (
    <div className={css.items}>
      {lines.map(({ row, acIdent, acName, acUm, acNote, anQty, anPrice, anRebate1, anRebate2, anRebate3 }) => {
        const rebates = [anRebate1, anRebate2, anRebate3].flatMap((rebate) => (rebate ? `${formatNumber(rebate)}%` : []));
        const hasPrice = !type.articleDontShowPriceAnyWhere;
        return (
          <ListItem
            key={row}
            data-testid={`${acIdent}:${anQty}`}
            header={<ListItemHeaderText text={concat([acIdent, acName], ' ')} />}
            body={
              <Figures>
                <ListItemBodyText label={byKey('quantity')} text={formatQuantity(anQty, type, acUm)} />
                {hasPrice && <ListItemBodyText label={byKey('price')} text={formatNumber(anPrice ?? 0)} textAlign="end" />}
                {rebates.length > 0 && <ListItemBodyText label={byKey('rebate')} text={rebates.join(' + ')} textAlign="end" />}
              </Figures>
            }
            footer={truthy(acNote) ? acNote : undefined}
          />
        );
      })}
    </div>
  );
}
