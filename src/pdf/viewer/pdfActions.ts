import { paperPrinters } from '../../device/print.ts';
import { type Email, openFile, shareFile, writeEmail } from '../../device/share.ts';
import { failureText } from '../../server/failure.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { printPdf } from '../printPdf.ts';

interface PdfAction {
  id: TextKey;
  when?: boolean;
  run: () => unknown;
}

interface Surroundings {
  email?: Email;
  /** Shows the file anew. */
  reload: () => void;
}

const actionsOn = (file: File, { email, reload }: Surroundings): PdfAction[] => [
  { id: 'print_A4', run: () => withOverlay(() => printPdf(file)) },
  { id: 'print_A4_alternative', when: !!paperPrinters.pick, run: () => printElsewhere(file) },
  { id: '(you)_open', run: () => openFile(file) },
  { id: 'send_via_email', when: !!email, run: () => email && writeEmail(email, file) },
  { id: 'share', run: () => shareFile(file, file.name) },
  { id: 'recreate_pdf', run: reload },
];

/** Lets the user choose what to do with a PDF. */
export async function actOn(file: File, surroundings: Surroundings): Promise<void> {
  const offered = actionsOn(file, surroundings).filter(({ when }) => when ?? true);
  const picked = await showOptionPicker(file.name, offered, ({ id }) => byKey(id), { mapToKey: ({ id }) => `pdf_${id}` });
  try {
    await picked?.run();
  } catch (error) {
    await showError(failureText(error));
  }
}

/** On another printer than usual. */
const printElsewhere = (file: File) =>
  withOverlay(async () => {
    const printer = await paperPrinters.pick?.();
    if (printer) await paperPrinters.print?.(file, printer);
  });
