import { charactersInLine, type Paper, rowLines } from './columns.ts';
import { printableEuro } from './euroSign.ts';
import { type Alignment, operationsOf, type Ticket, type Writing } from './ticket.ts';

/** How many of an operation's letters fit in a line. */
export function lineWidth(operation: Writing, paper: Paper): number {
  const enlargement = operation.kind === 'title' ? 1 : (operation.size?.width ?? 0);
  return Math.floor(charactersInLine[paper] / (enlargement + 1));
}

/** The lines that an operation prints, padded to the paper's width. Only a line's own text may be longer: the printer breaks it. */
export function linesOf(operation: Writing, paper: Paper): string[] {
  const width = lineWidth(operation, paper);
  switch (operation.kind) {
    case 'title':
      return [printableEuro(operation.text, paper).padEnd(width)];
    case 'line':
      return printableEuro(operation.text, paper)
        .split(/\r\n|\r|\n/)
        .map((text) => placed(text, operation.position, width));
    case 'rule':
      return ['-'.repeat(width)];
    case 'row': {
      const cells = operation.cells.map((cell) => printableEuro(cell ?? '', paper));
      return rowLines(operation.columns, operation.separator, cells, width);
    }
    case 'feed':
      return Array(operation.lines).fill('');
  }
}

function placed(text: string, position: Alignment, width: number) {
  if (position === 'right') return text.padStart(width);
  if (position === 'center') return text.padStart(Math.round((width - text.length) / 2) + text.length).padEnd(width);
  return text.padEnd(width);
}

/** The ticket as one reads it on the paper, without blanks at the ends of lines. Codes and images stand in brackets. */
export function ticketText(ticket: Ticket, paper: Paper): string {
  const lines = operationsOf(ticket(paper)).flatMap((operation) => {
    switch (operation.kind) {
      case 'image':
        return `[image ${operation.position}]`;
      case 'qrCode':
        return `[QR code ${operation.text}]`;
      case 'pdf417':
        return `[PDF417 ${operation.text}]`;
      default:
        return linesOf(operation, paper).flatMap((text) => broken(text, lineWidth(operation, paper)));
    }
  });
  return lines.map((text) => text.trimEnd()).join('\n');
}

/** A text in lines of this width, as the printer breaks one that is too long. */
export const broken = (text: string, width: number): string[] => text.match(new RegExp(`.{1,${width}}`, 'g')) ?? [''];
