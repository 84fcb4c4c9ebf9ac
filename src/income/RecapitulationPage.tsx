import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import FilterIcon from '@mui/icons-material/FilterAltOutlined';
import PrintIcon from '@mui/icons-material/PrintOutlined';
import Divider from '@mui/material/Divider';
import LinearProgress from '@mui/material/LinearProgress';
import { useEffect, useEffectEvent, useState } from 'react';
import { isForNobody, type Listing, listing, setting } from '../documents/lists/listing.ts';
import { openList } from '../documents/lists/openList.ts';
import { listSubtitle } from '../documents/lists/titles.ts';
import { moveLimits } from '../moves/moveFilters.ts';
import { THeMovePagedQuery } from '../moves/moves.generated.ts';
import { printTicket } from '../printing/printTicket.ts';
import { failureText } from '../server/failure.ts';
import { handledQuery } from '../server/handled.ts';
import { useAnswer } from '../server/useAnswer.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { currentUser, useUser } from '../session/session.ts';
import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { countUnsavedDocuments } from '../storage/drafts/waitingDocuments.ts';
import { localData } from '../storage/localData.ts';
import { useLiveCount } from '../storage/useLive.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { formatDate } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { type Action, ActionButtons, showActions } from '../ui/actions.tsx';
import { showError } from '../ui/dialogs/messages.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../ui/frames/PullToRefresh.tsx';
import { FilterPanel } from '../ui/lists/FilterPanel.tsx';
import { useFilters } from '../ui/lists/filters.ts';
import { PanelButton, PanelOver } from '../ui/lists/SearchPage.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { pressable } from '../ui/pressable.ts';
import { HeaderText, SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { sendBills } from './concludeDay.ts';
import { type Recapitulation, recapitulationTicket, type SeenDocuments, takingsOfRecapitulation, totalOf } from './incomeTickets.ts';
import { DailyRecapQuery } from './recapitulation.generated.ts';
import { recapitulationFilters } from './recapitulationFilters.ts';
import { Takings } from './Takings.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** The money that came in with documents of this type, by ways of paying. */
    recapitulation: PageProps<{ type: DocumentType; pair?: DocumentTypePair }>;
  }
}

export default function RecapitulationPage({ type, pair }: PageTable['recapitulation']) {
  const user = useUser();
  const [list] = useState(() => listing({ types: [type], isHistory: true, pair }, currentUser(), new Date()));
  const filters = useFilters(recapitulationFilters(list));
  const [isFiltering, setIsFiltering] = useState(false);
  const variables = { docType: type.type ?? '', ...filters.variables };
  const [isSent, setIsSent] = useState(false);
  const { data, error, isFetching, refetch } = useAnswer(DailyRecapQuery, variables, { enabled: isSent });
  const waiting = useLiveCount((db) => countUnsavedDocuments(db, type.id)) ?? 0;
  useEffect(() => void sendBills().then(() => setIsSent(true)), []);
  /** Those that the server has got meanwhile count. */
  const countAgain = useEffectEvent(() => isSent && void refetch());
  // biome-ignore lint/correctness/useExhaustiveDependencies: each that has arrived changes the sums.
  useEffect(() => void countAgain(), [waiting]);
  const recapitulation = data?.dailyRecap;
  const takings = recapitulation ? takingsOfRecapitulation(recapitulation) : [];
  const acKeys = keysOf(recapitulation);
  const close = () => setIsFiltering(false);
  const key = (acKey: string | null | undefined) => (acKey ? asReadableKey(acKey, user?.companySettings) : '-');

  /** The paper has also what was sold since the page was last loaded. */
  const print = async ({ withDocuments }: { withDocuments: boolean }) => {
    await sendBills();
    const { count } = await countUnsavedDocuments(localData().db, type.id).executeTakeFirstOrThrow();
    const { dailyRecap: present } = await handledQuery(DailyRecapQuery, variables);
    const presentKeys = keysOf(present);
    // Without keys the server would answer documents of any day.
    if (!user || !present?.items?.length || (withDocuments && !presentKeys.length))
      return showError(byKey('no_documents_for_selected_period'));
    const documents = withDocuments ? await seenDocuments(list, presentKeys) : undefined;
    await printTicket(recapitulationTicket(present, user, { documents, waiting: count }));
  };
  const waysToPrint: Action[] = [
    { id: 'nominative_print', run: () => print({ withDocuments: false }) },
    { id: 'print_with_documents', run: () => print({ withDocuments: true }) },
  ];

  return (
    <PanelOver panel={isFiltering && <FilterPanel filters={filters} close={close} />} close={close}>
      <PageFrame
        data-testid="recapitulation"
        title={byKey('recapitulation')}
        subtitle={listSubtitle(list)}
        actions={
          <>
            <ActionButtons
              actions={[
                {
                  id: 'print',
                  icon: <PrintIcon />,
                  when: takings.length > 0,
                  run: () => showActions(byKey('print'), waysToPrint),
                  'data-testid': 'print-recapitulation',
                },
              ]}
            />
            <PanelButton label="filter" active={filters.isFiltered} onClick={() => setIsFiltering(true)}>
              <FilterIcon />
            </PanelButton>
          </>
        }
      >
        {data && (
          <PullToRefresh onRefresh={() => sendBills().then(() => refetch())}>
            <HeaderText text={byKey('by_pay_methods')} />
            <SpacedHorizontalText
              label={byKey('filter')}
              value={`${formatDate(filters.values.fromDate ?? list.now)} - ${formatDate(filters.values.toDate ?? list.now)}`}
            />
            <Divider />
            <SpacedHorizontalText label={byKey('document_date_from')} value={formatDate(recapitulation?.fromDate) || ' -'} />
            <SpacedHorizontalText label={byKey('document_date_to')} value={formatDate(recapitulation?.toDate) || ' -'} />
            <Divider />
            <div
              data-testid="documents-of-recapitulation"
              style={{ display: 'flex', alignItems: 'center' }}
              {...pressable(acKeys.length ? () => openList({ types: [type], isHistory: true, acKeys, pair }) : undefined)}
            >
              <div style={{ flex: 1 }}>
                <SpacedHorizontalText label={byKey('first_document')} value={key(recapitulation?.fromDoc)} />
                <SpacedHorizontalText label={byKey('last_document')} value={key(recapitulation?.toDoc)} />
              </div>
              {acKeys.length > 0 && <ChevronRightIcon color="primary" />}
            </div>
            <Divider />
            <Takings takings={takings} sum="total" total={totalOf(takings)} />
            {waiting > 0 && <SpacedHorizontalText label={byKey('bills_not_counted_yet')} value={String(waiting)} error />}
            {isFetching && <LinearProgress aria-label={byKey('loading')} />}
          </PullToRefresh>
        )}
        {!data && (error ? <ErrorBox text={failureText(error)} onRetry={refetch} /> : <LinearProgress aria-label={byKey('loading')} />)}
      </PageFrame>
    </PanelOver>
  );
}

const keysOf = (recapitulation: Pick<Recapitulation, 'acKeys'> | null | undefined) => withoutNulls(recapitulation?.acKeys);

async function seenDocuments(list: Listing, acKeys: string[]): Promise<SeenDocuments> {
  const { user } = list;
  const { docTypes, acKeyIn, anUserIns, ...limits } = {
    ...moveLimits({ ...list, acKeys }),
    acDelivery: setting(list, 'filterByAcDelivery') ? user?.pantheonUser?.pantheonAcDelivery : undefined,
    acDept: setting(list, 'filterByAcDept'),
  };
  if (isForNobody({ ...limits, anUserIns }, user)) return { nodes: [], areAllOwn: true };
  const { tHeMovePagedParametrizedDto: found } = await handledQuery(THeMovePagedQuery, {
    ...limits,
    docTypes,
    acKeyIn,
    anUserIns,
    search: '',
    first: 10_000,
    sortField: 'AC_KEY',
    sortDescending: true,
  });
  return { nodes: found?.nodes ?? [], areAllOwn: !!anUserIns && !Object.values(limits).some(Boolean) };
}
