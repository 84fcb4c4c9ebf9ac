import { ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import type { DraftCard } from './cards.ts';
import css from './DraftsPage.module.css';

export const DraftHeader = ({ title, time }: Pick<DraftCard, 'title' | 'time'>) => (
  <div className={css.header}>
    <ListItemHeaderText text={title} />
    <ListItemHeaderText text={time} />
  </div>
);
