/*
 * Turns one classification field into the input that suits it and hands what the user enters back
 * to the document. FieldEntry gathers the field, its step, label and current text into one set of
 * props, then picks the input: a set acSetter decides first, and without one the data type does.
 * The text is read from the document and changes go back through enterField, so the inputs hold no
 * copy of their own. A locked step disables the inputs that can be edited, and the current step
 * puts a person icon in front of the text boxes.
 */
import ListIcon from '@mui/icons-material/ArrowDropDown';
import PersonIcon from '@mui/icons-material/Person';
import { type ArchiveDocument, enterField, useDocument } from '../../files/document/document.ts';
import { type Field, nameOf, type Step, textOf } from '../../files/document/fields.ts';
import { isPickList, usePickLists } from '../../files/document/pickLists.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { DateField } from '../../ui/fields/DateField.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { SettingsCheckbox } from '../../ui/rows/settings.tsx';
import css from './DocumentForm.module.css';

interface FieldEntryProps {
  document: ArchiveDocument;
  field: Field;
  step: Step;
}

interface EntryProps {
  field: Field;
  label: string;
  text: string;
  onChange: (text: string) => void;
  step: Step;
}

const mark = <PersonIcon style={{ color: 'var(--mui-palette-warning-main)' }} />;

/** One field of a document's classification. */
export function FieldEntry({ document, field, step }: FieldEntryProps) {
  // What has been entered wins over the field's own text. The fallback applies just where there is
  // no entry: one emptied to '' stays empty and doesn't bring the old text back.
  const text = useDocument(document, ({ entries }) => entries[nameOf(field)]?.text ?? textOf(field));
  const entry: EntryProps = {
    field,
    step,
    text,
    label: field.acDisplayName ?? ' - ',
    onChange: (typed) => enterField(document, field, typed),
  };
  const { acSetter, acSetterDataType, acMandatory } = field;
  // The setter goes before the data type, so a date field with a pick list is picked, not typed. A
  // setter of blanks counts as none and falls through to the switch.
  if (acSetter?.trim()) return isPickList(acSetter) ? <PickedEntry {...entry} /> : <ForeignEntry {...entry} />;
  // Only 'T' makes a field mandatory; null, 'F' or any other value leaves it optional.
  const required = acMandatory === 'T';
  switch (acSetterDataType) {
    case 'ftString':
      return <TypedEntry {...entry} rules={{ required }} />;
    case 'ftInteger':
      return <TypedEntry {...entry} rules={{ required, number: 'whole' }} />;
    case 'ftCurrency':
      return <TypedEntry {...entry} rules={{ required, number: 'decimal' }} />;
    case 'ftDate':
      return (
        <DateField
          label={entry.label}
          value={text}
          onChange={entry.onChange}
          required={required}
          min="1900-01-01"
          disabled={step.isLocked}
        />
      );
    // Stored as 'T' or 'F'. An empty text shows as unticked too, but it becomes 'F' only once the
    // user has ticked and unticked it.
    case 'ftBoolean':
      return (
        <div className={css.tick}>
          <SettingsCheckbox
            title={entry.label}
            value={text === 'T'}
            disabled={step.isLocked}
            onChange={(isTicked) => entry.onChange(isTicked ? 'T' : 'F')}
          />
        </div>
      );
    // A type without an input of its own is named in a message, so the field stays visible but
    // can't be changed here.
    default:
      return <p>{byKey('unknown_field_type', entry.label, acSetterDataType)}</p>;
  }
}

const TypedEntry = ({ label, text, onChange, step, rules }: EntryProps & { rules: object }) => (
  <TextField label={label} value={text} onChange={onChange} rules={rules} disabled={step.isLocked} start={step.isCurrent && mark} />
);

/** The lists are asked for with the document; if they didn't come, a tap asks again. */
function PickedEntry({ field, label, text, onChange, step }: EntryProps) {
  const { data, refetch, entriesOf } = usePickLists();
  // The document holds the key of an entry, not its value. Nothing is found while the lists are
  // missing or when the key is no longer among them.
  const chosen = entriesOf(data, field.acSetter)?.find(({ key }) => key === text);
  const pick = async () => {
    // Taken before the first wait, so that it can tell afterwards whether the user has left the
    // page.
    const isHere = stayingHere();
    // Lists that are already there are used without waiting. Otherwise cancelRefetch: false joins
    // a request that is still on its way instead of starting it again.
    const answer = data ? { data, error: null } : await withOverlay(() => refetch({ cancelRefetch: false }));
    if (!isHere()) return;
    if (answer.error) return showError(failureText(answer.error));
    const entries = entriesOf(answer.data, field.acSetter);
    if (!entries) return showError(byKey('no_picker_values_found_for', label));
    // Two entries with the same value but different keys would look alike in the picker. With A1
    // "Rent", A2 "Rent" and B1 "Fuel", both rents get their key as a subtitle and B1 gets none.
    const isNamesake = (entry: (typeof entries)[number]) => entries.some(({ key, value }) => value === entry.value && key !== entry.key);
    const picked = await showOptionPicker(label, entries, ({ value }) => value, {
      chosen,
      mapToSubtitle: (entry) => (isNamesake(entry) ? entry.key : undefined),
    });
    // Closing the picker without a choice leaves the field as it was.
    if (picked) onChange(picked.key);
  };
  // Without a matching entry the raw key is shown, so a filled field doesn't look empty while the
  // lists are missing. The box is read-only: its text changes through the picker alone, and a
  // locked step takes the tap away.
  return (
    <TextField
      label={label}
      value={chosen?.value ?? text}
      readOnly
      rules={{ required: field.acMandatory === 'T' }}
      disabled={step.isLocked}
      start={step.isCurrent && mark}
      end={<ListIcon />}
      onClick={step.isLocked ? undefined : pick}
    />
  );
}

/** Its values come from a list that only the ERP has. */
const ForeignEntry = ({ label, text, step }: EntryProps) => (
  <TextField
    label={label}
    hint=" "
    value={text}
    readOnly
    start={step.isCurrent && mark}
    end={<ListIcon />}
    onClick={() => showInfo(byKey('field_is_filled_in_erp'))}
  />
);
