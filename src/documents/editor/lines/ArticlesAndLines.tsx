import { useLayoutEffect, useRef } from 'react';
import type { Article } from '../../../articles/article.ts';
import { HasWayBack, InSight } from '../../../ui/frames/wayBack.tsx';
import { ArticlePicker } from '../../articlePicker/ArticlePicker.tsx';
import { takeArticle } from '../actions.ts';
import { articleSource } from '../articleSource.ts';
import { type OpenDocument, useDraft, useView } from '../openDocument.ts';
import css from './ArticlesAndLines.module.css';
import { LinesTab } from './LinesTab.tsx';

const panes = ['articles', 'lines'] as const;

/** The articles to choose from, and beside them the lines: the user swipes from one to the other. */
export function ArticlesAndLines({ document }: { document: OpenDocument }) {
  const { view } = document;
  // Drawn again when something is entered: what the document has already is marked.
  useDraft(document, (draft) => draft.items);
  useDraft(document, (draft) => draft.customer);
  useDraft(document, (draft) => draft.warehouse);
  const pane = useView(document, (state) => state.pane) ?? 'lines';
  const frame = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    frame.current?.children[panes.indexOf(pane)]?.scrollIntoView({ behavior: 'instant', block: 'nearest', inline: 'start' });
  }, [pane]);

  const pick = async (picked: Article, quantity?: number) => {
    await takeArticle(document, picked, quantity);
    // The next article is one tap away.
    view.setState({ pane: 'articles' });
  };
  return (
    <div
      ref={frame}
      className={css.panes}
      onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => {
        const place = scrollLeft / clientWidth;
        const swipedTo = panes[Math.round(place)];
        if (swipedTo && Math.abs(place - Math.round(place)) < 0.01) view.setState({ pane: swipedTo });
      }}
    >
      <section inert={pane !== 'articles'}>
        <HasWayBack value={false}>
          <InSight when={pane === 'articles'}>
            <ArticlePicker {...articleSource(document)} onPick={pick} />
          </InSight>
        </HasWayBack>
      </section>
      <section inert={pane !== 'lines'}>
        <LinesTab document={document} />
      </section>
    </div>
  );
}
