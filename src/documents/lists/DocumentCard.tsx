/*
 * Draws one document as a row of a list, with a checkbox beside it where several can be chosen.
 * The card brings its figures, amount, references and notes ready to show, so nothing is loaded or
 * worked out here. Body and footer are built only when there is something to put in them. The
 * component keeps no state: the caller decides what is selected or checked, and hears of clicks
 * through one callback.
 */
import Checkbox from '@mui/material/Checkbox';
import { useUser } from '../../session/session.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { truthy } from '../../text/strings.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { Figures, HorizontalListItemBodyText, ListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import { withWholeNumbers } from '../../ui/wholeNumbers.tsx';
import css from './DocumentCard.module.css';
import type { Card } from './kind.ts';

interface DocumentCardProps {
  acKey: string | null;
  card: Card;
  /**
   * Goes to the list item only. The checkbox follows "checked", so a row can be either one without
   * the other.
   */
  selected: boolean;
  /** Only where several can be chosen. */
  checked?: boolean;
  /** What the user should know before a new document is made of it. */
  warnings?: readonly string[];
  /**
   * Called by a click on the row and by a change of its checkbox. The checkbox stands beside the
   * list item and not inside it, so one click doesn't count twice.
   */
  onClick: () => unknown;
}

/** A document in a list. */
export function DocumentCard({ acKey, card, selected, checked, warnings = [], onClick }: DocumentCardProps) {
  const company = useUser()?.companySettings;
  // A state is passed on as a prop of that name set to true, so its values must be names of props
  // that ListItem knows.
  const { date, figures, amount, references, notes, state } = card;
  const label = asReadableKey(acKey, company);
  // A figure counts only if it has a value, whereas an amount or a reference counts by being
  // there.
  const hasBody = !!amount || figures.some(({ value }) => truthy(value)) || !!references?.length;
  return (
    <div className={css.row}>
      <ListItem
        data-testid={`document-${acKey}`}
        onClick={onClick}
        selected={selected}
        {...(state && { [state]: true })}
        header={<ListItemHeader text={label} end={date} />}
        body={
          hasBody && (
            <>
              <div className={css.body}>
                <div>
                  {figures.map(({ label, value }) => (
                    <HorizontalListItemBodyText key={label} label={label} text={value} />
                  ))}
                </div>
                {amount && <ListItemBodyText text={amount.value} label={amount.label} textAlign="end" bold />}
              </div>
              {references && (
                <div className={css.references}>
                  <Figures>
                    {references.map(({ label, value }) => (
                      <ListItemBodyText key={label} label={label} text={value} hideWhenEmpty />
                    ))}
                  </Figures>
                </div>
              )}
            </>
          )
        }
        footer={
          (notes.some(truthy) || warnings.length > 0) && (
            <>
              {notes.map((note, index) => truthy(note) && <div key={index}>{note.trim()}</div>)}
              {warnings.map((warning) => (
                <div key={warning} className={css.warning}>
                  {withWholeNumbers(warning)}
                </div>
              ))}
            </>
          )
        }
      />
      {checked !== undefined && <Checkbox checked={checked} onChange={onClick} slotProps={{ input: { 'aria-label': label } }} />}
    </div>
  );
}
