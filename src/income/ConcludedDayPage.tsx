import PrintIcon from '@mui/icons-material/PrintOutlined';
import Divider from '@mui/material/Divider';
import LinearProgress from '@mui/material/LinearProgress';
import { listing } from '../documents/lists/listing.ts';
import { listSubtitle } from '../documents/lists/titles.ts';
import { printTicket } from '../printing/printTicket.ts';
import { failureText } from '../server/failure.ts';
import { handledQuery } from '../server/handled.ts';
import { useAnswer } from '../server/useAnswer.ts';
import { useUser } from '../session/session.ts';
import type { DocumentType } from '../session/user.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { formatDate } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { ActionButtons } from '../ui/actions.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { THeCashRegItemQuery } from './cashRegisters.generated.ts';
import { type ConcludedDay, concludedDayTicket, takingsOfConcluded } from './incomeTickets.ts';
import { Takings, TakingsHead, Total } from './Takings.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    concludedDay: PageProps<{ type: DocumentType; day: ConcludedDay }>;
  }
}

/** The money that lay in the cash register when it was concluded. */
export default function ConcludedDayPage({ type, day }: PageTable['concludedDay']) {
  const user = useUser();
  const variables = { acKey: day.ackey ?? '' };
  const { data, error, refetch } = useAnswer(THeCashRegItemQuery, variables);
  const print = async () => {
    const takings = takingsOfConcluded(await handledQuery(THeCashRegItemQuery, variables));
    if (user) await printTicket(concludedDayTicket(day, takings, user));
  };
  return (
    <PageFrame
      data-testid="concluded-day"
      title={byKey('cashiers_conclusion')}
      subtitle={listSubtitle(listing({ types: [type] }, user, new Date()))}
      actions={<ActionButtons actions={[{ id: 'print', icon: <PrintIcon />, run: print, 'data-testid': 'print-day' }]} />}
    >
      <TakingsHead />
      <SpacedHorizontalText label={byKey('date')} value={formatDate(day.addate) || ' -'} />
      <SpacedHorizontalText label={byKey('document_key')} value={asReadableKey(day.ackey, user?.companySettings)} />
      <Divider />
      {data ? (
        <Takings takings={takingsOfConcluded(data)} sum="deposit" total={day.anPaid} />
      ) : (
        <>
          {error ? <ErrorBox text={failureText(error)} onRetry={refetch} /> : <LinearProgress aria-label={byKey('loading')} />}
          <Total sum="deposit" total={day.anPaid} />
        </>
      )}
    </PageFrame>
  );
}
