import { useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { runScript } from '../../scripts/scripts.ts';
import { loadedHere } from '../../server/loaded.ts';
import { isPartMissing } from '../../server/partMissing.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogFrame } from '../../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../../ui/dialogs/dialogs.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { open } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { writePdf } from '../writing/writePdf.ts';
import { type LabelLocation, labelSheets, type WantedLabels } from './labelSheet.ts';

/** More nobody wants: the number is a barcode that was scanned into the field. */
const mostLabels = 10_000;

/** Asks how many labels of an article the user wants, and shows their sheets. From there more can be printed. */
export const printLabels = (location: LabelLocation, article: object): Promise<void> =>
  openDialog((close) => <LabelSetup location={location} article={article} close={close} />);

function LabelSetup({ location, article, close }: { location: LabelLocation; article: object; close: () => void }) {
  const [{ skipped, count }, setLabels] = useState({ skipped: '', count: '1' });
  const [isValid, setIsValid] = useState(true);
  const print = () => showLabels(location, article, { skipped: Number(skipped), count: Number(count) });
  return (
    <DialogFrame
      atBottom
      title={byKey('label_printing_settings')}
      data-testid="label_printing_setup_dialog"
      onClose={close}
      actions={<BigMaterialButton text={byKey('print_label_with_settings')} onClick={isValid ? print : undefined} />}
    >
      <Form onSubmit={print} onInput={(form) => setIsValid(form.checkValidity())}>
        <TextField
          label={byKey('label_printing_skip_copies_number')}
          inputMode="numeric"
          rules={{ number: 'whole', positive: true, max: mostLabels }}
          onChange={(skipped) => setLabels({ skipped, count })}
        />
        <TextField
          label={byKey('label_printing_copies_number')}
          value="1"
          inputMode="numeric"
          rules={{ number: 'whole', required: true, positive: true, max: mostLabels }}
          onChange={(count) => setLabels({ skipped, count })}
        />
      </Form>
    </DialogFrame>
  );
}

async function showLabels({ labelComposition, labelDefinition }: LabelLocation, article: object, labels: WantedLabels) {
  if (!labelComposition?.sVGTemplate || !labelDefinition) return showError(byKey('label_print_error_tempate_not_found'));
  const file = await loadedHere(async () => {
    const image = await withOverlay(() => draw(labelComposition.sVGTemplate, { item: article, definition: labelDefinition }));
    if (!image) throw new Error(byKey('label_print_error_tempate_empty'));
    return withOverlay(() => writePdf(labelSheets(labelDefinition, image, labels), `label_print_${labelDefinition.id}`));
  });
  if (file) await open('pdf', { file });
}

/** The company's script makes the image; nothing when it fails. */
const draw = (script: string | null, record: object) =>
  runScript(script, record).catch((error) => {
    if (isPartMissing(error)) throw error;
    dprint('Label without an image:', error);
  });
