import AddIcon from '@mui/icons-material/Add';
import AttachmentsIcon from '@mui/icons-material/AttachFile';
import ArticlesIcon from '@mui/icons-material/Category';
import CheckIcon from '@mui/icons-material/Check';
import HeaderIcon from '@mui/icons-material/DescriptionOutlined';
import LinesIcon from '@mui/icons-material/FormatListBulleted';
import PalletIcon from '@mui/icons-material/Pallet';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { codeAndName } from '../../customers/customer.ts';
import { secondDisplay } from '../../device/screen/secondDisplay.ts';
import { reportError } from '../../reports/reports.ts';
import { LookUpProgress } from '../../scanning/LookUpProgress.tsx';
import { forgoScans, useScans } from '../../scanning/scans.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { confirm, withdrawMessage } from '../../ui/dialogs/messages.tsx';
import { useSideWidth } from '../../ui/frames/MasterDetail.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { TabBar } from '../../ui/frames/TabBar.tsx';
import { HasWayBack } from '../../ui/frames/wayBack.tsx';
import { useKeys } from '../../ui/keys.ts';
import type { PageTable } from '../../ui/navigation.tsx';
import { useBackGuard } from '../../ui/navigation.tsx';
import { settleBeforeDiscarding } from '../concluding/discarding.ts';
import { isCreditNote, isHiddenElement } from '../documentTypes.ts';
import type { Pallet } from '../drafts/draftLine.ts';
import { draftTitle } from '../drafts/draftTitle.ts';
import { hasDraftsInMenu, newDocumentTitle } from '../functionalities.ts';
import { offerBin } from '../unfinished/showDrafts.ts';
import { carryOut, pickArticleForLine } from './actions.ts';
import { AttachmentsTab } from './attachments/AttachmentsTab.tsx';
import { conclude } from './conclude.ts';
import { afterDigit } from './decisions.ts';
import { EditorActions } from './EditorActions.tsx';
import css from './EditorPage.module.css';
import { ConcludeBar } from './header/ConcludeBar.tsx';
import { HeaderTab } from './header/HeaderTab.tsx';
import { useTotals } from './header/TotalsBlock.tsx';
import { ArticlesAndLines } from './lines/ArticlesAndLines.tsx';
import { LinesTab } from './lines/LinesTab.tsx';
import { type OpenDocument, useDraft, useView } from './openDocument.ts';
import { DocumentPallet } from './scanning/DocumentPallet.tsx';
import { changePallet, endPallet, isFilledByPallets, startPallet } from './scanning/pallets.ts';
import { scanTaker } from './scanning/scans.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A document is entered; it belongs to the page, which closes it. */
    documentEditor: PageProps<{ document: OpenDocument }>;
  }
}

interface LayoutProps {
  document: OpenDocument;
  bar: { title: string; subtitle?: string; actions: ReactNode; strip: ReactNode };
  close: () => void;
}

/** The page on which a document is entered: its header, its lines and its attachments. */
export default function EditorPage({ document, close }: PageTable['documentEditor']) {
  const { type, view } = document;
  const frame = useRef<HTMLDivElement>(null);
  const side = useSideWidth(frame, 'form');
  const isConcluding = useView(document, (state) => state.isConcluding);
  const takeScan = useMemo(() => scanTaker(document), [document]);
  useScans((text, symbology) => (view.getState().isConcluding ? forgoScans([text]) : takeScan({ text, symbology })));
  useKeys((key) => view.getState().isConcluding || press(key, document, close));
  useBackGuard(() => mayLeave(document));
  useEffect(() => () => void document.close(), [document]);
  // It was said of another one. Its way to the bin leads to the drafts too, where this one could be opened a second time.
  useEffect(() => withdrawMessage(byKey('document_is_in_bin')), []);

  const bar = {
    title: draftTitle(document.now(), document.company) ?? newDocumentTitle(type),
    subtitle: document.now().uid?.split('-')[0],
    actions: <EditorActions document={document} takeScan={takeScan} />,
    strip: <DocumentPallet document={document} onClick={() => changePallet(document)} />,
  };
  const layout = { document, bar, close };
  return (
    <div ref={frame} className={css.page} inert={isConcluding} data-testid="new_document_build_page">
      {side && type.useVerySmallMobileInterface && <SmallLayout {...layout} />}
      {side &&
        !type.useVerySmallMobileInterface &&
        (side === 'none' ? <PhoneLayout {...layout} /> : <TabletLayout {...layout} side={side} />)}
      <LookingUp document={document} />
      <CustomerDisplay document={document} />
    </div>
  );
}

/** The screen that faces the customer: it shows the document's sum until this page closes, also while the receipt prints. */
function CustomerDisplay({ document }: Pick<LayoutProps, 'document'>) {
  const { forPayTotal } = useTotals(document);
  const currency = useDraft(document, (draft) => draft.currency);
  const display = useRef<ReturnType<typeof secondDisplay.open>>(undefined);
  useEffect(() => {
    const opened = secondDisplay.open('newDocument');
    display.current = opened;
    return opened.close;
  }, []);
  const isCredited = isCreditNote(document.type);
  useEffect(() => display.current?.show({ forPayTotal, currency, isCredited }), [forPayTotal, currency, isCredited]);
  return null;
}

function LookingUp({ document }: Pick<LayoutProps, 'document'>) {
  const isPricing = useView(document, ({ payerPrices }) => !!payerPrices);
  return <LookUpProgress lookUps={document.lookUps} hasMore={isPricing} />;
}

function PhoneLayout({ document, bar, close }: LayoutProps) {
  const { view, type } = document;
  const tab = useView(document, (state) => state.tab);
  const hasPanes = !!type.newNewDocumentInputType;
  const pane = useView(document, (state) => state.pane);
  const customer = useDraft(document, (draft) => codeAndName(draft.customer).join(' '));
  useEffect(() => {
    if (!hasPanes) return;
    view.setState({ pane: 'lines' });
    return () => view.setState({ pane: undefined });
  }, [hasPanes, view]);
  const add = tab !== 'attachments' &&
    !isHiddenElement('add-new-item-button', type.hideDocumentElements) && {
      tooltip: byKey('add_item'),
      'data-testid': 'add-new-item-button',
      onClick: () => pickArticleForLine(document),
    };
  const areArticlesShown = tab === 'lines' && pane === 'articles';
  const tabs = [
    {
      label: byKey('document_header'),
      icon: <HeaderIcon />,
      selected: tab === 'header',
      onClick: () => view.setState({ tab: 'header' }),
      'data-testid': 'header-icon-button',
    },
    hasPanes && {
      label: byKey('articles'),
      icon: <ArticlesIcon />,
      selected: areArticlesShown,
      onClick: () => view.setState({ tab: 'lines', pane: 'articles' }),
      'data-testid': 'articles-icon-button',
    },
    {
      label: byKey('items'),
      icon: <LinesIcon />,
      selected: tab === 'lines' && !areArticlesShown,
      onClick: () => view.setState({ tab: 'lines', pane: pane && 'lines' }),
      'data-testid': 'items-icon-button',
    },
    type.allowGenericDocumentTypeImageAttachments && {
      label: byKey('attachments'),
      icon: <AttachmentsIcon />,
      selected: tab === 'attachments',
      onClick: () => view.setState({ tab: 'attachments' }),
      'data-testid': 'attachments-icon-button',
    },
  ].filter((each) => !!each);
  const Lines = hasPanes ? ArticlesAndLines : LinesTab;
  return (
    <PageFrame
      {...bar}
      // The customer stands above the lines only: the header shows them anyway.
      subtitle={tab === 'header' ? bar.subtitle : concat([bar.subtitle, customer], ' · ')}
      wide
      bottomBar={
        <>
          <ConcludeBar document={document} close={close} />
          <TabBar tabs={tabs} add={add} />
        </>
      }
    >
      {tab === 'header' && <HeaderTab document={document} close={close} />}
      {tab === 'lines' && <Lines document={document} />}
      {tab === 'attachments' && <AttachmentsTab document={document} />}
    </PageFrame>
  );
}

function TabletLayout({ document, bar, close, side }: LayoutProps & { side: string }) {
  return (
    <>
      <section style={{ flex: `0 0 ${side}` }}>
        <PageFrame {...bar} wide bottomBar={<ConcludeBar document={document} close={close} />}>
          <HeaderTab document={document} close={close} />
        </PageFrame>
      </section>
      <section>
        <HasWayBack value={false}>
          <PageFrame title={byKey('items')} subtitle={bar.subtitle} wide>
            <LinesTab document={document} />
            <VamoFloatingActionButton
              icon={<AddIcon />}
              tooltip={byKey('add_item')}
              data-testid="add-item-bottom-bar-button"
              onClick={() => pickArticleForLine(document)}
            />
          </PageFrame>
        </HasWayBack>
      </section>
    </>
  );
}

/** For terminals with a screen of a few centimetres: nothing but the lines, unless the header lacks something when the document is concluded. */
function SmallLayout({ document, bar, close }: LayoutProps) {
  const tab = useView(document, (state) => state.tab);
  const pallet = useDraft(document, (draft) => draft.pallet);
  const tabs = [
    {
      label: byKey('conclude_document'),
      icon: <CheckIcon />,
      'data-testid': 'header-icon-button',
      onClick: () => conclude(document, close),
    },
    isFilledByPallets(document)
      ? palletTab(document, pallet)
      : {
          label: byKey('add'),
          icon: <AddIcon />,
          'data-testid': 'items-add-icon-button',
          onClick: () => pickArticleForLine(document),
        },
  ];
  return (
    <PageFrame {...bar} wide bottomBar={<TabBar tabs={tabs} />}>
      {tab === 'header' ? <HeaderTab document={document} close={close} /> : <LinesTab document={document} small />}
    </PageFrame>
  );
}

const palletTab = (document: OpenDocument, pallet: Pallet | undefined) =>
  pallet
    ? { label: byKey('end_pallet'), icon: <PalletIcon />, 'data-testid': 'items-pallet-end-button', onClick: () => endPallet(document) }
    : {
        label: byKey('start_pallet'),
        icon: <PalletIcon />,
        'data-testid': 'items-pallet-start-button',
        onClick: () => startPallet(document),
      };

/** A digit opens that line, Enter concludes. */
function press(key: string, document: OpenDocument, close: () => void) {
  if (key === 'Enter') return conclude(document, close);
  const decision = /^[1-9]$/.test(key) && afterDigit(Number(key), document.view.getState().lines, document);
  if (decision) void carryOut(decision, document);
}

async function mayLeave(document: OpenDocument): Promise<boolean> {
  if (!(await document.lookUps.settle()) || document.view.getState().isConcluding) return false;
  const { isDirty } = document.now();
  // What was entered right before is in the bin too.
  const kept = isDirty && document.keep().catch(reportError);
  const wantsToKeep = isDirty ? await confirm(byKey('save_document_for_later_confirm'), { noIsDestructive: true }) : false;
  if (wantsToKeep === undefined) return false;
  await kept;
  if (wantsToKeep) await document.keep();
  else if (await settleBeforeDiscarding(document)) await document.discard();
  else return false;
  if (isDirty && !wantsToKeep && !hasDraftsInMenu(document.type)) await offerBin(document);
  return true;
}
