import { bold, enlarged, feed, image, line, pdf417, qrCode, row, rule, type Ticket } from './ticket.ts';

const code = 'ĐŠŽĆČ đšžćč 1234567890';

/** Shows whether a printer is set up well: its letters, their sizes, the paper's width, images and codes. */
export const testTicket =
  (logo: ArrayLike<number> | null | undefined): Ticket =>
  () => [
    bold(row('Test', 'Podebljano')),
    row('ĐŠŽĆČ', 'đšžćč'),
    rule,
    line('FONT SIZE 1, font 1'),
    bold(line('FONT SIZE 1 BOLD, font size 1 bold')),
    enlarged({ height: 1 }, line('FONT SIZE 2, font 2'), bold(line('FONT SIZE 2 BOLD, font size 2 bold'))),
    line('Probni ispis širine'),
    // The line that fills the paper tells its width.
    [line('58mm'), line('-'.repeat(42)), line('80mm'), line('-'.repeat(64)), line('112mm'), line('-'.repeat(92))],
    logo && image(logo, { maxWidth: 120, enhanceContrast: true }),
    qrCode(code),
    pdf417(code),
    feed(3),
  ];

/** Shows every size of letters that a printer has. */
export const sizesTicket: Ticket = () => [
  bold(row('||||||||||', '-------------')),
  row('ĐŠŽĆČ', 'đšžćč'),
  rule,
  feed(3),
  [0, 1, 2, 3].map((width) => [0, 1, 2, 3].map((height) => enlarged({ width, height }, line(`Font size ${width}-${height}`), rule))),
];
