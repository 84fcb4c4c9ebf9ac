import { type CSSProperties, memo } from 'react';
import type { Article } from '../articles/article.ts';
import type { PickedSerial } from '../documents/drafts/draftLine.ts';
import type { DocumentType } from '../session/user.ts';
import { classes } from '../ui/classes.ts';
import { withWholeNumbers } from '../ui/wholeNumbers.tsx';
import css from './SerialTable.module.css';
import { serialColumns } from './serialTable.ts';

interface SerialTableProps {
  article: Article;
  serials: readonly PickedSerial[];
  type: DocumentType;
}

/** In characters: so much of a number stands in one line even beside a date and two quantities on a phone. */
const wholeLength = 10;

/** The serial numbers of a line. */
export const SerialTable = memo(({ article, serials, type }: SerialTableProps) => {
  const columns = serialColumns(article, type);
  const widths = columns.map(({ width }) => `minmax(min-content, ${width}fr)`).join(' ');
  return (
    <table className={css.table} style={{ '--widths': widths } as CSSProperties}>
      <thead>
        <tr>
          {columns.map(({ title, isQuantity, testId }) => (
            <th key={`${testId} ${title}`} className={classes(isQuantity && css.quantity)} data-testid={testId}>
              {title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {serials.map((serial, row) => (
          <tr key={serial.serialNumber}>
            {columns.map(({ title, isQuantity, mayBreak, testId: column, cell }) => {
              const { text, testId } = cell(serial, row);
              return (
                <td
                  key={`${column} ${title}`}
                  className={classes(isQuantity && css.quantity)}
                  style={mayBreak ? { minWidth: `${Math.min(text.trim().length, wholeLength)}ch` } : undefined}
                  data-testid={testId}
                >
                  {mayBreak ? text : withWholeNumbers(text)}
                </td>
              );
            })}
          </tr>
        ))}
      </tbody>
    </table>
  );
});
