/*
 * Stands between the user and `conclude`: the button has no handler while there are forbidding
 * debts or the view holds `payerPrices`, and a press first has the header's form check its fields.
 * That form is looked up by the id from `headerForm`, so the header must give its form the same
 * one.
 */
import ConcludeIcon from '@mui/icons-material/Check';
import { formatMoney } from '../../../text/format.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { asksForMoney, isCreditNote, isHiddenElement, showsTotals, sumTitle } from '../../documentTypes.ts';
import { conclude } from '../conclude.ts';
import { useForbiddingDebts } from '../openDebts.ts';
import { type OpenDocument, useDraft, useView } from '../openDocument.ts';
import css from './ConcludeBar.module.css';
import type { HeaderProps } from './header.ts';
import { useTotals } from './TotalsBlock.tsx';

/** What the customer pays, or is credited, and the button that concludes the document: in sight while lines are added. */
export function ConcludeBar({ document, close }: HeaderProps) {
  const { type } = document;
  const hasSum = asksForMoney(type) || isCreditNote(type);
  const showsSum = hasSum && showsTotals(type) && !isHiddenElement('totals', type.hideDocumentElements);
  const hasOpenDebts = useForbiddingDebts(document);
  const isPriced = useView(document, ({ payerPrices }) => !payerPrices);
  const tryToConclude = () => {
    // A text that its field can't read isn't in the draft.
    const fields = window.document.getElementById(headerForm(document)) as HTMLFormElement | null;
    // Where the form isn't on the page there is nothing to check, and the document is concluded
    // from its draft.
    if (fields?.checkValidity() ?? true) return conclude(document, close);
    // The first invalid field in page order gets the focus, and nothing is concluded.
    fields?.querySelector<HTMLElement>(':is(input, textarea):invalid')?.focus();
  };
  return (
    <div className={css.bar} data-main-action>
      {showsSum && <Sum document={document} />}
      <BigMaterialButton
        text={byKey('conclude_document')}
        trailingIcon={<ConcludeIcon />}
        data-testid="save-document-button"
        onClick={hasOpenDebts || !isPriced ? undefined : tryToConclude}
      />
    </div>
  );
}

/** The form of this document's header. */
export const headerForm = ({ place }: OpenDocument) => `header-${place.key}`;

/**
 * A component of its own, so that the totals are only worked out where they are shown: a hook
 * can't be called under a condition.
 */
function Sum({ document }: Pick<HeaderProps, 'document'>) {
  const currency = useDraft(document, (draft) => draft.currency);
  const { forPayTotal } = useTotals(document);
  return (
    <div className={css.amount} data-testid="amount-to-pay">
      <small>{byKey(sumTitle(document.type))}</small>
      <strong>{formatMoney(forPayTotal, currency)}</strong>
    </div>
  );
}
