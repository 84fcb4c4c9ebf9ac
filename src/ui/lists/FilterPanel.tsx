import FilterOffIcon from '@mui/icons-material/FilterAltOffOutlined';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { PageFrame } from '../frames/PageFrame.tsx';
import { SettingsNavigationButton } from '../rows/settings.tsx';
import type { ChosenFilters } from './filters.ts';

/** The filters of a list, each with its value. A change holds at once. */
export const FilterPanel = ({ filters, close }: { filters: ChosenFilters; close: () => void }) => (
  <PageFrame
    wide
    title={byKey('filter')}
    actions={
      <IconButton
        color="error"
        aria-label={byKey('clear_filter')}
        title={byKey('clear_filter')}
        disabled={!filters.clear}
        onClick={filters.clear}
      >
        <FilterOffIcon />
      </IconButton>
    }
    bottom={<BigMaterialButton text={byKey('confirm_and_go_back')} onClick={close} />}
  >
    {filters.rows.map(({ name, label, text, choose, clear }) => (
      <SettingsNavigationButton key={name} data-testid={`filter_${name}`} title={label} value={text} onClick={choose} onClear={clear} />
    ))}
  </PageFrame>
);
