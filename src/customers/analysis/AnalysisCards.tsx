import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import type { ReactNode } from 'react';
import { formatDate, formatMoney, formatNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { classes } from '../../ui/classes.ts';
import { MenuCard } from '../../ui/rows/MenuCard.tsx';
import css from './AnalysisCards.module.css';
import type { AnalysisDocumentsForCustomerQuery } from './analysis.generated.ts';
import { type Account, type AccountCustomer, isNegative, type Level, levelName, type ValueLine, valueLines } from './levels.ts';

const headings = ['debit', 'credit', 'total'] as const;

type Color = `#${string}`;

interface SummaryPanelProps {
  level: Level;
  color: Color;
  /** At the end of the title's line. */
  tool?: ReactNode;
  onClick?: () => unknown;
  'data-testid'?: string;
}

/** The totals of one level, currency by currency. */
export function SummaryPanel({ level, color, tool, onClick, 'data-testid': testId = 'analysis-summary-panel' }: SummaryPanelProps) {
  return (
    <div className={css.place}>
      <MenuCard color={color} onClick={onClick} data-testid={testId}>
        <Head title={level.title} subtitle={level.subtitle} large>
          {tool}
        </Head>
        {valueLines(level.totals).map((line, index) => (
          <Metrics key={index} texts={figures(line)} />
        ))}
      </MenuCard>
    </div>
  );
}

/** The way down to what is shown, each step with its totals, so that they can be compared. */
export function PathPanel({ path, color, tool }: { path: readonly Level[]; color: Color; tool?: ReactNode }) {
  return (
    <div className={css.place}>
      <MenuCard color={color} data-testid="analysis-drilldown-header">
        <div className={classes(css.metrics, css.headings)}>
          {headings.map((heading) => (
            <span key={heading}>{byKey(heading)}</span>
          ))}
        </div>
        {path.map((level, index) => {
          const isLast = index === path.length - 1;
          const lines = valueLines(level.totals);
          return (
            <div
              key={index}
              className={classes(css.step, isLast && css.current)}
              data-testid={`analysis-drilldown-comparison-row-${index}`}
            >
              <div className={css.head}>
                <span className={css.label}>{levelName(level)}</span>
                {isLast && tool}
              </div>
              {(lines.length ? lines.map(figures) : [['-', '-', '-']]).map((texts, line) => (
                <Metrics key={line} texts={texts} />
              ))}
            </div>
          );
        })}
      </MenuCard>
    </div>
  );
}

const figures = ({ debit, credit, balance, currency }: ValueLine) =>
  [debit, credit, balance].map((amount) => formatMoney(amount, currency));

interface CardProps {
  color: Color;
  selected?: boolean;
  /** None where it leads no further. */
  onClick?: () => unknown;
}

export function AccountCard({ account, ...card }: CardProps & { account: Account }) {
  return (
    <MenuCard {...card} data-testid="analysis-account-card">
      <Head title={account.name} subtitle={account.account}>
        {card.onClick && <ChevronRightIcon />}
      </Head>
      <div className={classes(css.totals, isNegative(account.value) && css.pale)} data-testid="analysis-account-card-totals">
        {valueLines(account.value).map((line, index) => (
          <Metrics key={index} texts={figures(line)} />
        ))}
      </div>
    </MenuCard>
  );
}

export function CustomerCard({ customer, ...card }: CardProps & { customer: AccountCustomer }) {
  return (
    <MenuCard {...card} data-testid="analysis-subject-card">
      <Head title={customer.customer} subtitle={customer.customerName}>
        <span className={css.balances}>
          {valueLines(customer.value).map(({ balance, currency }, index) => (
            <strong key={index}>{formatMoney(balance, currency)}</strong>
          ))}
        </span>
        <ChevronRightIcon />
      </Head>
    </MenuCard>
  );
}

type Documents = NonNullable<AnalysisDocumentsForCustomerQuery['analysisDocumentsForCustomer']>;

/** A document of the customer; there is no more of it to see here. */
export const CustomerDocumentCard = ({ document, color }: { document: NonNullable<Documents[number]>; color: Color }) => (
  <MenuCard color={color}>
    <Head title={document.document} subtitle={formatDate(document.date)}>
      <strong>{formatNumber(document.value)}</strong>
    </Head>
  </MenuCard>
);

interface HeadProps {
  title: string | null | undefined;
  subtitle?: string | null;
  large?: boolean;
  children?: ReactNode;
}

const Head = ({ title, subtitle, large, children }: HeadProps) => (
  <div className={classes(css.head, large && css.large)}>
    <span className={css.label}>
      <strong>{title?.trim() || '-'}</strong>
      {(subtitle?.trim() || !large) && <small>{subtitle?.trim() || '-'}</small>}
    </span>
    {children}
  </div>
);

const Metrics = ({ texts }: { texts: readonly string[] }) => (
  <div className={css.metrics}>
    {texts.map((text, column) => (
      <span key={column}>
        <small>{byKey(headings[column] ?? 'total')}</small>
        <strong>{text}</strong>
      </span>
    ))}
  </div>
);
