/*
 * Draws the lines of one kind as a grid of cards, with a footer for adding more. The store of the
 * open work order supplies the lines, the rights decide which presses and deletions are offered,
 * and the kind supplies the texts, figures and pictures. A scan, whether it comes through useScans
 * or from the camera button, goes to addScanned, which refuses it, forgoes it or hands the parsed
 * code to addLines. Saved and deleted lines are written back into that same store, and the grid
 * redraws from there.
 */
import AddIcon from '@mui/icons-material/Add';
import { useRef, useState } from 'react';
import { CameraButton } from '../../scanning/camera/CameraButton.tsx';
import { parseBarcode } from '../../scanning/codes/barcode.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { forgoScans, refuseScan, useScans } from '../../scanning/scans.ts';
import { useUser } from '../../session/session.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { useColumns } from '../../ui/columns.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { showSheet } from '../../ui/dialogs/sheets.tsx';
import { CardGrid } from '../../ui/lists/CardGrid.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { PictureTile } from '../../ui/rows/PictureTile.tsx';
import { Figures, HeaderText, ListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import { type OpenWorkOrder, useWorkOrder } from '../editor/openWorkOrder.ts';
import { lineRights } from '../editor/rights.ts';
import type { LineTab } from '../editor/workOrder.ts';
import { addLines, changeLine, deleteLine } from './enterLines.ts';
import { filled, LineDetails } from './LineDetails.tsx';
import css from './LinesTab.module.css';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';
import { linesOfKind } from './merging.ts';

interface LinesTabProps {
  workOrder: OpenWorkOrder;
  /**
   * Must be the kind that belongs to `tab`: rights are looked up by the tab, lines and forms by
   * the kind, and nothing here compares the two.
   */
  tab: LineTab;
  kind: AnyLineKind;
}

/** The lines of one kind. A line that the user may not change opens all the same, to be read. */
export function LinesTab({ workOrder, tab, kind }: LinesTabProps) {
  const loaded = useWorkOrder(workOrder, (state) => state.loadedWorkOrder);
  const rights = lineRights(tab, loaded?.workMove, { type: workOrder.type, user: useUser() });
  const lines = linesOfKind(loaded, kind);
  // Besides showing the notice, this holds back the text for an empty list, since an old list
  // without lines doesn't prove that there are none.
  const mayBeOld = useWorkOrder(workOrder, (state) => state.mayBeOld);
  const { ref: measure, columns } = useColumns<HTMLDivElement>();
  // State and not a ref: the element exists only after the first drawing, and setting it draws
  // again, so that CardGrid gets it.
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null);

  const takesScans = rights.add && !!kind.isScanned;
  // Scanned codes are taken one after the other: each may have to be looked up first.
  const isAdding = useRef(false);
  const addScanned = async (scanned: ScannedCode) => {
    const code = takesScans && parseBarcode(scanned, { skipGS1: workOrder.type.skipGS1BarcodeCheck ?? false });
    if (!code) return refuseScan(byKey(takesScans ? 'barcode_not_read' : 'no_scanning_here'));
    // A scan that comes during an adding isn't queued but given up. The ref changes at once,
    // whereas state would still look unset to a second scan before the next drawing.
    if (isAdding.current) return forgoScans([code.gtin]);
    isAdding.current = true;
    // addLines ends only when the user has left the last form of the series, so scans are forgone
    // until then. A failure frees the way too.
    await addLines(workOrder, kind, code).finally(() => {
      isAdding.current = false;
    });
  };
  useScans((text, symbology) => addScanned({ text, symbology }));

  const draw = (line: AnyLine) => {
    const { title, aside, note, name, isOwn, isEmpty, ...card } = kind.card(line);
    const figures = filled(card.figures);
    // A kind without mayChange leaves every line to the user, subject to the rights.
    const isTheirs = kind.mayChange?.(line, workOrder) ?? true;
    const change = isTheirs ? () => changeLine(workOrder, kind, line) : undefined;
    const press = rights.change ? change : () => showDetails(kind, line);
    const remove = rights.delete && isTheirs ? () => deleteLine(workOrder, { kind, line }) : undefined;
    // Picture tiles ask with this before deleting; the ListItem below gets `remove` itself.
    const askAndRemove = async () => (await confirm(byKey(kind.deleteQuestion), { destructive: true })) && remove?.();
    if (kind.Picture)
      return (
        <PictureTile data-testid={`line-${kind.numberOf(line)}`} title={title} onClick={press} onDelete={remove && askAndRemove}>
          <kind.Picture line={line} />
        </PictureTile>
      );
    // An empty line is marked as an error only for a user who may fill it in.
    return (
      <ListItem
        data-testid={`line-${kind.numberOf(line)}`}
        selected={isOwn}
        errored={isEmpty && isTheirs}
        header={<ListItemHeader text={title} end={aside} />}
        body={
          figures.length > 0 && (
            <Figures>
              {figures.map(([label, text]) => (
                <ListItemBodyText key={label} label={byKey(label)} text={text} />
              ))}
            </Figures>
          )
        }
        footer={truthy(note) && note}
        onClick={press}
        onDelete={remove}
        name={name}
      />
    );
  };
  // Pictures get one column more than text cards: where 2 fit, they stand in 3. An index beyond
  // the end of the list draws nothing.
  return (
    <div className={css.tab}>
      {mayBeOld && (
        <p role="status" className={css.notice}>
          {byKey('lines_may_be_old')}
        </p>
      )}
      <div ref={setScroller} className={css.list}>
        <div ref={measure}>
          <CardGrid count={lines.length} columns={kind.Picture ? columns + 1 : columns} tiles={!!kind.Picture} scroller={scroller}>
            {(index) => lines[index] && draw(lines[index])}
          </CardGrid>
        </div>
        {!lines.length && !mayBeOld && <p className={css.empty}>{byKey('no_lines_yet')}</p>}
      </div>
      {rights.add && (
        <footer className={css.bottom}>
          {kind.isScanned && <CameraButton onScan={addScanned} />}
          <BigMaterialButton
            fullWidth
            text={byKey(kind.add)}
            trailingIcon={<AddIcon />}
            data-testid="add-line-button"
            onClick={() => addLines(workOrder, kind)}
          />
        </footer>
      )}
    </div>
  );
}

const showDetails = (kind: AnyLineKind, line: AnyLine) =>
  showSheet(() => (
    <>
      <HeaderText text={byKey(kind.overview)} />
      {kind.Picture && <kind.Picture line={line} />}
      <LineDetails details={kind.details(line)} />
    </>
  ));
