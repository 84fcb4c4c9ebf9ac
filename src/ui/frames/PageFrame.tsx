import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { PageBar, type PageBarProps } from './PageBar.tsx';
import css from './PageFrame.module.css';

interface PageFrameProps extends Partial<PageBarProps> {
  /** Under the page's bar, always in sight: what holds for all that is done here. */
  strip?: ReactNode;
  /** The page's main buttons, always in sight below the content. */
  bottom?: ReactNode;
  /** A bar of its own at the bottom, such as tabs. */
  bottomBar?: ReactNode;
  /** Content that reaches the edges, as rows do. */
  wide?: boolean;
  children: ReactNode;
  'data-testid'?: string;
}

/** Every page stands in it: its bar, the content that scrolls, its buttons. Without a title there is no bar. */
export function PageFrame({ title, strip, bottom, bottomBar, wide, children, 'data-testid': testId, ...bar }: PageFrameProps) {
  return (
    <div className={css.page} data-testid={testId}>
      {title !== undefined && <PageBar title={title} {...bar} />}
      {strip}
      <div className={css.middle}>
        <main className={classes(css.content, wide && css.wide)}>{children}</main>
      </div>
      {bottomBar}
      {bottom && <footer className={css.bottom}>{bottom}</footer>}
    </div>
  );
}
