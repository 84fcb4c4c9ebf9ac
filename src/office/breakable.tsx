import { Fragment, type ReactNode } from 'react';

/**
 * A text with places where its longest words may break. The browser tries every letter of a word that doesn't fit, again on each line: one of
 * 30,000 letters, as a cell may hold, would keep the page busy for a minute.
 */
export function breakable(text: string): ReactNode {
  if (!/\S{200}/.test(text)) return text;
  return text.split(/(\S{50})/).map((piece, index) => (
    <Fragment key={index}>
      {piece}
      <wbr />
    </Fragment>
  ));
}
