import ArrowDropDownIcon from '@mui/icons-material/ArrowDropDown';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../text/texts.ts';
import { asTyped, withoutGroups } from '../../text/typed.ts';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { SettingsCheckbox } from '../../ui/rows/settings.tsx';
import { HeaderText, ListItemBodyText } from '../../ui/rows/textBlocks.tsx';
import css from './FormFields.module.css';
import { choicesOf, type FormSchema, type FormValues, fieldsOf, isGroup, isRequired } from './schema.ts';
import { type FieldLook, lookOf } from './uiSchema.ts';

interface FormFieldsProps {
  schema: FormSchema;
  look: FieldLook;
  data: FormValues;
  onChange: (path: string, value: unknown) => void;
  /** The path of the group that these fields belong to. */
  prefix?: string;
}

/** The fields that a company's schema asks for. */
export function FormFields({ schema, look, data, onChange, prefix = '' }: FormFieldsProps) {
  return fieldsOf(schema).map(([name, property]) => {
    const own = lookOf(name, look);
    if (own['ui:pdfonly'] === true) return null;
    const path = prefix + name;
    if (!isGroup(property)) {
      return (
        <Field
          key={path}
          schema={property}
          look={own}
          required={isRequired(schema, name)}
          value={data[path]}
          onChange={(value) => onChange(path, value)}
        />
      );
    }
    return (
      <section key={path}>
        {property.title && <HeaderText text={property.title} />}
        {property.description && <ListItemBodyText text={property.description} />}
        <div className={css.group}>
          <FormFields schema={property} look={own} data={data} onChange={onChange} prefix={`${path}.`} />
        </div>
      </section>
    );
  });
}

interface FieldProps {
  schema: FormSchema;
  look: FieldLook;
  required: boolean;
  value: unknown;
  onChange: (value: unknown) => void;
}

function Field({ schema, look, required, value, onChange }: FieldProps) {
  const { title, description, type } = schema;
  const readOnly = look['ui:readonly'] === true;
  const common = { label: title ?? '', hint: description, value: typed(value), readOnly, onChange };
  if (type === 'boolean')
    return (
      <div className={css.tick}>
        <SettingsCheckbox
          title={title ?? ''}
          info={description}
          value={typeof value === 'boolean' ? value : undefined}
          threeStates={!required}
          disabled={readOnly}
          onChange={onChange}
        />
      </div>
    );
  const options = choicesOf(schema);
  if (options) return <Choice {...common} required={required} options={options} />;
  if (type === 'string') return <TextField {...common} rules={{ required }} maxLines={look['ui:widget'] === 'textarea' ? 10 : 2} />;
  if (type === 'number') {
    const keep = (text: string) => onChange(withoutGroups(text));
    return <TextField {...common} rules={{ required, number: 'decimal' }} inputMode="decimal" onChange={keep} />;
  }
  if (type === 'integer') return <TextField {...common} rules={{ required, number: 'whole' }} inputMode="numeric" />;
  return <p>{byKey('unknown_type_x', String(type))}</p>;
}

const typed = (value: unknown) => (typeof value === 'number' ? asTyped(value) : String(value ?? ''));

interface ChoiceProps {
  label: string;
  hint?: string;
  value: string;
  readOnly: boolean;
  required: boolean;
  options: [value: string, title: string][];
  onChange: (value: string) => void;
}

function Choice({ options, value, readOnly, required, onChange, ...look }: ChoiceProps) {
  const chosen = options.find(([option]) => option === value);
  const choose = async () => {
    const option = await showOptionPicker(look.label, options, ([, title]) => title, { chosen });
    if (option) onChange(option[0]);
  };
  const arrow = (
    <IconButton tabIndex={-1} aria-label={byKey('choose')} onClick={choose}>
      <ArrowDropDownIcon />
    </IconButton>
  );
  return (
    <TextField
      {...look}
      value={chosen?.[1] ?? ''}
      rules={{ required }}
      readOnly
      onClick={readOnly ? undefined : choose}
      end={!readOnly && arrow}
    />
  );
}
