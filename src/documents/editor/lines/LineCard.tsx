import { memo } from 'react';
import { SerialTable } from '../../../serialNumbers/SerialTable.tsx';
import { formatTime } from '../../../text/format.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { classes } from '../../../ui/classes.ts';
import type { DeletableProps } from '../../../ui/rows/Deletable.tsx';
import { ListItem } from '../../../ui/rows/ListItem.tsx';
import { MenuCard } from '../../../ui/rows/MenuCard.tsx';
import { colors } from '../../../ui/theme.ts';
import { withWholeNumbers } from '../../../ui/wholeNumbers.tsx';
import { activityTime } from '../../drafts/activityTime.ts';
import { articleCode, type DraftLine } from '../../drafts/draftLine.ts';
import { mergeSerials } from '../../drafts/mergedLine.ts';
import type { CardLines } from '../lineView.ts';
import css from './LinesTab.module.css';
import { type CardCell, type CardContext, cardCells, cardColor } from './lineCard.ts';

interface LineCardProps {
  lines: CardLines;
  /** The lines of the source documents with the same article. */
  shadows: readonly DraftLine[];
  /** How much of the article lies there for the document. */
  reserved: number;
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
export const LineCard = memo((props: LineCardProps) => {
  const { lines, isFocused } = props;
  return (
    <div className={classes(css.card, isFocused && css.newest)} data-focused={isFocused}>
      {lines.length > 1 && <span className={css.count}>{lines.length}</span>}
      {isFocused ? <NewestCard {...props} /> : <ListCard {...props} />}
    </div>
  );
}, isSameCard);

function ListCard(props: LineCardProps) {
  const { lines, shadows, reserved, context, place, isCountedElsewhere, onClick } = props;
  const [line] = lines;
  const color = cardColor(lines, shadows, isCountedElsewhere);
  return (
    <ListItem
      {...deletion(props)}
      {...(color && { [color]: true })}
      data-testid={`${articleCode(line) ?? ' - '}:${line.entered.quantity}`}
      onClick={() => onClick(lines)}
      header={<Title line={line} place={place} />}
      body={
        <div className={css.cells}>
          {cardCells(lines, shadows, context, reserved).map((cell) => (
            <Figure key={cell.id} {...cell} />
          ))}
        </div>
      }
      footer={notes(props)}
    />
  );
}

/** The card of the line that was entered last: it can be read from afar, and its colour tells whether the quantity is the expected one. */
function NewestCard(props: LineCardProps) {
  const { lines, shadows, reserved, context, place, isCountedElsewhere, onClick } = props;
  const [line] = lines;
  const cells = cardCells(lines, shadows, context, reserved);
  return (
    <MenuCard
      {...deletion(props)}
      color={newestColors[cardColor(lines, shadows, isCountedElsewhere) ?? 'none']}
      data-testid={`new-item-card-${line.number}`}
      onClick={() => onClick(lines)}
    >
      <Title line={line} place={place} />
      <div className={css.main}>
        {cells
          .filter(({ isMain }) => isMain)
          .map((cell) => (
            <Figure key={cell.id} {...cell} />
          ))}
      </div>
      <div className={css.cells}>
        {cells
          .filter(({ isMain }) => !isMain)
          .map((cell) => (
            <Figure key={cell.id} {...cell} />
          ))}
      </div>
      {notes(props)}
    </MenuCard>
  );
}

const newestColors = { none: colors.primaryColor, succeeded: colors.green, warning: colors.orange, errored: colors.red };

function deletion({ lines, onDelete }: LineCardProps): DeletableProps {
  const [{ number, article }] = lines;
  if (number < 0) return {};
  const isSeveral = lines.length > 1;
  return {
    onDelete: () => onDelete(lines),
    name: isSeveral ? `${article?.acName} (${byKey('all_idents_with_code')})` : article?.acName,
    deleteIsCritical: isSeveral,
  };
}

function Title({ line, place }: { line: DraftLine; place: number }) {
  const time = activityTime(line);
  return (
    <div className={css.title}>
      <strong>
        {place}. {withWholeNumbers(line.article?.acName)}
      </strong>
      <span>
        {articleCode(line)}
        {time && <small>{formatTime(time)}</small>}
      </span>
    </div>
  );
}

/** Lists are cut into cards anew each time; their lines stay the same objects. */
function isSameCard(before: LineCardProps, after: LineCardProps) {
  const isSameList = (one: readonly DraftLine[], other: readonly DraftLine[]) =>
    one.length === other.length && one.every((line, index) => line === other[index]);
  return (
    before.context === after.context &&
    before.place === after.place &&
    before.reserved === after.reserved &&
    before.isFocused === after.isFocused &&
    before.isCountedElsewhere === after.isCountedElsewhere &&
    before.onClick === after.onClick &&
    isSameList(before.lines, after.lines) &&
    isSameList(before.shadows, after.shadows)
  );
}

const Figure = ({ id, label, value, expected, isTooMuch, isDanger, isFaded, isTotal }: CardCell) => (
  <div className={classes(css.cell, isFaded && css.faded, isTotal && css.total)} data-testid={id}>
    <div>
      <span className={classes(isTooMuch && css.tooMuch, isDanger && css.danger)}>{value}</span>
      {expected !== undefined && ` / ${expected}`}
    </div>
    <small>{label}</small>
  </div>
);

/** Its serial numbers and what somebody wrote; nothing when there is nothing of that. */
function notes({ lines, shadows, isCountedElsewhere, context }: LineCardProps) {
  const texts = [...lines.map(({ entered }) => entered.note), ...shadows.map(({ article }) => article?.acNote)].filter(truthy);
  const [{ article }] = lines;
  const serials = mergeSerials(lines.map((line) => line.serials))?.serials ?? [];
  if (!texts.length && !isCountedElsewhere && !serials.length) return;
  return (
    <>
      {article && serials.length > 0 && <SerialTable article={article} serials={serials} type={context.type} />}
      {texts.length > 0 && <div>{texts.join(', ')}</div>}
      {isCountedElsewhere && (
        <div className={css.warning}>
          {byKey('item_exists_in_another_inventory_within_x_days', context.type.existingInventoryCheckDays ?? '')}
        </div>
      )}
    </>
  );
}
