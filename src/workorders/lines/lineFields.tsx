import { byKey } from '../../text/texts.ts';
import { TextField } from '../../ui/fields/TextField.tsx';

interface Props {
  value: string;
  onChange(value: string): void;
}

/** How much was used or done; available: what the warehouse has of it. */
export const QuantityField = ({ unit, available, ...field }: Props & { unit?: string; available?: string }) => (
  <TextField
    label={byKey('quantity')}
    labelEnd={available && `${byKey('available')} ${available}`}
    rules={{ required: true, number: 'decimal', positive: true }}
    autoFocus
    end={unit}
    data-testid="quantity-field"
    {...field}
  />
);

export const WorkDescriptionField = (field: Props) => (
  <TextField label={byKey('work_description')} rules={{ max: 4000 }} minLines={10} maxLines={30} data-testid="note-field" {...field} />
);
