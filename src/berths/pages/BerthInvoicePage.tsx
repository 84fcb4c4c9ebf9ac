/*
 * Lets an invoice be entered in two parts, header and lines, and then be concluded or kept for
 * later. One open invoice object holds the draft: the page creates it, the header and the lines
 * get the same object, and the page reads the total and the item count back from it. Windows wider
 * than 600 px get the buttons at the bottom and a floating add button, narrower ones a bar with
 * tabs. Concluding checks the draft, asks for confirmation and only then blocks the way back until
 * the attempt has ended.
 */
import AddIcon from '@mui/icons-material/Add';
import HeaderIcon from '@mui/icons-material/AssignmentOutlined';
import LinesIcon from '@mui/icons-material/FormatListBulleted';
import useMediaQuery from '@mui/material/useMediaQuery';
import { useEffect, useRef, useState } from 'react';
import type { BerthDraft } from '../../documents/drafts/berthDraft.ts';
import { newDocumentTitle } from '../../documents/functionalities.ts';
import { nameWithCode } from '../../documents/lists/parts.ts';
import { learnLastKey } from '../../offline/documentNumbers.ts';
import { sendWaiting } from '../../offline/queue.ts';
import { dprint } from '../../reports/log.ts';
import { reportError } from '../../reports/reports.ts';
import { customersPatience } from '../../server/silence.ts';
import type { DocumentType } from '../../session/user.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import { formatMoney } from '../../text/format.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton, VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { classes } from '../../ui/classes.ts';
import { confirm, showError, showToast } from '../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { TabBar } from '../../ui/frames/TabBar.tsx';
import { type PageTable, useBackGuard } from '../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { concludeInvoice } from '../concludeInvoice.ts';
import { addServices } from '../enterLines.ts';
import { invoiceTotals } from '../issuedInvoice.ts';
import { learnOffers } from '../learnOffers.ts';
import { openInvoice, pricedElsewhere, useInvoice } from '../openInvoice.ts';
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
  // Opened once for each mounted page. The object must stay the same between renders, because the
  // effects below depend on it and would close it and start over with another.
  const [invoice] = useState(() => openInvoice({ type, draft }));
  const [tab, setTab] = useState<'header' | 'lines'>('header');
  const [hasTried, setHasTried] = useState(false);
  // Points to the header's form. Both panes are rendered whichever tab is selected, so the form
  // can be checked while the lines are in front.
  const form = useRef<HTMLFormElement>(null);
  const hasPanes = useMediaQuery('(width > 600px)');
  // A ref and not state: the guard must read the value of the moment, and changing it needs no new
  // render.
  const isConcluding = useRef(false);
  // The device keeps it; but neither a restart nor a repair of the local data comes in between. Nobody leaves while their guest's bill is being made.
  useBackGuard(async () => !isConcluding.current);
  const total = useInvoice(invoice, ({ items }) => invoiceTotals(items ?? []).forPay);
  const count = useInvoice(invoice, ({ items }) => items?.length ?? 0);
  // The inner function is the cleanup, which closes the invoice when the page goes away. React
  // does not wait for a cleanup, hence the void.
  useEffect(() => () => void invoice.close(), [invoice]);
  // Three independent tasks start side by side and the page waits for none of them. Offers that
  // could not be learnt are only logged, while a failure in sending or in learning the last number
  // is reported.
  useEffect(() => {
    void presetInvoice(invoice);
    learnOffers().catch((error) => dprint('Offers not learnt', error));
    // The invoice gets its number when it is concluded, after all that wait; without a connection, from the last one that the device knows.
    sendWaiting({ patience: customersPatience })
      .then(() => learnLastKey(type))
      .catch(reportError);
  }, [invoice, type]);

  const conclude = async () => {
    // Set before the first check, so that a missing location or payment method is marked in the
    // header even if the attempt already ends for lack of items.
    setHasTried(true);
    // Read when the button is pressed, so the checks see the draft as it is then and not as it was
    // at the last render.
    const { items, payMethod, location } = invoice.now();
    if (!items?.length) return showToast(byKey('document_must_have_items'));
    // The form covers only its text fields. Location and payment method are picked with buttons
    // that take no part in form validation, so they are checked by hand; whichever is missing, the
    // header comes to the front.
    if (!form.current?.checkValidity() || !payMethod || !location) return setTab('header');
    const elsewhere = pricedElsewhere(invoice.now()).map(({ service }) => nameWithCode(service?.acName, service?.acIdent));
    // The Set names each service once: two lines of one service give one name in the warning. With
    // no such line the list is empty, and the question stands alone and is not critical.
    const news = elsewhere.length ? [byKey('price_of_x_is_from_another_location', [...new Set(elsewhere)].join('\n'))] : [];
    const question = [...news, byKey('are_you_sure_conclude_document')].join('\n\n');
    if (!(await confirm(question, { critical: news.length > 0 }))) return;
    // Raised only after the question has been answered, so the clerk can still leave until then.
    // The finally block lowers it after success, refusal and failure alike; otherwise the way back
    // would stay blocked.
    isConcluding.current = true;
    try {
      // A false answer without an error leaves the page open with the draft, and this page adds no
      // message.
      if (await concludeInvoice(invoice)) close();
    } catch (error) {
      reportError(error);
      // Only a LocalDataError adds its own message below the general one; for other errors the
      // reason stays undefined.
      const reason = error instanceof LocalDataError ? error.message : undefined;
      await showError(concat([byKey('invoice_was_not_concluded'), reason], '\n') ?? '');
    } finally {
      isConcluding.current = false;
    }
  };
  // Nothing is checked here, so an unfinished draft can be kept too. The page closes only after
  // keeping has succeeded; if that rejects, it stays open.
  const keep = async () => {
    invoice.markAsOwn();
    await invoice.keep();
    close();
  };
  const add = {
    tooltip: byKey('add_item'),
    'data-testid': 'add-berth-line',
    // The clerk may come back without having added anything, so the lines come to the front only
    // if the draft has some, be they new or from before.
    onClick: async () => {
      await addServices(invoice);
      if (invoice.now().items?.length) setTab('lines');
    },
  };
  // Constant typing keeps the ids as the literals "header" and "lines", which setTab requires.
  const tabs = [
    { id: 'header', label: byKey('document_header'), icon: <HeaderIcon /> },
    { id: 'lines', label: `${byKey('items')} (${count})`, icon: <LinesIcon /> },
  ] as const;
  const ending = (
    <div className={css.end}>
      <div data-testid="berth-total">
        <SpacedHorizontalText label={byKey('total')} value={formatMoney(total)} bold="both" />
      </div>
      <div className={css.buttons}>
        <BigMaterialButton text={byKey('save_for_later')} color="inherit" data-testid="save-for-later" onClick={keep} />
        <BigMaterialButton text={byKey('conclude_document')} data-testid="conclude-invoice" onClick={conclude} />
      </div>
    </div>
  );
  return (
    <PageFrame
      data-testid="berth-invoice"
      title={newDocumentTitle(type)}
      bottom={hasPanes && ending}
      bottomBar={
        !hasPanes && (
          <>
            <div className={css.bar} data-main-action>
              {ending}
            </div>
            <TabBar
              tabs={tabs.map(({ id, ...each }) => ({
                ...each,
                selected: tab === id,
                onClick: () => setTab(id),
                'data-testid': `${id}-tab`,
              }))}
              add={add}
            />
          </>
        )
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
      {hasPanes && <VamoFloatingActionButton icon={<AddIcon />} {...add} />}
    </PageFrame>
  );
}
