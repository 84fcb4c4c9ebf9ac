import PrintIcon from '@mui/icons-material/PrintOutlined';
import { issuedTicket } from '../../berths/berthTicket.ts';
import { sendWaiting } from '../../offline/queue.ts';
import { printableOf } from '../../offline/queuedRows.ts';
import { useRuns } from '../../offline/runs.ts';
import { existing } from '../../printing/papers/existing.ts';
import { printTicket } from '../../printing/printTicket.ts';
import type { Ticket } from '../../printing/ticket.ts';
import { moveTicket } from '../../printing/tickets/moveTicket.ts';
import type { TicketSettings } from '../../printing/tickets/parts.ts';
import { reportError } from '../../reports/reports.ts';
import { readReason } from '../../server/failure.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { useUser } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { useLive } from '../../storage/useLive.ts';
import { formatDate, formatNumber } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showToast } from '../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { HeaderText, SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import type { BerthDraft } from '../drafts/berthDraft.ts';
import type { Draft, DraftBase } from '../drafts/draft.ts';
import { formatQuantity } from '../formatQuantity.ts';
import type { SavedLine } from '../lists/kind.ts';
import { nameWithCode } from '../lists/parts.ts';
import { SavedLineCard } from '../lists/SavedLineCard.tsx';
import type { ListedDraft } from './drafts.ts';
import css from './UnsentDocumentPage.module.css';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** Why a finished document still waits for the server, and a way to send it now. */
    unsentDocument: PageProps<{ draft: DraftBase; place: ListedDraft }>;
  }
}

type Finished = DraftBase & Pick<BerthDraft, 'triedSubmitting' | 'serverModelMimic'>;

/** A document that the customer has and the server doesn't: what was sent, and why it wasn't taken. It may go out while somebody reads this. */
export default function UnsentDocumentPage({ draft, place }: PageTable['unsentDocument']) {
  const user = useUser();
  const type = documentTypes(user).find(({ id }) => id === place.userDocId);
  const state = useSendingState(place, draft);
  const isSending = useRuns(({ documents }) => !!documents);
  const { number, payer, receiver, date, code, total } = submission(draft);
  const lines = [
    { label: byKey('internal_document_number'), value: number },
    ...(truthy(payer) ? [{ label: byKey('customer'), value: payer }] : []),
    { label: byKey('recipient'), value: receiver },
    { label: byKey('date'), value: formatDate(date) },
    { label: byKey('issuer_security_code_abbreviated'), value: code },
    { label: byKey('total'), value: total === undefined ? undefined : formatNumber(total) },
  ];
  const { reason, details } = readReason(state.syncError);
  const goods = type ? withoutNulls(printableOf(draft)?.singleTHeMove?.tHeMoveItem).map((line, index) => lineOf(line, index, type)) : [];
  const send = async () => {
    await sendWaiting().catch(reportError);
    const { waits } = sendingState(await selectEntries(localData().db, place).execute());
    if (waits) showToast(byKey('document_still_waits'));
  };
  return (
    <PageFrame
      title={byKey('unsaved_document')}
      subtitle={number || ' - '}
      data-testid="unsent-document-page"
      actions={
        <ActionButtons
          actions={[
            {
              id: 'print_to_bluetooth_printer',
              icon: <PrintIcon />,
              when: !!type,
              run: () => type && user && printTicket(receiptOf(draft, { type, user })),
              'data-testid': 'print-unsent-document',
            },
          ]}
        />
      }
      bottom={
        state.waits && (
          <BigMaterialButton
            data-testid="send_now"
            text={byKey(isSending ? 'sending' : 'send_now')}
            onClick={isSending ? undefined : send}
          />
        )
      }
    >
      <p role="status">
        {byKey(state.waits ? 'document_is_sent_by_itself' : state.isSaved ? 'document_is_sent' : 'document_is_unfinished_again')}
      </p>
      <HeaderText text={byKey('document')} />
      {lines.map(({ label, value }) => (
        <SpacedHorizontalText key={label} label={label} value={value?.trim() || ' - '} bold="right" />
      ))}
      {reason && (
        <>
          <HeaderText text={byKey('errors')} color="var(--mui-palette-error-main)" />
          <strong>{reason}</strong>
        </>
      )}
      {details && <SpacedHorizontalText label={byKey('for_the_support')} value={details} />}
      {goods.length > 0 && <HeaderText text={byKey('items')} />}
      <div className={css.goods}>
        {goods.map((line) => (
          <SavedLineCard key={line.anNo} line={line} />
        ))}
      </div>
    </PageFrame>
  );
}

/** The receipt that the customer has got. */
const receiptOf = ({ serverModelTHeMoveMimic: move, serverModelMimic: invoice }: Finished, settings: TicketSettings): Ticket =>
  move ? moveTicket(move, settings) : issuedTicket(existing(invoice), settings);

type PrintedLine = NonNullable<NonNullable<NonNullable<THeMovePDFQuery['singleTHeMove']>['tHeMoveItem']>[number]>;

const lineOf = ({ acName, acIdent, acUm, acNote, anQty, anPvforPay }: PrintedLine, index: number, type: DocumentType): SavedLine => ({
  anNo: index + 1,
  name: acName,
  code: acIdent,
  note: acNote,
  cells: [{ label: acUm?.trim() || byKey('quantity'), value: formatQuantity(anQty, type) }],
  total: type.articleDontShowPriceAnyWhere ? undefined : { label: byKey('total'), value: formatNumber(anPvforPay) },
});

/** The state of the document by now: it may have been sent since the list was drawn. */
function useSendingState(place: ListedDraft, known: DraftBase) {
  const entries = useLive((db) => selectEntries(db, place));
  return entries ? sendingState(entries) : { waits: true, isSaved: false, syncError: known.syncError };
}

function sendingState(entries: readonly { text: string }[]) {
  const stored: Partial<DraftBase> | undefined = entries[0] && JSON.parse(entries[0].text);
  return { waits: !!stored?.isUnsavedButFinalized, isSaved: !stored, syncError: stored?.syncError };
}

/** Goods moves and berth invoices are sent in forms of their own. */
function submission(draft: Finished & Pick<Draft, 'customer'>) {
  const { triedSubmittingGeneric: move, triedSubmitting: invoice } = draft;
  const printed = printableOf(draft);
  const fiscal = invoice && printed?.singleVHeMoveFiscalisation;
  const { customer } = draft;
  const receiver = move?.pantheonReceiverAcSubject ?? customer?.acSubject;
  const payer = move?.pantheonPayerAcSubject;
  return {
    number: move?.fiscalInternalNumber ?? fiscal?.acHrfiskalNumber,
    payer: payer && payer !== receiver ? nameWithCode(customer?.acPayerNavigation?.acName2, payer) : '',
    receiver: nameWithCode(customer?.acName2, receiver),
    date: move?.documentDate ?? invoice?.date,
    code: move?.zKI ?? fiscal?.acZik,
    total: printed?.singleTHeMove?.anForPay,
  };
}
