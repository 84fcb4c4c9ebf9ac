import MoreIcon from '@mui/icons-material/MoreVert';
import { showOpenItems } from '../../pdf/showOpenItems.ts';
import { loaded } from '../../server/loaded.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { startOfDay } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons, showActions } from '../../ui/actions.tsx';
import css from './AccountsPage.module.css';
import { CustomerDocumentCard, PathPanel, SummaryPanel } from './AnalysisCards.tsx';
import { AnalysisDocumentsForCustomerQuery } from './analysis.generated.ts';
import { FigureList } from './FigureList.tsx';
import { type AccountCustomer, customerLevel, type Level } from './levels.ts';

interface CustomerDocumentsProps {
  customer: AccountCustomer;
  accountId: number;
  color: `#${string}`;
  /** The way down to this customer, where the levels above aren't in sight. */
  path?: readonly Level[];
}

/** The documents of a customer on one account, and the way to the statement of their debts. */
export function CustomerDocuments({ customer, accountId, color, path }: CustomerDocumentsProps) {
  const answer = useAnswer(AnalysisDocumentsForCustomerQuery, { customer: customer.customer ?? '', accountId });
  const documents = withoutNulls(answer.data?.analysisDocumentsForCustomer);
  const level = customerLevel(customer);
  const statement = (dueBefore?: Date) =>
    loaded(() => showOpenItems({ acSubject: customer.customer ?? '', acName2: customer.customerName }, dueBefore));
  const choose = () =>
    showActions(customer.customerName?.trim() || byKey('options'), [
      { id: 'IOS', run: () => statement() },
      { id: 'IOS_only_due', run: () => statement(startOfDay(new Date())) },
    ]);
  const menu = <ActionButtons actions={[{ id: 'options', icon: <MoreIcon />, run: choose, 'data-testid': 'analysis-subject-menu' }]} />;
  return (
    <div className={css.page}>
      {path ? <PathPanel path={path} color={color} tool={menu} /> : <SummaryPanel level={level} color={color} tool={menu} />}
      <FigureList answer={answer} rows={documents}>
        {(document) => <CustomerDocumentCard document={document} color={color} />}
      </FigureList>
    </div>
  );
}
