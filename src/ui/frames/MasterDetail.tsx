import { type ReactNode, type Ref, type RefObject, useCallback, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { memory } from '../../storage/small/memory.ts';
import { useAppearance } from '../appearance.ts';
import { classes } from '../classes.ts';
import { panes } from '../layers.ts';
import { Drawable, Undrawn } from './Drawable.tsx';
import css from './MasterDetail.module.css';
import { type Side, sideWidth } from './panes.ts';
import { HasWayBack, InSight, useWayBack } from './wayBack.tsx';

export interface MasterDetailController<Item> {
  goToDetail: (item: Item) => void;
  goToMaster: () => void;
}

interface MasterDetailProps<Item> {
  /** The list; it calls `select` with the row that the user picks. */
  master: (select: (item: Item) => void, selected: Item | undefined, isTablet: boolean) => ReactNode;
  /** The record; beside the list also without a selection. `update` replaces the selected item, say after it was edited. */
  detail: (selected: Item | undefined, isTablet: boolean, update: (item: Item) => void) => ReactNode;
  /** The record has the fixed width, and the list what is left. */
  expandMaster?: boolean;
  side?: Side;
  /** Asked before the back button leaves the record for its list; false keeps it. */
  mayLeave?: () => Promise<boolean>;
  /** Under this key the selection outlives the page. */
  memoryCacheKey?: string;
  ref?: Ref<MasterDetailController<Item>>;
}

/** A list and the selected record: side by side where there is room, else the record in the list's place. */
export function MasterDetail<Item>({ master, detail, expandMaster, side: wanted, mayLeave, memoryCacheKey, ref }: MasterDetailProps<Item>) {
  const [selected, setSelected] = useState(() => (memoryCacheKey ? (memory.get(memoryCacheKey) as Item | undefined) : undefined));
  const frame = useRef<HTMLDivElement>(null);
  const side = useSideWidth(frame, wanted);
  const isTablet = side !== 'none';
  const detailAlone = !isTablet && selected !== undefined;

  const select = useCallback(
    (item: Item | undefined) => {
      setSelected(() => item);
      if (memoryCacheKey) memory.set(memoryCacheKey, item);
    },
    [memoryCacheKey],
  );
  useImperativeHandle(ref, () => ({ goToDetail: select, goToMaster: () => select(undefined) }), [select]);
  const deciding = useRef(false);
  useWayBack(detailAlone, async () => {
    if (deciding.current) return;
    deciding.current = true;
    const leaves = await Promise.resolve(mayLeave?.() ?? true).finally(() => {
      deciding.current = false;
    });
    if (!leaves) return;
    panes.left++;
    select(undefined);
  });

  const fixed = isTablet ? { flex: `0 0 ${side}` } : undefined;
  return (
    <div ref={frame} className={classes(css.frame, isTablet && css.both)}>
      {side && (
        <section inert={detailAlone} style={expandMaster ? undefined : fixed}>
          <InSight when={!detailAlone}>{master(select, selected, isTablet)}</InSight>
        </section>
      )}
      {side && (isTablet || detailAlone) && (
        <section style={expandMaster ? fixed : undefined}>
          <HasWayBack value={detailAlone}>
            <Drawable subject={selected} instead={<Undrawn leave={() => select(undefined)} />}>
              {detail(selected, isTablet, select)}
            </Drawable>
          </HasWayBack>
        </section>
      )}
    </div>
  );
}

/** How wide the pane with the fixed width is. Undefined until it was measured, which is before anything is painted. */
export function useSideWidth(frame: RefObject<HTMLElement | null>, wanted?: Side) {
  const settings = useAppearance();
  const [side, setSide] = useState<ReturnType<typeof sideWidth>>();
  useLayoutEffect(() => {
    const element = frame.current;
    if (!element) return;
    const measure = () => setSide(sideWidth(element.getBoundingClientRect().width, settings, wanted));
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [frame, settings, wanted]);
  return side;
}
