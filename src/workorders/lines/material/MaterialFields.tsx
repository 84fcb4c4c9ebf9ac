import { formatNumber } from '../../../text/format.ts';
import { concat, truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialTextButton } from '../../../ui/buttons.tsx';
import { open } from '../../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../../ui/rows/textBlocks.tsx';
import { QuantityField, WorkDescriptionField } from '../lineFields.tsx';
import type { FieldsProps } from '../lineKinds.ts';
import { NameField } from '../NameField.tsx';
import { type MaterialEntry, withPickedMaterial } from './materialEntry.ts';

export function MaterialFields({ entry, change, workOrder: { type } }: FieldsProps<MaterialEntry>) {
  const { material, stock, acSerialNo, name, quantity, note } = entry;
  const unit = material.acUm?.trim();
  const chooseAnother = async () => {
    const picked = await open('materialPicker', { type });
    if (picked) change(withPickedMaterial(entry, picked));
  };
  return (
    <>
      <BigMaterialTextButton overline={byKey('material')} text={material.acIdent} data-testid="material-button" onClick={chooseAnother} />
      <NameField value={name} article={material} onChange={(name) => change({ name })} />
      {truthy(acSerialNo) ? (
        <div>
          <SpacedHorizontalText label={byKey('serial_number')} value={acSerialNo.trim()} />
          <SpacedHorizontalText label={byKey('quantity')} value={concat([quantity, unit])} />
        </div>
      ) : (
        <QuantityField
          value={quantity}
          unit={unit}
          available={stock === undefined ? undefined : formatNumber(stock, { suffix: unit })}
          onChange={(quantity) => change({ quantity })}
        />
      )}
      <WorkDescriptionField value={note} onChange={(note) => change({ note })} />
    </>
  );
}
