/*
 * Shows a row per used material and passes changed lists up through `onChange`; it keeps no state
 * of its own. Changing a material, a quantity or the number of rows makes a new array, which the
 * caller hands back as `usages`. `offered` limits what can be chosen, while `materials` serves to
 * name the rows, also those whose material isn't offered.
 */
import AddIcon from '@mui/icons-material/Add';
import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { formatNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { BigMaterialTextButton } from '../../ui/buttons.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import css from './JobWorkPage.module.css';
import { type JobMaterial, materialName, type Usage } from './materials.ts';

interface MaterialUsagesProps {
  /** Materials that this kind of work may use. */
  offered: readonly JobMaterial[];
  /** Those, and what is used already. */
  materials: readonly JobMaterial[];
  usages: readonly Usage[];
  problem: string | undefined;
  /**
   * Gets the whole new list. A quantity comes with its text as typed, so that the field can go on
   * showing an unfinished entry; text that is no number counts as 0.
   */
  onChange: (usages: Usage[]) => void;
}

/** The materials that a work has used, each with its quantity. */
export function MaterialUsages({ offered, materials, usages, problem, onChange }: MaterialUsagesProps) {
  // A material that has a row already is left out, so neither the picker nor the add button makes
  // a second row for it.
  const free = offered.filter(({ id }) => usages.every(({ materialId }) => materialId !== id));
  const replace = (index: number, changes: Partial<Usage>) =>
    onChange(usages.map((usage, place) => (place === index ? { ...usage, ...changes } : usage)));
  // Replaces just the id, so the row keeps its quantity and typed text. Without a choice nothing
  // changes.
  const choose = async (index: number) => {
    const chosen = await showOptionPicker(byKey('material'), free, ({ id }) => materialName(id, materials));
    if (chosen) replace(index, { materialId: chosen.id });
  };
  // Undefined when nothing is left to offer, which disables the add button. Otherwise a new row
  // starts with this material and quantity 1.
  const [first] = free;
  return (
    <div>
      {usages.map(({ materialId, quantity, typed }, index) => (
        <div key={`${materialId}_${index}`} className={css.usage}>
          <BigMaterialTextButton
            overline={byKey('material')}
            text={materialName(materialId, materials)}
            data-testid={`material_${materialId}_${index}`}
            onClick={free.length ? () => choose(index) : undefined}
          />
          <TextField
            label={byKey('quantity')}
            value={typed ?? formatNumber(quantity, { decimalDigits: 0, exact: true, withoutThousands: true })}
            rules={{ number: 'decimal' }}
            reserveErrorTextSpace={false}
            onChange={(typed) => replace(index, { typed, quantity: toNumber(typed) ?? 0 })}
            data-testid={`quantity_${materialId}_${index}`}
          />
          <IconButton color="error" aria-label={byKey('delete')} onClick={() => onChange(usages.filter((_, place) => place !== index))}>
            <DeleteIcon />
          </IconButton>
        </div>
      ))}
      {problem && <small className={css.hint}>{problem}</small>}
      <Button
        fullWidth
        variant="outlined"
        startIcon={<AddIcon />}
        data-testid="add-material"
        disabled={!first}
        onClick={() => first && onChange([...usages, { materialId: first.id, quantity: 1 }])}
      >
        {byKey('add_material')}
      </Button>
    </div>
  );
}
