import { isThereAlready } from '../../offline/lostAnswers/sentForms.ts';
import { reportError } from '../../reports/reports.ts';
import { localData } from '../../storage/localData.ts';
import { isAlike } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { showSheet } from '../../ui/dialogs/sheets.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { HeaderText, SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { forgetUnsavedEntries, type OpenLine, pictureIn, readUnsavedEntries, type Unsaved, writtenEntries } from '../editor/unsaved.ts';
import { stageOf } from '../editor/workOrder.ts';
import { hasUnsavedHeader, readableEntries, unsavedEntries } from '../header/header.ts';
import { enteredLines } from './enteredLines.ts';
import { goOnWithLine } from './enterLines.ts';
import { Picture } from './images/imageLines.tsx';
import { LineDetails } from './LineDetails.tsx';
import { lineKinds } from './lineKinds.ts';
import { lineLike } from './merging.ts';

/**
 * The app may have ended while something was entered on this work order, or somebody may have ended or deleted the work order meanwhile. The user can
 * go on with what isn't on it, or at least reads it. Who doesn't decide leaves with `close`: what they entered now would take its place.
 */
export async function offerUnsavedEntries(workOrder: OpenWorkOrder, close: () => void): Promise<void> {
  // What was typed while the work order was being started is on the page already.
  if (hasUnsavedHeader(workOrder.now())) return;
  const isHere = stayingHere();
  const { acKey = '' } = workOrder.now();
  const { db } = localData();
  const kept = await readUnsavedEntries(db, acKey);
  const missing = kept && (await missingOf(kept, workOrder));
  if (!missing || !isHere()) return;
  const { edited, known, openLine } = missing;
  const isNothing = !openLine && !Object.keys(edited).length;
  const canGoOn = stageOf(workOrder.now()) === 'started';
  const ask = () => (canGoOn ? confirm(byKey('go_on_with_unsaved_entries'), { noIsDestructive: true }) : showMissing(missing, workOrder));
  const goesOn = !isNothing && (await ask());
  if (goesOn === undefined && canGoOn) close();
  if (goesOn === false) await forgetUnsavedEntries(db, acKey);
  if (!goesOn) return;
  workOrder.change({ edited, known, openLine });
  // From then on it is this page's, which deletes it when it is saved or dropped.
  await workOrder.unsaved.finish().catch(reportError);
  const kind = openLine && kindOf(openLine);
  if (kind) await goOnWithLine(workOrder, kind, openLine);
}

/** What the work order doesn't have by now: the answer to saving it may have got lost. */
async function missingOf({ edited, known, openLine }: Unsaved, workOrder: OpenWorkOrder): Promise<Unsaved> {
  const { loadedWorkOrder } = workOrder.now();
  const isThere = openLine && loadedWorkOrder && (await isLineThere(openLine, workOrder));
  return { edited: loadedWorkOrder ? unsavedEntries(edited, loadedWorkOrder) : edited, known, openLine: isThere ? undefined : openLine };
}

const kindOf = ({ list }: OpenLine) => Object.values(lineKinds).find((kind) => kind.list === list);

async function isLineThere(openLine: OpenLine, workOrder: OpenWorkOrder): Promise<boolean> {
  const kind = kindOf(openLine);
  const { start, changes, sending, line = sending.there } = openLine;
  if (!kind) return false;
  const isLastTry = writtenEntries({ ...start, ...changes }) === writtenEntries(sending.tries.at(-1));
  if (!line) return isLastTry && isThereAlready(enteredLines(workOrder, kind), sending);
  const present = lineLike(line, workOrder.now().loadedWorkOrder, kind);
  if (!present) return false;
  const there = kind.entryOf(present);
  const entry = { ...there, ...changes };
  return (
    saysTheSame(kind.lineOf(there, present), kind.lineOf(entry, present)) && (!pictureIn(openLine).picture || kind.cameOf(present, entry))
  );
}

const saysTheSame = (line: object, other: object) => {
  const fields = new Map(Object.entries(other));
  return Object.entries(line).every(([name, value]) => isAlike(String(value ?? ''), String(fields.get(name) ?? '')));
};

/** False: the user doesn't want to have it any more. */
const showMissing = ({ edited, openLine }: Unsaved, { type }: OpenWorkOrder): Promise<false | undefined> =>
  showSheet<false>((close) => {
    const kind = openLine && kindOf(openLine);
    const { picture } = openLine ? pictureIn(openLine) : {};
    const line = kind?.lineOf({ ...openLine?.start, ...openLine?.changes }, openLine?.line);
    const drop = async () => (await confirm(byKey('drop_unsaved_entries'), { destructive: true })) && close(false);
    return (
      <>
        <HeaderText text={byKey('not_on_work_order')} />
        {readableEntries(edited, type).map(([label, text], index) => (
          <SpacedHorizontalText key={index} label={label} value={text} copyable />
        ))}
        {picture && <Picture content={picture} />}
        {kind && line && <LineDetails copyable details={[...kind.details(line), ...(kind.moreDetails?.(line) ?? [])]} />}
        <BigMaterialButton fullWidth color="error" text={byKey('delete')} data-testid="drop-unsaved-button" onClick={drop} />
      </>
    );
  });
