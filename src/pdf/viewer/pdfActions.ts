import { paperPrinters } from '../../device/printers/print.ts';
import { type Email, openFile, shareFile, writeEmail } from '../../device/sharing/share.ts';
import { failureText } from '../../server/failure.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { printPdf } from '../printPdf.ts';

interface Surroundings {
  email?: Email;
  /** Shows the file anew. */
  reload: () => void;
}

const actionsOn = (file: File, { email, reload }: Surroundings): Action[] => [
  { id: 'print_A4', run: () => withOverlay(() => printPdf(file)) },
  { id: 'print_A4_alternative', when: !!paperPrinters.pick, run: () => printElsewhere(file) },
  { id: '(you)_open', run: () => openFile(file) },
  { id: 'send_via_email', when: !!email, run: () => email && writeEmail(email, file) },
  { id: 'share', run: () => shareFile(file, file.name) },
  { id: 'recreate_pdf', run: reload },
];

/** Lets the user choose what to do with a PDF. */
export async function actOn(file: File, surroundings: Surroundings): Promise<void> {
  try {
    await showActions(file.name, actionsOn(file, surroundings), { mapToKey: ({ id }) => `pdf_${id}` });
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
