import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import PrintIcon from '@mui/icons-material/PrintOutlined';
import Divider from '@mui/material/Divider';
import LinearProgress from '@mui/material/LinearProgress';
import { fiscalNumber } from '../documents/documentKeys.ts';
import { listing } from '../documents/lists/listing.ts';
import { openList } from '../documents/lists/openList.ts';
import { listSubtitle } from '../documents/lists/titles.ts';
import { printTicket } from '../printing/printTicket.ts';
import { failureText } from '../server/failure.ts';
import { handledQuery } from '../server/handled.ts';
import { loaded } from '../server/loaded.ts';
import { useAnswer } from '../server/useAnswer.ts';
import { useUser } from '../session/session.ts';
import type { DocumentType } from '../session/user.ts';
import { countUnsavedDocuments } from '../storage/drafts/waitingDocuments.ts';
import { localData } from '../storage/localData.ts';
import { formatDate } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { ActionButtons } from '../ui/actions.tsx';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { showError } from '../ui/dialogs/messages.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../ui/frames/PullToRefresh.tsx';
import { type PageTable, stayingHere } from '../ui/navigation.tsx';
import { pressable } from '../ui/pressable.ts';
import { SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { THeMoveDailyIncomeQuery } from './cashRegisters.generated.ts';
import { concludeDay, sendBills } from './concludeDay.ts';
import { openDayTicket, takingsOf, totalOf } from './incomeTickets.ts';
import { Takings, TakingsHead } from './Takings.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** The money that has come into the user's cash register since it was last concluded. */
    openDay: PageProps<{ type: DocumentType }>;
  }
}

export default function OpenDayPage({ type }: PageTable['openDay']) {
  const user = useUser();
  const variables = { acDocType: type.type ?? '' };
  const { data, error, isFetching, refetch } = useAnswer(THeMoveDailyIncomeQuery, variables);
  const day = data?.tHeMoveDailyIncomeSummary;
  const takings = day ? takingsOf(day) : [];
  const conclude = async () => {
    await loaded(() => concludeDay(type));
    await refetch();
  };
  /** The money is handed over with this ticket: so it has also what was sold since the page was last loaded. */
  const print = async () => {
    const isHere = stayingHere();
    await sendBills();
    if (!isHere()) return;
    const { count: waiting } = await countUnsavedDocuments(localData().db, type.id).executeTakeFirstOrThrow();
    const { tHeMoveDailyIncomeSummary: present } = await handledQuery(THeMoveDailyIncomeQuery, variables);
    if (!present?.items?.length) return showError(byKey('nothing_to_conclude'));
    if (user) await printTicket(openDayTicket(present, type, user, { waiting }));
  };
  const body = data && (
    <PullToRefresh onRefresh={refetch}>
      <TakingsHead text={byKey('unclosed_documents')} />
      <SpacedHorizontalText label={byKey('date_from')} value={formatDate(day?.fromDate) || ' -'} />
      <SpacedHorizontalText label={byKey('date_to')} value={formatDate(day?.toDate) || ' -'} />
      <Divider />
      <div
        data-testid="documents-of-day"
        style={{ display: 'flex', alignItems: 'center' }}
        {...pressable(() => openList({ types: [type] }))}
      >
        <div style={{ flex: 1 }}>
          <SpacedHorizontalText label={byKey('from_number')} value={fiscalNumber(day?.fromDoc, type)} />
          <SpacedHorizontalText label={byKey('to_number')} value={fiscalNumber(day?.toDoc, type)} />
        </div>
        <ChevronRightIcon color="primary" />
      </div>
      <Divider />
      <Takings takings={takings} sum="deposit" total={totalOf(takings)} />
      {isFetching && <LinearProgress aria-label={byKey('loading')} />}
    </PullToRefresh>
  );
  return (
    <PageFrame
      data-testid="open-day"
      title={byKey('cashiers_conclusion')}
      subtitle={listSubtitle(listing({ types: [type] }, user, new Date()))}
      actions={
        <ActionButtons
          actions={[
            {
              id: 'print',
              icon: <PrintIcon />,
              when: takings.length > 0,
              run: print,
              'data-testid': 'print-day',
            },
          ]}
        />
      }
      bottom={
        <BigMaterialButton
          data-testid="conclude-day"
          text={byKey('cash_register_conclusion')}
          onClick={takings.length && !isFetching ? conclude : undefined}
        />
      }
    >
      {body || (error ? <ErrorBox text={failureText(error)} onRetry={refetch} /> : <LinearProgress aria-label={byKey('loading')} />)}
    </PageFrame>
  );
}
