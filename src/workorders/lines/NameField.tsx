import ResetIcon from '@mui/icons-material/Refresh';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { TextField } from '../../ui/fields/TextField.tsx';

interface NameFieldProps {
  value: string;
  /** What the article is called; the line may call it otherwise. */
  article: { acName: string | null };
  onChange: (name: string) => void;
}

/** What stands on the work order for an article. */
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
    onChange={onChange}
    data-testid="name-field"
  />
);
