import '@fontsource-variable/roboto-mono/index.css';
import { type CSSProperties, useEffect, useState } from 'react';
import { reportError } from '../reports/reports.ts';
import { classes } from '../ui/classes.ts';
import { charactersInLine, dotsInLine, type Paper } from './columns.ts';
import { codeDots, type Printable, withDots } from './printers/pictures.ts';
import { type Pixels, withSize } from './printers/pixels.ts';
import css from './TicketDrawing.module.css';
import type { Alignment, TicketOperation, Writing } from './ticket.ts';
import { broken, linesOf, lineWidth } from './writing.ts';

interface TicketDrawingProps {
  ticket: readonly TicketOperation[];
  paper: Paper;
}

/** A ticket as it comes out of the printer. */
export function TicketDrawing({ ticket, paper }: TicketDrawingProps) {
  const [drawn, setDrawn] = useState<readonly Printable[]>([]);
  useEffect(() => {
    let stays = true;
    withCodes(ticket, paper).then((drawn) => stays && setDrawn(drawn), reportError);
    return () => {
      stays = false;
    };
  }, [ticket, paper]);
  return (
    <div className={css.paper} style={{ '--characters': charactersInLine[paper] } as CSSProperties}>
      {drawn.map((operation, index) => {
        if (operation.kind === 'qrCode') return null;
        if (operation.kind === 'dots') return <Dots key={index} {...operation} across={dotsInLine[paper]} />;
        return <Lines key={index} writing={operation} paper={paper} />;
      })}
    </div>
  );
}

/** A printer draws the QR codes itself. */
async function withCodes(ticket: readonly TicketOperation[], paper: Paper): Promise<Printable[]> {
  const printable = await withDots(ticket, paper === 'small 58 mm' ? { image: 384, uprightCode: 562 } : { image: 375 });
  return Promise.all(
    printable.map(async (operation) => {
      if (operation.kind !== 'qrCode') return operation;
      const code = await codeDots(operation.text, 'QRCode');
      return { kind: 'dots', dots: withSize(code, code.width * 8, code.height * 8), position: 'center' };
    }),
  );
}

function Lines({ writing, paper }: { writing: Writing; paper: Paper }) {
  const isTitle = writing.kind === 'title';
  const { width, height } = isTitle ? { width: 1, height: 1 } : (writing.size ?? {});
  const size = { '--wide': 1 + (width ?? 0), '--high': 1 + (height ?? 0) } as CSSProperties;
  return linesOf(writing, paper)
    .flatMap((line) => broken(line, lineWidth(writing, paper)))
    .map((line, index) => (
      <div key={index} className={classes(css.line, (isTitle || writing.bold) && css.bold)} style={size}>
        <span>{line}</span>
      </div>
    ));
}

function Dots({ dots, position, across }: { dots: Pixels; position: Alignment; across: number }) {
  const margins = { left: '8px auto 8px 0', center: '8px auto', right: '8px 0 8px auto' };
  return (
    <canvas
      className={css.dots}
      width={dots.width}
      height={dots.height}
      style={{ width: `${(dots.width / across) * 100}%`, margin: margins[position] }}
      ref={(canvas) => canvas?.getContext('2d')?.putImageData(blackAndWhite(dots), 0, 0)}
    />
  );
}

const blackAndWhite = ({ width, height, greys }: Pixels) =>
  new ImageData(
    new Uint8ClampedArray(greys.length * 4).map((_, index) => (index % 4 === 3 || (greys[index >> 2] as number) >= 128 ? 255 : 0)),
    width,
    height,
  );
