import { classes } from '../../ui/classes.ts';
import { Blocks } from '../blocks/Blocks.tsx';
import { Picture } from '../blocks/Picture.tsx';
import type { PictureContent } from '../package/drawing.ts';
import paper from '../paper.module.css';
import type { Presentation, Shape, ShapeText } from './presentation.ts';
import css from './SlidesView.module.css';

/** The slides below each other, as wide as there is room. */
export function SlidesView({ presentation: { width, height, slides } }: { presentation: Presentation }) {
  return slides.map(({ background, shapes }, index) => (
    <svg key={index} role="group" className={classes(css.slide, paper.paper)} viewBox={`0 0 ${width} ${height}`}>
      <rect width={width} height={height} fill={background.color ?? 'white'} />
      {background.picture && <PictureIn picture={background.picture} width={width} height={height} />}
      {shapes.map((shape, index) => (
        <ShapeView key={index} shape={shape} />
      ))}
    </svg>
  ));
}

/** Its text is never mirrored, but stands on its head when the shape does. */
function ShapeView({ shape: { place, outline, color, line, picture, text } }: { shape: Shape }) {
  const { x, y, width, height, turn, isMirrored, isUpsideDown } = place;
  const middle = `${width / 2} ${height / 2}`;
  const mirrored = `translate(${middle}) scale(${isMirrored ? -1 : 1} ${isUpsideDown ? -1 : 1}) translate(${-width / 2} ${-height / 2})`;
  return (
    <g transform={`translate(${x} ${y}) rotate(${turn} ${middle})`}>
      <g transform={isMirrored || isUpsideDown ? mirrored : undefined}>
        <path d={outline} fill={color ?? 'none'} stroke={line?.color} strokeWidth={line?.width} />
        {picture && <PictureIn picture={picture} width={width} height={height} />}
      </g>
      {text && <TextIn text={text} turn={text.turn + (isUpsideDown ? 180 : 0)} width={width} height={height} />}
    </g>
  );
}

const PictureIn = ({ picture, width, height }: { picture: PictureContent; width: number; height: number }) => (
  <foreignObject width={width} height={height}>
    <Picture picture={picture} style={{ display: 'block', width, height }} />
  </foreignObject>
);

function TextIn({ text, turn, width, height }: { text: ShapeText; turn: number; width: number; height: number }) {
  const { blocks, anchor, padding, isUnbroken } = text;
  // Lines that run up or down are as long as the shape is high.
  const [length, depth] = text.turn ? [height, width] : [width, height];
  const transform = turn ? `translate(${width / 2} ${height / 2}) rotate(${turn}) translate(${-length / 2} ${-depth / 2})` : undefined;
  return (
    <foreignObject className={css.room} width={length} height={depth} transform={transform}>
      <div
        className={css.text}
        style={{
          justifyContent: anchor,
          padding: padding.map((side) => `${side}px`).join(' '),
          whiteSpace: isUnbroken ? 'pre' : undefined,
        }}
      >
        <Blocks blocks={blocks} />
      </div>
    </foreignObject>
  );
}
