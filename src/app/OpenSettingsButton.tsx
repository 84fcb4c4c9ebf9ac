import SettingsIcon from '@mui/icons-material/Settings';
import Badge from '@mui/material/Badge';
import IconButton from '@mui/material/IconButton';
import { useLacksCodebooks } from '../offline/codebooks/lacksCodebooks.ts';
import { byKey } from '../text/texts.ts';
import { open } from '../ui/navigation.tsx';

/** On every page with which somebody's work can begin. */
export function OpenSettingsButton() {
  const lacksCodebooks = useLacksCodebooks();
  return (
    <IconButton color="inherit" aria-label={byKey('settings')} data-testid="settings_button" onClick={() => open('settings')}>
      <Badge badgeContent={lacksCodebooks ? 1 : 0} color="error">
        <SettingsIcon />
      </Badge>
    </IconButton>
  );
}
