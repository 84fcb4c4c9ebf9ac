import Chip from '@mui/material/Chip';
import { type CSSProperties, useCallback, useEffect, useMemo, useRef } from 'react';
import { asAcKey } from '../../text/documentKey.ts';
import { byKey } from '../../text/texts.ts';
import { classes } from '../../ui/classes.ts';
import { useColumns } from '../../ui/columns.ts';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { articleCode, type DraftItem } from '../drafts/draftItem.ts';
import { type CardLines, itemCards, toggleCodeFilter } from '../drafts/itemView.ts';
import { shadowsByArticle, shadowsWithoutItems } from '../drafts/shadowItems.ts';
import { draftTotals } from '../prices/totals.ts';
import { carryOut, deleteItems } from './actions.ts';
import { afterTap } from './decisions.ts';
import css from './ItemsTab.module.css';
import { LineCard } from './LineCard.tsx';
import type { CardContext } from './lineCard.ts';
import { type OpenDocument, useDraft, useView } from './openDocument.ts';

interface ItemsTabProps {
  document: OpenDocument;
  /** On a terminal that shows nothing else: it also says for whom and out of what the document is. */
  small?: boolean;
}

const none: readonly DraftItem[] = [];

/** The lines of the document. What its sources expect and nobody has entered stands first, what was entered last at the end. */
export function ItemsTab({ document, small }: ItemsTabProps) {
  const { type } = document;
  const items = useDraft(document, (draft) => draft.items);
  const shadowItems = useDraft(document, (draft) => draft.shadowItems);
  const view = useView(document, (state) => state.items);
  const focused = useView(document, (state) => state.focused);
  const countedElsewhere = useView(document, (state) => state.countedElsewhere);
  const context = useCardContext(document);
  const shadows = useMemo(() => shadowsByArticle({ shadowItems }), [shadowItems]);

  const cards = useMemo((): CardLines[] => {
    const expected = type.showArticlesGroupedByCodeButSeparate && !view.isGrouped ? [] : shadowsWithoutItems({ items, shadowItems });
    return [...expected.map((shadow): CardLines => [shadow]), ...itemCards(items, type, view)];
  }, [items, shadowItems, type, view]);

  const tap = useCallback((lines: CardLines) => carryOut(afterTap(lines, document.view.getState().items, document), document), [document]);
  const remove = useCallback((lines: CardLines) => deleteItems(document, lines), [document]);

  const { ref, columns } = useColumns<HTMLDivElement>();
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: more of the same line scrolls to it again.
  useEffect(() => {
    if (focused !== undefined) list.current?.querySelector('[data-focused="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [focused, items]);

  const draw = (lines: CardLines, index: number, isFocused: boolean) => (
    <LineCard
      key={lines[0].number}
      lines={lines}
      shadows={lines[0].number < 0 ? none : (shadows.get(articleCode(lines[0])) ?? none)}
      context={context}
      place={index + 1}
      isCountedElsewhere={countedElsewhere.has(lines[0].article?.acIdent ?? '')}
      isFocused={isFocused}
      onClick={tap}
      onDelete={remove}
    />
  );
  const rows = cards.map((lines, index) =>
    draw(
      lines,
      index,
      lines.some(({ number }) => number === focused),
    ),
  );
  return (
    <div ref={list} className={css.tab}>
      {small && <Origin document={document} />}
      {view.codeFilter?.trim() && <CodeFilter document={document} items={items} chosen={view.codeFilter} />}
      <div
        ref={ref}
        className={classes(css.list, !!type.reverseItemsList && css.reversed)}
        style={{ '--columns': columns } as CSSProperties}
      >
        {type.reverseItemsList ? rows.reverse() : rows}
        {!rows.length && <p className={css.empty}>{byKey('scan_or_add_an_article')}</p>}
      </div>
    </div>
  );
}

/** What all cards share; the same object for as long as it says the same. */
function useCardContext(document: OpenDocument): CardContext {
  const { type } = document;
  const items = useDraft(document, (draft) => draft.items);
  const customer = useDraft(document, (draft) => draft.customer);
  const currency = useDraft(document, (draft) => draft.currency ?? 'EUR');
  const { rebateTotal, exciseTotal } = useMemo(() => draftTotals({ items, customer }, type), [items, customer, type]);
  const [hasRebate, hasExcise] = [rebateTotal !== 0, exciseTotal !== 0];
  return useMemo(() => ({ type, customer, currency, hasRebate, hasExcise }), [type, customer, currency, hasRebate, hasExcise]);
}

function Origin({ document }: { document: OpenDocument }) {
  const customer = useDraft(document, (draft) => draft.customer?.acSubject?.trim());
  const sources = useDraft(document, (draft) => draft.fromDocAcKeys);
  const keys = sources?.map((acKey) => asAcKey(acKey, document.company).trim()).join(', ');
  return (
    <div className={css.origin}>
      <SpacedHorizontalText label={customer ?? ' - '} value={keys} bold="left" />
    </div>
  );
}

/** The articles of the document, of which one is shown. Choosing it again shows all. */
function CodeFilter({ document, items, chosen }: { document: OpenDocument; items: readonly DraftItem[]; chosen: string }) {
  const codes = [...new Set(items.map((item) => articleCode(item) ?? ''))];
  return (
    <div className={css.filter}>
      {codes.map((code) => (
        <Chip
          key={code}
          label={code || '- '}
          color={code === chosen.trim() ? 'primary' : 'default'}
          onClick={() => document.view.setState(({ items: view }) => ({ items: toggleCodeFilter(view, code) }))}
        />
      ))}
    </div>
  );
}
