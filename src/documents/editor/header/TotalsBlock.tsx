import { useMemo } from 'react';
import { formatMoney, formatPercent } from '../../../text/format.ts';
import { byKey } from '../../../text/texts.ts';
import { SpacedHorizontalText } from '../../../ui/rows/textBlocks.tsx';
import { fiscalNumber } from '../../documentKeys.ts';
import { sumTitle } from '../../documentTypes.ts';
import { hasOwnNumber } from '../../drafts/storedDraft.ts';
import { type DraftTotals, draftTotals, shownVat } from '../../prices/totals.ts';
import { type OpenDocument, useDraft, useView } from '../openDocument.ts';
import css from './HeaderTab.module.css';
import type { HeaderProps } from './header.ts';

export function useTotals(document: OpenDocument): DraftTotals {
  const { type } = document;
  const items = useDraft(document, (draft) => draft.items);
  const customer = useDraft(document, (draft) => draft.customer);
  return useMemo(() => draftTotals({ items, customer }, type), [items, customer, type]);
}

/** The totals of the document. */
export function TotalsBlock({ document }: HeaderProps) {
  const { type } = document;
  const customer = useDraft(document, (draft) => draft.customer);
  const currency = useDraft(document, (draft) => draft.currency);
  const number = useDraft(document, (draft) => (hasOwnNumber(draft) ? draft.documentCounter : undefined));
  const isLoading = useView(document, ({ payerPrices }) => !!payerPrices);
  const totals = useTotals(document);
  const money = (amount: number) => formatMoney(amount, currency);
  const rebate = customer?.acPayerNavigation?.anRebate ?? customer?.anRebate;
  const { vat, exciseTotal, forPayTotal } = totals;
  return (
    <div className={css.totals} data-testid="totals">
      {!!rebate && <SpacedHorizontalText label={byKey('customer_rebate')} value={formatPercent(rebate / 100)} />}
      {type.mustFiscalize && number !== undefined && (
        <SpacedHorizontalText label={byKey('fiscal_document_number')} value={fiscalNumber(number, type, { missingMark: 'null' })} />
      )}
      <hr />
      {beforeTaxes(totals, !!type.isRetail).map(([label, amount]) => (
        <SpacedHorizontalText key={label} label={label} value={money(amount)} />
      ))}
      {vat.length > 1 && (
        <>
          <hr />
          <SpacedHorizontalText label={byKey('vat_recap')} value={money(shownVat(totals))} bold="left" />
        </>
      )}
      {vat.length > 0 && <hr />}
      {vat.map((entry) => (
        <VatRate key={entry.code} {...entry} isIncluded={!!type.isRetail} money={money} />
      ))}
      {exciseTotal !== 0 && <Excise totals={totals} money={money} />}
      <hr />
      <div className={css.toPay} data-testid="total-text">
        <SpacedHorizontalText label={byKey(sumTitle(type))} value={money(forPayTotal)} bold="both" />
        {isLoading && <small role="status">{byKey('loading_payer_prices')}</small>}
      </div>
    </div>
  );
}

type VatRateProps = DraftTotals['vat'][number] & { money: (amount: number) => string; isIncluded: boolean };

/** The tax's own name stands below, where it says more. */
function VatRate({ code, rate, tax, amount, money, isIncluded }: VatRateProps) {
  const label = `${byKey('VAT')} ${formatPercent(rate / 100)}`;
  const name = (tax?.acName ?? tax?.acVatcode)?.trim();
  return (
    <div data-testid={`vat-recap-${code}`}>
      <SpacedHorizontalText label={isIncluded ? byKey('of_which_x', label) : label} value={money(amount)} />
      {name && name !== label && <small>{name}</small>}
    </div>
  );
}

/** Consumers see what they save of the prices on the shelf, companies what is taxed. */
function beforeTaxes(totals: DraftTotals, isRetail: boolean): [label: string, amount: number][] {
  const { forPayTotal, retailDiscountTotal, discountTotal, totalBeforeRebate, rebateTotal, vatBase } = totals;
  if (!isRetail) {
    const rebate: [string, number][] = rebateTotal ? [[byKey('rebate'), rebateTotal]] : [];
    return [[byKey('total'), totalBeforeRebate], ...rebate, [byKey('base_for_vat'), vatBase]];
  }
  const discount: [string, number][] = discountTotal ? [[byKey('discount'), retailDiscountTotal]] : [];
  return [[byKey('total'), forPayTotal + retailDiscountTotal], ...discount];
}

function Excise({
  totals: { exciseTotal, fixedExcise, percentExcise },
  money,
}: {
  totals: DraftTotals;
  money: (amount: number) => string;
}) {
  return (
    <>
      <hr />
      {fixedExcise.length + percentExcise.length > 1 && (
        <SpacedHorizontalText label={byKey('excise_duties_and_special_taxes')} value={money(exciseTotal)} bold="left" />
      )}
      {fixedExcise.map(({ code, amount }) => (
        <SpacedHorizontalText key={`fix-${code}`} label="PN" value={money(amount)} />
      ))}
      {percentExcise.map(({ code, tariff, amount }) => (
        <SpacedHorizontalText key={`pct-${code}`} label={tariff?.acCustTariff?.trim() || '- '} value={money(amount)} />
      ))}
    </>
  );
}
