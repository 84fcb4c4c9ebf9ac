import { useVirtualizer } from '@tanstack/react-virtual';
import { type CSSProperties, type Key, type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { classes } from '../classes.ts';
import css from './CardGrid.module.css';

export interface CardGridController {
  /** Scrolls until this card is in sight. */
  show: (index: number) => void;
}

interface CardGridProps {
  count: number;
  columns: number;
  /** Square tiles of equal size, in place of cards as high as what they hold. */
  tiles?: boolean;
  /** The element in which the grid scrolls. */
  scroller: HTMLElement | null;
  /** The lasting key of a card, for cards that change places. A new function makes the grid look at all of them. */
  keyOf?: (index: number) => Key;
  /** Draws a card. */
  children: (index: number) => ReactNode;
  ref?: Ref<CardGridController>;
  'data-testid'?: string;
}

const gap = 8;
const byPlace = (index: number): Key => index;

/** Any number of cards, of which only those are there that the user sees. */
export function CardGrid({ count, columns, tiles, scroller, keyOf = byPlace, children, ref, ...rest }: CardGridProps) {
  const grid = useRef<HTMLDivElement>(null);
  /** The height of the content above the grid that scrolls with it. */
  const [above, setAbove] = useState(0);
  useLayoutEffect(() => {
    if (!grid.current || !scroller) return;
    setAbove(Math.round(grid.current.getBoundingClientRect().top - scroller.getBoundingClientRect().top + scroller.scrollTop));
  });
  const virtualizer = useVirtualizer({
    count,
    lanes: columns,
    getScrollElement: () => scroller,
    getItemKey: keyOf,
    estimateSize: () => 96,
    overscan: 4,
    scrollMargin: above,
  });
  useImperativeHandle(ref, () => ({ show: (index) => virtualizer.scrollToIndex(index) }), [virtualizer]);
  return (
    <div
      {...rest}
      ref={grid}
      className={classes(css.grid, tiles && css.tiles)}
      style={{ height: virtualizer.getTotalSize(), '--columns': columns, '--gap': `${gap}px` } as CSSProperties}
    >
      {virtualizer.getVirtualItems().map(({ key, index, start, lane }) => (
        <div
          key={key as Key}
          ref={virtualizer.measureElement}
          data-index={index}
          className={css.card}
          style={{ transform: `translateY(${start - above}px)`, '--lane': lane } as CSSProperties}
        >
          {children(index)}
        </div>
      ))}
    </div>
  );
}
