import { useEffect, useRef, useState } from 'react';
import css from './LongText.module.css';
import type { FindParts, TextPart } from './parts.ts';

/**
 * A text of any length, in colours when its parts can be found. Many e-invoices carry their PDF as a line of a megabyte: it comes in pieces, and
 * only those in sight are laid out.
 */
export const LongText = ({ text, findParts }: { text: string; findParts?: FindParts }) => (
  <pre className={css.text}>
    {text.match(/.{0,16000}\n|.{1,16000}/gs)?.map((piece, index) => (
      <Piece key={index} text={piece} findParts={findParts} />
    ))}
  </pre>
);

/** The text stays whole: each tag in an element of its own would make thousands of them. */
function Piece({ text, findParts }: { text: string; findParts?: FindParts }) {
  const place = useRef<HTMLDivElement>(null);
  const [isInSight, setInSight] = useState(false);
  useEffect(() => {
    const element = place.current as HTMLElement;
    const note = (event: Event) => setInSight(!(event as ContentVisibilityAutoStateChangeEvent).skipped);
    element.addEventListener('contentvisibilityautostatechange', note);
    return () => element.removeEventListener('contentvisibilityautostatechange', note);
  }, []);
  useEffect(() => {
    const node = place.current?.firstChild;
    // Some web views know no highlights; there the text is plain.
    if (!isInSight || !node || !findParts || !globalThis.Highlight) return;
    const found = [...findParts(text)].map(([part, startOffset, endOffset]) => {
      const range = new StaticRange({ startContainer: node, startOffset, endContainer: node, endOffset });
      return [highlightOf(part).add(range), range] as const;
    });
    return () => {
      for (const [highlight, range] of found) highlight.delete(range);
    };
  }, [text, isInSight, findParts]);
  return <div ref={place}>{text}</div>;
}

function highlightOf(part: TextPart): Highlight {
  const name = `text-${part}`;
  const highlight = CSS.highlights.get(name) ?? new Highlight();
  CSS.highlights.set(name, highlight);
  return highlight;
}
