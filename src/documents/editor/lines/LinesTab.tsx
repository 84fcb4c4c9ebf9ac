import Chip from '@mui/material/Chip';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { codeAndName } from '../../../customers/customer.ts';
import { asReadableKey } from '../../../text/documentKey.ts';
import { formatMoney } from '../../../text/format.ts';
import { byKey } from '../../../text/texts.ts';
import { classes } from '../../../ui/classes.ts';
import { useColumns } from '../../../ui/columns.ts';
import { CardGrid, type CardGridController } from '../../../ui/lists/CardGrid.tsx';
import { SpacedHorizontalText } from '../../../ui/rows/textBlocks.tsx';
import { showsTotals } from '../../documentTypes.ts';
import { articleCode, type DraftLine } from '../../drafts/draftLine.ts';
import { reservedFor } from '../../drafts/reservedGoods.ts';
import { expectedCodes, shadowsByArticle } from '../../drafts/shadowLines.ts';
import { carryOut, deleteLines } from '../actions.ts';
import { afterTap } from '../decisions.ts';
import { useTotals } from '../header/TotalsBlock.tsx';
import { type CardLines, documentCards, toggleCodeFilter } from '../lineView.ts';
import { type OpenDocument, useDraft, useView } from '../openDocument.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';
import { LineCard } from './LineCard.tsx';
import css from './LinesTab.module.css';
import type { CardContext } from './lineCard.ts';
import { PriceBar } from './PriceBar.tsx';

interface LinesTabProps {
  document: OpenDocument;
  /** On a terminal that shows nothing else: it also says for whom and out of what the document is. */
  small?: boolean;
}

const none: readonly DraftLine[] = [];

/** The lines of the document. What its sources expect and nobody has entered stands first, what was entered last at the end. */
export function LinesTab({ document, small }: LinesTabProps) {
  const { type } = document;
  const items = useDraft(document, (draft) => draft.items);
  const shadowItems = useDraft(document, (draft) => draft.shadowItems);
  const reserved = useDraft(document, (draft) => draft.reserved);
  const warehouse = useDraft(document, (draft) => effectiveWarehouse(draft, type)?.acSubject);
  const view = useView(document, (state) => state.lines);
  const focused = useView(document, (state) => state.focused);
  const countedElsewhere = useView(document, (state) => state.countedElsewhere);
  const context = useCardContext(document);
  const shadows = useMemo(() => shadowsByArticle({ shadowItems }), [shadowItems]);
  const codeOf = useMemo(() => expectedCodes({ shadowItems }), [shadowItems]);

  const cards = useMemo(() => documentCards({ items, shadowItems }, type, view), [items, shadowItems, type, view]);

  const tap = useCallback((lines: CardLines) => carryOut(afterTap(lines, document.view.getState().lines, document), document), [document]);
  const remove = useCallback((lines: CardLines) => deleteLines(document, lines), [document]);

  // The newest line stands where the eye is, whatever its place: behind all others, or before them.
  const rows = useMemo(() => {
    const isNewest = ({ lines }: { lines: CardLines }) => lines.some(({ number }) => number === focused);
    const placed = cards.map((lines, index) => ({ lines, place: index + 1 }));
    const ordered = [...placed.filter((row) => !isNewest(row)), ...placed.filter(isNewest)];
    return type.reverseItemsList ? ordered.reverse() : ordered;
  }, [cards, focused, type]);

  const keyOf = useCallback((index: number) => rows[index]?.lines[0].number ?? index, [rows]);

  const { ref: measure, columns } = useColumns<HTMLDivElement>();
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);
  const grid = useRef<CardGridController>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: more of the same line scrolls to it again.
  useEffect(() => {
    if (focused !== undefined && rows.length) grid.current?.show(type.reverseItemsList ? 0 : rows.length - 1);
  }, [focused, items, scroller]);

  const draw = ({ lines, place }: (typeof rows)[number]) => (
    <LineCard
      lines={lines}
      shadows={lines[0].number < 0 ? none : (shadows.get(codeOf(lines[0])) ?? none)}
      reserved={reservedFor({ items, reserved }, lines[0], warehouse).quantity}
      context={context}
      place={place}
      isCountedElsewhere={countedElsewhere.has(lines[0].article?.acIdent ?? '')}
      isFocused={lines.some(({ number }) => number === focused)}
      onClick={tap}
      onDelete={remove}
    />
  );
  return (
    <div className={css.tab}>
      {small && <Origin document={document} />}
      <PriceBar document={document} />
      {view.codeFilter?.trim() && <CodeFilter document={document} lines={items} chosen={view.codeFilter} />}
      <div ref={setScroller} className={classes(css.list, !!type.reverseItemsList && css.reversed)}>
        <div ref={measure}>
          <CardGrid ref={grid} count={rows.length} columns={columns} scroller={scroller} keyOf={keyOf}>
            {(index) => rows[index] && draw(rows[index])}
          </CardGrid>
        </div>
        {!rows.length && <p className={css.empty}>{byKey('scan_or_add_an_article')}</p>}
      </div>
    </div>
  );
}

/** The values that all cards share; the same object for as long as they are the same. */
function useCardContext(document: OpenDocument): CardContext {
  const { type } = document;
  const customer = useDraft(document, (draft) => draft.customer);
  const currency = useDraft(document, (draft) => draft.currency ?? 'EUR');
  const { rebateTotal, exciseTotal } = useTotals(document);
  const [hasRebate, hasExcise] = [rebateTotal !== 0, exciseTotal !== 0];
  return useMemo(() => ({ type, customer, currency, hasRebate, hasExcise }), [type, customer, currency, hasRebate, hasExcise]);
}

function Origin({ document }: { document: OpenDocument }) {
  const { type, company } = document;
  const customer = useDraft(document, (draft) => draft.customer);
  const sources = useDraft(document, (draft) => draft.fromDocAcKeys);
  const currency = useDraft(document, (draft) => draft.currency);
  const { forPayTotal } = useTotals(document);
  const keys = sources?.map((acKey) => asReadableKey(acKey, company).trim()).join(', ');
  return (
    <div className={css.origin}>
      <SpacedHorizontalText
        label={codeAndName(customer).join(' ') || ' - '}
        value={showsTotals(type) ? formatMoney(forPayTotal, currency) : undefined}
        bold="both"
      />
      {!!keys && <div>{keys}</div>}
    </div>
  );
}

/** The articles of the document, of which one is shown. Choosing it again shows all. */
function CodeFilter({ document, lines, chosen }: { document: OpenDocument; lines: readonly DraftLine[]; chosen: string }) {
  const codes = [...new Set(lines.map((line) => articleCode(line) ?? ''))];
  return (
    <div className={css.filter}>
      {codes.map((code) => (
        <Chip
          key={code}
          label={code || '- '}
          color={code === chosen.trim() ? 'primary' : 'default'}
          onClick={() => document.view.setState(({ lines: view }) => ({ lines: toggleCodeFilter(view, code) }))}
        />
      ))}
    </div>
  );
}
