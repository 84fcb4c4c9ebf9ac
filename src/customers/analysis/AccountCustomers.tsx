import { useState } from 'react';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { SearchField } from '../../ui/fields/SearchField.tsx';
import { MasterDetail } from '../../ui/frames/MasterDetail.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import css from './AccountsPage.module.css';
import { CustomerCard, PathPanel, SummaryPanel } from './AnalysisCards.tsx';
import { AnalysisPerCustomerForAccountQuery } from './analysis.generated.ts';
import { CustomerDocuments } from './CustomerDocuments.tsx';
import { FigureList } from './FigureList.tsx';
import { type Account, accountLevel, customerLevel, foundCustomers, type Level } from './levels.ts';

interface AccountCustomersProps {
  account: Account;
  color: `#${string}`;
  /** The way down to this account, where the levels above aren't in sight. */
  path?: readonly Level[];
}

/** The customers of an account, and beside them, or in their place, the documents of the chosen one. */
export function AccountCustomers({ account, color, path }: AccountCustomersProps) {
  const [search, setSearch] = useState('');
  const answer = useAnswer(AnalysisPerCustomerForAccountQuery, { accountId: account.id });
  const all = withoutNulls(answer.data?.analysisPerCustomerForAccount);
  return (
    <div className={css.page}>
      {!path && <SummaryPanel level={accountLevel(account)} color={color} />}
      <div className={css.panes}>
        <MasterDetail<string>
          side="wide"
          master={(select, chosen, hasBoth) => (
            <div className={css.page}>
              {path && !hasBoth && <PathPanel path={path} color={color} />}
              <div className={css.search}>
                <SearchField hint={byKey('search')} value={search} onChange={setSearch} data-testid="analysis-search" />
              </div>
              <FigureList answer={answer} rows={foundCustomers(all, search)}>
                {(customer) => {
                  const code = customer.customer ?? '';
                  return <CustomerCard customer={customer} color={color} selected={code === chosen} onClick={() => select(code)} />;
                }}
              </FigureList>
            </div>
          )}
          detail={(chosen, hasBoth) => {
            const customer = all.find((one) => (one.customer ?? '') === chosen);
            if (!customer) return <PaneHint text={byKey('analysis_select_subject')} />;
            return (
              <CustomerDocuments
                key={chosen}
                customer={customer}
                accountId={account.id}
                color={color}
                path={path && !hasBoth ? [...path, customerLevel(customer)] : undefined}
              />
            );
          }}
        />
      </div>
    </div>
  );
}
