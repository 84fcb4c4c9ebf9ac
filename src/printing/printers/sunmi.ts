import type { SunmiCall } from '../../device/printers/sunmiPrinter.ts';
import type { Paper } from '../columns.ts';
import { linesOf } from '../writing.ts';
import type { PrintableAsFiles } from './pictures.ts';

interface Look {
  paper: Paper;
  bold: boolean;
}

const fontSize = { usual: 24, title: 42 };
const bold: SunmiCall = { method: 'RAW_DATA', data: Uint8Array.of(0x1b, 0x45, 1) };
const notBold: SunmiCall = { method: 'RAW_DATA', data: Uint8Array.of(0x1b, 0x45, 0) };

/** A ticket as calls to the terminal's print service. It prints when the buffer is left. */
export const sunmiCalls = (operations: readonly PrintableAsFiles[], look: Look): SunmiCall[] => [
  // The rest of a failed ticket must not print with the next one.
  { method: 'ENTER_PRINTER_BUFFER', clearEnter: true },
  { method: 'FONT_SIZE', size: fontSize.usual },
  look.bold ? bold : notBold,
  ...operations.flatMap((operation) => callsOf(operation, look)),
  { method: 'EXIT_PRINTER_BUFFER', clearExit: true },
];

function callsOf(operation: PrintableAsFiles, look: Look): SunmiCall[] {
  switch (operation.kind) {
    case 'qrCode':
      return [{ method: 'PRINT_QRCODE', data: operation.text, modulesize: 5, errorlevel: 3 }];
    case 'png':
      return [
        { method: 'SET_ALIGNMENT', alignment: ['left', 'center', 'right'].indexOf(operation.position) },
        { method: 'PRINT_IMAGE', bitmap: operation.bitmap },
        { method: 'SET_ALIGNMENT', alignment: 0 },
      ];
    case 'title':
      if (look.bold) return text(operation.text, true, look);
      return [{ method: 'FONT_SIZE', size: fontSize.title }, bold, ...text(operation.text, false, look)];
    case 'rule':
      return [
        { method: 'FONT_SIZE', size: fontSize.usual },
        ...linesOf({ kind: 'rule' }, look.paper).flatMap((line) => text(line, false, look)),
      ];
    case 'feed':
      return Array.from({ length: operation.lines }, () => text('\n', false, { ...look, bold: false })).flat();
    default: {
      // It has one size for tickets: what shall be larger is bold, and its lines are as long as the others.
      const { size, ...usual } = operation;
      const isBold = operation.bold || size?.width === 1 || size?.height === 1;
      return linesOf(usual, look.paper).flatMap((line) => text(line.trimEnd(), isBold, look));
    }
  }
}

/** After each text the printer is as it was in the beginning: no longer bold. */
function text(text: string, isBold: boolean | undefined, look: Look): SunmiCall[] {
  const printed: SunmiCall[] = [{ method: 'PRINT_TEXT', text: `${text}\n` }, { method: 'INIT_PRINTER' }];
  if (look.bold) return [bold, ...printed, bold];
  return isBold ? [bold, ...printed, notBold] : printed;
}
