import { memo } from 'react';
import { formatTime } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { classes } from '../../ui/classes.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { activityTime } from '../drafts/activityTime.ts';
import { articleCode, type DraftItem } from '../drafts/draftItem.ts';
import type { CardLines } from '../drafts/itemView.ts';
import css from './ItemsTab.module.css';
import { type CardContext, type Cell, cardCells, cardColor } from './lineCard.ts';

interface LineCardProps {
  lines: CardLines;
  /** What the source documents expect of the article. */
  shadows: readonly DraftItem[];
  context: CardContext;
  /** Its place in the list, from 1. */
  place: number;
  isCountedElsewhere: boolean;
  /** The line that was entered last stands out. */
  isFocused?: boolean;
  onClick: (lines: CardLines) => unknown;
  onDelete: (lines: CardLines) => unknown;
}

/** One line of the document, or all lines of one article. Drawn again only when it changes: a document can have hundreds. */
export const LineCard = memo(({ lines, shadows, context, place, isCountedElsewhere, isFocused, onClick, onDelete }: LineCardProps) => {
  const [item] = lines;
  const { article } = item;
  const color = cardColor(lines, shadows, isCountedElsewhere);
  const time = activityTime(item);
  const isShadow = item.number < 0;
  const standsForSeveral = lines.length > 1;
  return (
    <div className={classes(css.card, isFocused && css.focused)} data-focused={isFocused}>
      {standsForSeveral && <span className={css.count}>{lines.length}</span>}
      <ListItem
        data-testid={`${articleCode(item) ?? ' - '}:${item.entered.quantity}`}
        {...(color && { [color]: true })}
        onClick={() => onClick(lines)}
        onDelete={isShadow ? undefined : () => onDelete(lines)}
        deleteName={standsForSeveral ? `${article?.acName} (${byKey('all_idents_with_code')})` : article?.acName}
        deleteIsCritical={standsForSeveral}
        header={
          <div className={css.title}>
            <strong>
              {place}. {article?.acName}
            </strong>
            <span>
              {articleCode(item)}
              {time && <small>{formatTime(time)}</small>}
            </span>
          </div>
        }
        body={
          <div className={css.cells}>
            {cardCells(lines, shadows, context).map((cell) => (
              <Figure key={cell.id} {...cell} />
            ))}
          </div>
        }
        footer={
          <Notes lines={lines} shadows={shadows} isCountedElsewhere={isCountedElsewhere} days={context.type.existingInventoryCheckDays} />
        }
      />
    </div>
  );
}, isSameCard);

/** Lists are cut into cards anew each time; their lines stay the same objects. */
function isSameCard(before: LineCardProps, after: LineCardProps) {
  const isSameList = (one: readonly DraftItem[], other: readonly DraftItem[]) =>
    one.length === other.length && one.every((item, index) => item === other[index]);
  return (
    before.context === after.context &&
    before.place === after.place &&
    before.isFocused === after.isFocused &&
    before.isCountedElsewhere === after.isCountedElsewhere &&
    before.onClick === after.onClick &&
    isSameList(before.lines, after.lines) &&
    isSameList(before.shadows, after.shadows)
  );
}

const Figure = ({ id, label, value, expected, isTooMuch, isDanger, isFaded, isTotal }: Cell) => (
  <div className={classes(css.cell, isFaded && css.faded, isTotal && css.total)} data-testid={id}>
    <div>
      <span className={classes(isTooMuch && css.tooMuch, isDanger && css.danger)}>{value}</span>
      {expected !== undefined && ` / ${expected}`}
    </div>
    <small>{label}</small>
  </div>
);

interface NotesProps extends Pick<LineCardProps, 'lines' | 'shadows' | 'isCountedElsewhere'> {
  days: number | null;
}

function Notes({ lines, shadows, isCountedElsewhere, days }: NotesProps) {
  const notes = [...lines.map(({ entered }) => entered.note), ...shadows.map(({ article }) => article?.acNote)].filter(truthy);
  if (!notes.length && !isCountedElsewhere) return null;
  return (
    <>
      {notes.length > 0 && <div>{notes.join(', ')}</div>}
      {isCountedElsewhere && <div className={css.warning}>{byKey('item_exists_in_another_inventory_within_x_days', days ?? '')}</div>}
    </>
  );
}
