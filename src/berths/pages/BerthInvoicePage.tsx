import AddIcon from '@mui/icons-material/Add';
import HeaderIcon from '@mui/icons-material/AssignmentOutlined';
import LinesIcon from '@mui/icons-material/FormatListBulleted';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { useEffect, useRef, useState } from 'react';
import { fiscalNumber } from '../../documents/documentKeys.ts';
import type { BerthDraft } from '../../documents/drafts/berthDraft.ts';
import { newDocumentTitle } from '../../documents/functionalities.ts';
import { nextNumber } from '../../offline/documentNumbers.ts';
import { sendWaiting } from '../../offline/queue.ts';
import { dprint } from '../../reports/log.ts';
import { reportError } from '../../reports/reports.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatMoney } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton, VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { classes } from '../../ui/classes.ts';
import { confirm, showError, showToast } from '../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { type PageTable, useBackGuard } from '../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { concludeInvoice, patience } from '../concludeInvoice.ts';
import { addServices } from '../enterLines.ts';
import { invoiceTotals } from '../issuedInvoice.ts';
import { learnOffers } from '../learnOffers.ts';
import { openInvoice, useInvoice } from '../openInvoice.ts';
import { presetInvoice } from '../startInvoice.ts';
import css from './BerthInvoicePage.module.css';
import { InvoiceHeader } from './InvoiceHeader.tsx';
import { InvoiceLines } from './InvoiceLines.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A new one, or one that was kept. */
    berthInvoice: PageProps<{ type: DocumentType; draft?: BerthDraft }>;
  }
}

/** The page on which a port's clerk bills a boat's stay. */
export default function BerthInvoicePage({ type, draft, close }: PageTable['berthInvoice']) {
  const [invoice] = useState(() => openInvoice({ type, draft }));
  const [tab, setTab] = useState<'header' | 'lines'>('header');
  const [number, setNumber] = useState<number>();
  const [hasTried, setHasTried] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  // The device keeps it; but neither a restart nor a repair of the local data comes in between.
  useBackGuard(async () => true);
  const total = useInvoice(invoice, ({ items }) => invoiceTotals(items ?? []).forPay);
  const count = useInvoice(invoice, ({ items }) => items?.length ?? 0);
  useEffect(() => () => void invoice.close(), [invoice]);
  useEffect(() => {
    void presetInvoice(invoice);
    learnOffers().catch((error) => dprint('Offers not learnt', error));
    // Invoices that wait take the numbers before this one. It is settled when this one is concluded.
    sendWaiting({ patience })
      .then(() => nextNumber(type))
      .then(setNumber, reportError);
  }, [invoice, type]);

  const conclude = async () => {
    setHasTried(true);
    const { items, payMethod, location } = invoice.now();
    if (!items?.length) return showToast(byKey('document_must_have_items'));
    if (!form.current?.checkValidity() || !payMethod || !location) return setTab('header');
    if (!(await confirm(byKey('are_you_sure_conclude_document')))) return;
    try {
      if (await concludeInvoice(invoice)) close();
    } catch (error) {
      reportError(error);
      await showError(byKey('invoice_was_not_concluded'));
    }
  };
  const keep = async () => {
    invoice.markAsOwn();
    await invoice.keep();
    close();
  };
  return (
    <PageFrame
      data-testid="berth-invoice"
      title={newDocumentTitle(type)}
      subtitle={fiscalNumber(number, type)}
      strip={
        <Tabs className={css.tabs} value={tab} variant="fullWidth" onChange={(_, chosen) => setTab(chosen)}>
          <Tab value="header" label={byKey('document_header')} icon={<HeaderIcon />} data-testid="header-tab" />
          <Tab value="lines" label={`${byKey('items')} (${count})`} icon={<LinesIcon />} data-testid="lines-tab" />
        </Tabs>
      }
      bottom={
        <div className={css.end}>
          <div data-testid="berth-total">
            <SpacedHorizontalText label={byKey('total')} value={formatMoney(total)} bold="both" />
          </div>
          <div className={css.buttons}>
            <BigMaterialButton text={byKey('save_for_later')} color="inherit" data-testid="save-for-later" onClick={keep} />
            <BigMaterialButton text={byKey('conclude_document')} data-testid="conclude-invoice" onClick={conclude} />
          </div>
        </div>
      }
    >
      <div className={css.panes}>
        <div className={classes(tab !== 'header' && css.away)}>
          <InvoiceHeader invoice={invoice} form={form} hasTried={hasTried} />
        </div>
        <div className={classes(tab !== 'lines' && css.away)}>
          <InvoiceLines invoice={invoice} />
        </div>
      </div>
      <VamoFloatingActionButton
        icon={<AddIcon />}
        tooltip={byKey('add_item')}
        data-testid="add-berth-line"
        onClick={async () => {
          await addServices(invoice);
          if (invoice.now().items?.length) setTab('lines');
        }}
      />
    </PageFrame>
  );
}
