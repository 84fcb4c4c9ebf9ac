import { formatDate, formatNumber } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { HeaderText, SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import type { BerthDraft } from '../drafts/berthDraft.ts';
import type { DraftBase } from '../drafts/draft.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** Why a finished document still waits for the server. */
    unsentDocument: PageProps<{ draft: DraftBase }>;
  }
}

/** A document that the customer has and the server doesn't: what was sent, and why it wasn't taken. */
export default function UnsentDocumentPage({ draft }: PageTable['unsentDocument']) {
  const { number, payer, receiver, date, code, total } = submission(draft);
  const lines = [
    { label: byKey('internal_document_number'), value: number },
    ...(truthy(payer) && payer !== receiver ? [{ label: byKey('customer'), value: payer }] : []),
    { label: byKey('receiver'), value: receiver },
    { label: byKey('date'), value: formatDate(date) },
    { label: byKey('issuer_security_code_abbreviated'), value: code },
    { label: byKey('total'), value: total === undefined ? undefined : formatNumber(total) },
  ];
  return (
    <PageFrame title={byKey('unsaved_document')} subtitle={number || ' - '} data-testid="unsent-document-page">
      <HeaderText text={byKey('document')} />
      {lines.map(({ label, value }) => (
        <SpacedHorizontalText key={label} label={label} value={value?.trim() || ' - '} bold="right" />
      ))}
      <HeaderText text={byKey('errors')} color="var(--mui-palette-error-main)" />
      <strong>{draft.syncError?.trim() || ' - '}</strong>
    </PageFrame>
  );
}

/** Goods moves and berth invoices are sent in forms of their own. */
function submission(draft: PageTable['unsentDocument']['draft'] & Pick<BerthDraft, 'triedSubmitting' | 'serverModelMimic'>) {
  const { triedSubmittingGeneric: move, triedSubmitting: invoice } = draft;
  const printed = draft.serverModelTHeMoveMimic ?? draft.serverModelMimic;
  const fiscal = invoice && printed?.singleVHeMoveFiscalisation;
  return {
    number: move?.fiscalInternalNumber ?? fiscal?.acHrfiskalNumber,
    payer: move?.pantheonPayerAcSubject,
    receiver: move?.pantheonReceiverAcSubject ?? invoice?.customer?.acSubject,
    date: move?.documentDate ?? invoice?.date,
    code: move?.zKI ?? fiscal?.acZik,
    total: printed?.singleTHeMove?.anForPay,
  };
}
