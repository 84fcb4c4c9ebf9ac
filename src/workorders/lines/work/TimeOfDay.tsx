import ClockIcon from '@mui/icons-material/AccessTime';
import IconButton from '@mui/material/IconButton';
import { useId, useRef } from 'react';
import { byKey } from '../../../text/texts.ts';
import { TextField } from '../../../ui/fields/TextField.tsx';
import css from './TimeOfDay.module.css';
import type { TypedTime } from './workEntry.ts';

interface TimeOfDayProps {
  label: string;
  value: TypedTime;
  onChange: (value: TypedTime) => void;
  'data-testid': string;
}

/** Hours and minutes, typed or chosen on the device's clock. */
export function TimeOfDay({ label, value, onChange, 'data-testid': testId }: TimeOfDayProps) {
  const name = useId();
  const clock = useRef<HTMLInputElement>(null);
  const enter = (changes: Partial<TypedTime>) => onChange({ ...value, ...changes, stored: undefined });
  const choose = (time: string) => {
    const [hours = '', minutes = ''] = time.split(':');
    if (time) enter({ hours: String(Number(hours)), minutes });
  };
  const part = (part: 'hours' | 'minutes', max: number) => (
    <TextField
      label={byKey(part)}
      value={value[part]}
      rules={{ number: 'whole', min: 0, max, compact: true }}
      onChange={(text) => enter({ [part]: text })}
      data-testid={`${testId}-${part}`}
    />
  );
  return (
    <div role="group" aria-labelledby={name} className={css.time}>
      <span id={name} className={css.beside}>
        {label}
      </span>
      {part('hours', 23)}
      <b className={css.beside}>:</b>
      {part('minutes', 59)}
      <div className={css.beside}>
        <input
          ref={clock}
          className={css.clock}
          type="time"
          tabIndex={-1}
          aria-label={label}
          value={`${value.hours.padStart(2, '0')}:${value.minutes.padStart(2, '0')}`}
          onChange={(event) => choose(event.target.value)}
        />
        <IconButton
          tabIndex={-1}
          aria-label={byKey('pick_time')}
          data-testid={`${testId}-clock`}
          onClick={() => clock.current?.showPicker()}
        >
          <ClockIcon />
        </IconButton>
      </div>
    </div>
  );
}
