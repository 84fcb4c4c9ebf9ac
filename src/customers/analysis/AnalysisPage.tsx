import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import SettingsIcon from '@mui/icons-material/Settings';
import { useAnswer } from '../../server/useAnswer.ts';
import { useUser } from '../../session/session.ts';
import { companyName } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { SummaryPanel } from './AnalysisCards.tsx';
import { accountKinds } from './accountKinds.ts';
import { AnalysisMainPageQueryQuery } from './analysis.generated.ts';
import { FigureList } from './FigureList.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** `isStandalone`: the user has nothing but the analysis. Then the page shows the company's name, and the way to the settings. */
    analysis: PageProps<{ isStandalone?: boolean }>;
  }
}

/** The totals of the company's money, customer and supplier accounts. */
export default function AnalysisPage({ isStandalone }: PageTable['analysis']) {
  const user = useUser();
  return (
    <PageFrame
      wide
      data-testid="analysis"
      title={(isStandalone && companyName(user)) || byKey('analysis')}
      actions={
        isStandalone && (
          <ActionButtons
            actions={[{ id: 'settings', icon: <SettingsIcon />, run: () => open('settings'), 'data-testid': 'settings_button' }]}
          />
        )
      }
    >
      <Totals />
    </PageFrame>
  );
}

function Totals() {
  const answer = useAnswer(AnalysisMainPageQueryQuery, {});
  const totals = answer.data?.analysisTotals;
  const kinds = accountKinds.filter((kind) => totals?.[kind.totals]?.length);
  if (answer.data && !kinds.length)
    return (
      <ErrorBox
        warning
        text={byKey('incorrect_setup_money_buyer_supplier_accounts_not_set')}
        subtitle={byKey('incorrect_setup_money_buyer_supplier_accounts_not_set_subtitle')}
      />
    );
  return (
    <FigureList answer={answer} rows={kinds}>
      {(kind) => (
        <SummaryPanel
          data-testid={`analysis-${kind.totals}`}
          level={{ title: byKey(kind.title), totals: totals?.[kind.totals] }}
          color={kind.color}
          tool={<ChevronRightIcon />}
          onClick={() => open('accounts', { kind })}
        />
      )}
    </FigureList>
  );
}
