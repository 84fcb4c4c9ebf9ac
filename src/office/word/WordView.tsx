import { type CSSProperties, useEffect } from 'react';
import { classes } from '../../ui/classes.ts';
import { Blocks, embedded } from '../blocks/Blocks.tsx';
import paper from '../paper.module.css';
import type { EmbeddedFont, PaperSize, WordDocument } from './document.ts';
import css from './WordView.module.css';

/** The pages of a text below each other. */
export function WordView({ document }: { document: WordDocument }) {
  useFonts(document.fonts);
  return document.pages.map(({ blocks, notes }, index) => (
    <article key={index} className={css.page}>
      <div className={classes(css.text, paper.paper)} style={paperStyle(document.paper)}>
        <Blocks blocks={blocks} isFar={index >= firstPages} />
        {notes.length > 0 && (
          <div className={css.notes}>
            <Blocks blocks={notes} isFar={index >= firstPages} />
          </div>
        )}
      </div>
    </article>
  ));
}

/** They are made at once, and the others when they come near. */
const firstPages = 20;

/** The fonts of a file go with it, and the app's own keep their names. One that the browser can't use is left out. */
function useFonts(fonts: EmbeddedFont[]) {
  useEffect(() => {
    const faces = fonts.map(({ name, content }) => new FontFace(embedded(name), content));
    for (const face of faces) {
      document.fonts.add(face);
      face.load().catch(() => document.fonts.delete(face));
    }
    return () => {
      for (const face of faces) document.fonts.delete(face);
    };
  }, [fonts]);
}

/** The size and margins of a sheet. In a narrow panel the margins shrink first. */
function paperStyle({ width, height, top, right, bottom, left }: PaperSize): CSSProperties {
  const margin = (side: number) => `clamp(${Math.min(side, 12)}px, calc(50% - ${width / 2 - side}px), ${side}px)`;
  const room = { '--room': width - left - right };
  return { maxWidth: width, aspectRatio: width / height, padding: [top, right, bottom, left].map(margin).join(' '), ...room };
}
