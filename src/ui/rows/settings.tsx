import AddIcon from '@mui/icons-material/Add';
import CheckIcon from '@mui/icons-material/Check';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import ClearIcon from '@mui/icons-material/Clear';
import InfoIcon from '@mui/icons-material/InfoOutlined';
import RemoveIcon from '@mui/icons-material/Remove';
import Badge from '@mui/material/Badge';
import Checkbox from '@mui/material/Checkbox';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import Switch from '@mui/material/Switch';
import ToggleButton from '@mui/material/ToggleButton';
import { type ReactNode, useId, useRef, useState } from 'react';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { classes } from '../classes.ts';
import { showInfo } from '../dialogs/messages.tsx';
import { pressable } from '../pressable.ts';
import { withWholeNumbers } from '../wholeNumbers.tsx';
import { Swipeable } from './Swipeable.tsx';
import css from './settings.module.css';
import { Ends } from './textBlocks.tsx';
import { nextTick, type Tick } from './tick.ts';

interface RowProps {
  title: string;
  'data-testid'?: string;
}

/** Heads a group of settings. */
export const SettingsTitle = ({ title, ...rest }: RowProps) => (
  <h2 {...rest} className={css.heading}>
    {title}
  </h2>
);

interface TitleAndSubtitleProps extends RowProps {
  /** Names the title: "Version" below "1.0.3". */
  subtitle: string;
  align?: 'start' | 'center' | 'end';
}

export const SettingsTitleAndSubtitle = ({ title, subtitle, align, ...rest }: TitleAndSubtitleProps) => (
  <div {...rest} className={css.row} style={{ textAlign: align }}>
    <Named title={title} subtitle={subtitle} />
  </div>
);

interface TitleAndSubtitleButtonProps extends TitleAndSubtitleProps {
  onClick?: () => unknown;
  icon?: ReactNode;
}

export const SettingsTitleAndSubtitleButton = ({
  title,
  subtitle,
  onClick,
  icon = <ChevronRightIcon />,
  ...rest
}: TitleAndSubtitleButtonProps) => (
  <div {...rest} className={css.row} {...pressable(onClick)}>
    <Named title={title} subtitle={subtitle} />
    <span className={css.icon}>{icon}</span>
  </div>
);

const Named = ({ title, subtitle }: { title: string; subtitle: string }) => (
  <div className={css.title}>
    {withWholeNumbers(title)}
    <small className={css.label}>{withWholeNumbers(subtitle)}</small>
  </div>
);

interface NavigationButtonProps extends RowProps {
  /** Null when nothing is chosen; without it the row only leads on. */
  value?: string | null;
  /** Below the value, in small letters. */
  note?: string;
  badge?: string;
  onClick?: () => unknown;
  /** Takes the choice back; the row is swiped aside for it. */
  onClear?: () => unknown;
  /** The row's page lies open beside the list. */
  selected?: boolean;
  /** Shown in the place of the value. */
  children?: ReactNode;
}

/** Shows a value and opens the place where it is changed. */
export const SettingsNavigationButton = ({
  title,
  value,
  note,
  badge,
  onClick,
  onClear,
  selected,
  children,
  ...rest
}: NavigationButtonProps) => (
  <Swipeable name={title} action={onClear && { label: byKey('deselect'), icon: <ClearIcon />, run: onClear }}>
    <div {...rest} className={css.row} aria-current={selected} {...pressable(onClick)}>
      <Ends>
        <div className={css.title}>{withWholeNumbers(title)}</div>
        {[children, value, note].some((part) => part !== undefined) && (
          <div>
            {children ?? (value !== undefined && <strong>{withWholeNumbers(value ?? ' - ')}</strong>)}
            {note && <small>{note}</small>}
          </div>
        )}
      </Ends>
      <Badge className={classes(css.icon, !onClick && css.off)} badgeContent={badge} color="error">
        <ChevronRightIcon />
      </Badge>
    </div>
  </Swipeable>
);

interface SettingsButtonProps extends RowProps {
  onClick?: () => unknown;
  destructive?: boolean;
}

export const SettingsButton = ({ title, destructive, ...rest }: SettingsButtonProps) => (
  <div className={css.button}>
    <BigMaterialButton {...rest} text={title} color={destructive ? 'error' : 'primary'} fullWidth />
  </div>
);

interface SettingsSwitchProps extends RowProps {
  value: boolean;
  onChange: (value: boolean) => unknown;
}

export const SettingsSwitch = ({ title, value, onChange, ...rest }: SettingsSwitchProps) => (
  <label {...rest} className={css.row}>
    <span className={css.title}>{withWholeNumbers(title)}</span>
    <Switch checked={value} onChange={(event) => onChange(event.target.checked)} />
  </label>
);

interface SettingsToggleProps extends RowProps {
  value: number | null | undefined;
  options: readonly number[];
  onChange: (value: number) => unknown;
  /** Follows each option: " min". */
  suffix?: string;
}

/** A setting that is one of a few numbers. */
export const SettingsToggle = ({ title, value, options, onChange, suffix = '', ...rest }: SettingsToggleProps) => (
  <div {...rest} className={classes(css.row, css.wrapping)}>
    <span className={css.title}>{withWholeNumbers(title)}</span>
    <div className={css.options} role="group" aria-label={title}>
      {options.map((option) => (
        <ToggleButton key={option} value={option} selected={option === value} color="primary" onClick={() => onChange(option)}>
          {option}
          {suffix}
        </ToggleButton>
      ))}
    </div>
  </div>
);

interface SettingsStepperProps extends RowProps {
  value: number;
  min: number;
  onChange: (value: number) => unknown;
}

export const SettingsStepper = ({ title, value, min, onChange, ...rest }: SettingsStepperProps) => (
  <div {...rest} className={classes(css.row, css.wrapping)}>
    <span className={css.title}>{withWholeNumbers(title)}</span>
    <div>
      <IconButton color="primary" aria-label={`${title} -1`} disabled={value <= min} onClick={() => onChange(value - 1)}>
        <RemoveIcon />
      </IconButton>
      <output className={css.number}>{value}</output>
      <IconButton color="primary" aria-label={`${title} +1`} onClick={() => onChange(value + 1)}>
        <AddIcon />
      </IconButton>
    </div>
  </div>
);

interface SettingsCheckboxProps extends RowProps {
  value: Tick | undefined;
  /** The tick rests until it is done; a failure is told, and the old value stays. */
  onChange: (value: Tick) => unknown;
  info?: string | null;
  threeStates?: boolean;
  disabled?: boolean;
}

export function SettingsCheckbox({ title, value, onChange, info, threeStates, disabled, ...rest }: SettingsCheckboxProps) {
  const id = useId();
  const [isBusy, setIsBusy] = useState(false);
  const rests = disabled || isBusy;
  const change = async () => {
    setIsBusy(true);
    try {
      await onChange(nextTick(value, threeStates));
    } catch (error) {
      await showInfo(failureText(error));
    } finally {
      setIsBusy(false);
    }
  };
  return (
    <div className={css.row}>
      <label {...rest} className={css.tick} htmlFor={id}>
        {withWholeNumbers(title)}
      </label>
      {info && (
        <IconButton aria-label={byKey('informations')} disabled={rests} onClick={() => showInfo(info)}>
          <InfoIcon />
        </IconButton>
      )}
      <Checkbox
        id={id}
        checked={value === true}
        indeterminate={value == null}
        color={value == null ? 'default' : 'primary'}
        disabled={rests}
        onChange={change}
        {...(isBusy && busyIcons)}
      />
    </div>
  );
}

const ring = <CircularProgress size={24} />;
const busyIcons = { icon: ring, checkedIcon: ring, indeterminateIcon: ring };

type Outcome = 'running' | 'done' | 'failed';

/** Does something that takes a while, and says how it went. */
export function SettingsExecutableButton({ title, run, ...rest }: RowProps & { run: () => Promise<unknown> }) {
  const [outcome, setOutcome] = useState<Outcome>();
  const [error, setError] = useState('');
  const runs = useRef(0);
  const start = async () => {
    const thisRun = ++runs.current;
    // Pressed again meanwhile: the newer run has the say.
    const isNewest = () => thisRun === runs.current;
    setError('');
    setOutcome('running');
    const failure = await run().then(() => '', failureText);
    if (!isNewest()) return;
    setError(failure);
    setOutcome(failure ? 'failed' : 'done');
    setTimeout(() => isNewest() && setOutcome(undefined), 1000);
  };
  return (
    <div {...rest} className={css.row} {...pressable(start)}>
      <div className={css.title}>
        {withWholeNumbers(title)}
        {error && <small className={css.error}>{error}</small>}
      </div>
      <span className={css.icon}>{icons[outcome ?? 'ready']}</span>
    </div>
  );
}

const icons = {
  ready: <ChevronRightIcon />,
  running: ring,
  done: <CheckIcon color="success" />,
  failed: <RemoveIcon color="error" />,
};
