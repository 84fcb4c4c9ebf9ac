import AddIcon from '@mui/icons-material/Add';
import IconButton from '@mui/material/IconButton';
import { byKey, type TextKey } from '../../text/texts.ts';
import { SettingsTitle } from '../../ui/rows/settings.tsx';
import css from './card.module.css';

interface SectionTitleProps {
  title: string;
  /** The text of the button that adds a row below. */
  addName: TextKey;
  onAdd: () => unknown;
}

/** Heads a part of the card to which rows can be added. */
export const SectionTitle = ({ title, addName, onAdd }: SectionTitleProps) => (
  <div className={css.section}>
    <SettingsTitle title={title} />
    <IconButton color="primary" aria-label={byKey(addName)} data-testid={addName} onClick={onAdd}>
      <AddIcon />
    </IconButton>
  </div>
);
