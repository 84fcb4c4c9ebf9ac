import { useRef } from 'react';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { MasterDetail, useSideWidth } from '../../ui/frames/MasterDetail.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { AccountCustomers } from './AccountCustomers.tsx';
import css from './AccountsPage.module.css';
import { AccountCard, SummaryPanel } from './AnalysisCards.tsx';
import type { AccountKind } from './accountKinds.ts';
import { AnalysisMainPageQueryQuery, AnalysisPerAccountForTypeQuery } from './analysis.generated.ts';
import { FigureList } from './FigureList.tsx';
import { accountLevel, type Level } from './levels.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** All accounts of one kind. */
    accounts: PageProps<{ kind: AccountKind }>;
  }
}

/** The accounts of one kind, and beside them, or in their place, the customers of the chosen one. */
export default function AccountsPage({ kind }: PageTable['accounts']) {
  const { color, type } = kind;
  const frame = useRef<HTMLDivElement>(null);
  const isTablet = useSideWidth(frame, 'wide') !== 'none';
  const totals = useAnswer(AnalysisMainPageQueryQuery, {}).data?.analysisTotals?.[kind.totals];
  const answer = useAnswer(AnalysisPerAccountForTypeQuery, { type });
  const accounts = withoutNulls(answer.data?.analysisPerAccountForType);
  const level: Level = { title: byKey(kind.title), totals };
  const summary = <SummaryPanel level={level} color={color} />;
  return (
    <PageFrame wide title={byKey(kind.title)} data-testid="accounts">
      <div ref={frame} className={css.page}>
        {isTablet && summary}
        <div className={css.panes}>
          {/* The chosen account is known by its number, so that its figures are always the newest. */}
          <MasterDetail<number>
            side="wide"
            master={(select, chosen) => (
              <FigureList answer={answer} rows={accounts} header={isTablet ? undefined : summary}>
                {(account) => (
                  <AccountCard
                    account={account}
                    color={color}
                    selected={account.id === chosen}
                    onClick={type === 'MONEY' ? undefined : () => select(account.id)}
                  />
                )}
              </FigureList>
            )}
            detail={(chosen, hasBoth) => {
              const account = accounts.find(({ id }) => id === chosen);
              if (!account) return <PaneHint text={byKey('analysis_select_account')} />;
              return (
                <AccountCustomers
                  key={account.id}
                  account={account}
                  color={color}
                  path={hasBoth ? undefined : [level, accountLevel(account)]}
                />
              );
            }}
          />
        </div>
      </div>
    </PageFrame>
  );
}
