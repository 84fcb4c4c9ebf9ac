import { readDay } from '../../text/companyDays.ts';
import { isDate, writeDay } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { DateField } from '../../ui/fields/DateField.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { SettingsSwitch } from '../../ui/rows/settings.tsx';
import { entryRules } from './entryValues.ts';
import type { ArbitraryField } from './fields.ts';

/** The day of a stored value. One that was copied from another document may have a time, or be no date at all. */
const dayIn = (value: string) => (isDate(value) ? writeDay(readDay(value)) : '');

interface ArbitraryEntryFieldProps {
  field: Pick<ArbitraryField, 'name' | 'fieldType' | 'fieldRequired'>;
  /** As text, whatever the type: days as "2026-03-05", yes and no as "T" and "F". */
  value: string;
  onChange: (value: string) => unknown;
}

/** A field that the company has added to its documents, for the user to fill in. */
export function ArbitraryEntryField({ field, value, onChange }: ArbitraryEntryFieldProps) {
  const { name, fieldType, fieldRequired: required } = field;
  const label = name ?? byKey('field_without_name');
  if (fieldType === 'FT_DATE') return <DateField label={label} onChange={onChange} required={required} value={dayIn(value)} />;
  if (fieldType === 'FT_BOOLEAN')
    return (
      // A settings row fills the page's width; its words begin where the other fields do.
      <div style={{ marginInline: -16 }}>
        <SettingsSwitch title={label} value={value === 'T'} onChange={(isOn) => onChange(isOn ? 'T' : 'F')} />
      </div>
    );
  return <TextField label={label} value={value} onChange={onChange} rules={entryRules(field)} />;
}
