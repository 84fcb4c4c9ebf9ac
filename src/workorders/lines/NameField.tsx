import ResetIcon from '@mui/icons-material/Refresh';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { TextField } from '../../ui/fields/TextField.tsx';

interface NameFieldProps {
  value: string;
  /** The article with its own name; the line may call it otherwise. */
  article: { acName: string | null };
  onChange: (name: string) => void;
}

/** The name of an article on this work order: read whole, but one line on paper. */
export const NameField = ({ value, article, onChange }: NameFieldProps) => (
  <TextField
    label={byKey('name')}
    value={value}
    rules={{ max: 80 }}
    start={
      <IconButton aria-label={byKey('name_of_article')} onClick={() => onChange(article.acName?.trim() ?? '')}>
        <ResetIcon />
      </IconButton>
    }
    clearable
    maxLines={4}
    onChange={(name) => onChange(name.replaceAll(/\s*\n\s*/g, ' '))}
    data-testid="name-field"
  />
);
