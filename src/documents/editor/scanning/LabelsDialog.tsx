/*
 * Shows which fields of an article's serial number its scanned labels have filled, and lets the
 * user scan on, save or continue by hand. Scans from the scanner and from the camera take the same
 * way, through takeScan, and what is drawn follows the labels in the document's view. The buttons
 * hand a decision to goOn and don't close anything themselves: the dialog closes with true once
 * the view has no labels left.
 */
import CheckIcon from '@mui/icons-material/Check';
import MissingIcon from '@mui/icons-material/PriorityHigh';
import { useEffect } from 'react';
import { scanBarcode } from '../../../scanning/camera/camera.ts';
import type { ScannedCode } from '../../../scanning/codes/symbologies.ts';
import { useScans } from '../../../scanning/scans.ts';
import { composeSerial, fieldName, isRequired } from '../../../serialNumbers/serialFields.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { classes } from '../../../ui/classes.ts';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../../../ui/dialogs/dialogs.tsx';
import { BigNumberAndTwoRowText } from '../../../ui/rows/textBlocks.tsx';
import { articleCode } from '../../drafts/draftLine.ts';
import { afterLabels, type Decision, type Gathering } from '../decisions.ts';
import { type OpenDocument, useView } from '../openDocument.ts';
import css from './LabelsDialog.module.css';
import { toldFields } from './labels.ts';

type TakeScan = (scanned: ScannedCode) => void;
type GoOn = (decision: Decision | Gathering) => void;

/** Shows what the labels of an article haven't told yet. Answers true when they have told it all, and nothing when the user gave up. */
export const showLabelsDialog = (document: OpenDocument, takeScan: TakeScan, goOn: GoOn) =>
  openDialog<true>((close) => <LabelsDialog document={document} takeScan={takeScan} goOn={goOn} close={close} />);

interface LabelsDialogProps {
  document: OpenDocument;
  takeScan: TakeScan;
  goOn: GoOn;
  close: (isComplete?: true) => void;
}

function LabelsDialog({ document, takeScan, goOn, close }: LabelsDialogProps) {
  const labels = useView(document, (view) => view.labels);
  useScans((text, symbology) => takeScan({ text, symbology }));
  // Closing is a side effect and has to wait until rendering is over; until then the component
  // draws nothing. The true tells this end from the user's own closing, which passes no value.
  useEffect(() => {
    if (!labels) close(true);
  }, [labels, close]);
  if (!labels) return null;

  const { article, problem } = labels;
  const { fields, texts, missing } = toldFields(labels);
  // Gaps in optional fields don't block saving. With three fields and only an optional one
  // missing, the card's state is 'open' and not 'lacking'.
  const lacksRequired = missing.some(isRequired);
  // Saving as it is needs a serial number that isn't blank, even if no required field is missing:
  // labels that told nothing would otherwise pass where all fields are optional. While this is
  // false, the button gets no handler.
  const isEnough = !problem && !lacksRequired && composeSerial(fields, texts).trim() !== '';
  // The time is taken at the click, not when the dialog was drawn.
  const finish = (byHand: boolean) => goOn(afterLabels(labels, document, new Date(), { byHand }));
  // Undefined while the article is unknown. Then the buttons are left out too, and a "yes" from
  // the keyboard does nothing.
  const byHand = article && (() => finish(true));
  // The camera can come back without a code, and then the labels stay as they are.
  const scan = async () => {
    const scanned = await scanBarcode();
    if (scanned) takeScan(scanned);
  };
  return (
    <DialogFrame
      wide
      atBottom
      title={byKey('adding_article')}
      onClose={() => close()}
      onKeyAnswer={(answer) => (answer === 'yes' ? byHand?.() : close())}
      actions={
        article && (
          <>
            <BigMaterialButton
              text={byKey('save_without_filling_in_all_fields')}
              color="inherit"
              onClick={isEnough ? () => finish(false) : undefined}
            />
            <BigMaterialButton text={byKey('continue_filling_manually')} onClick={byHand} />
          </>
        )
      }
    >
      <div
        className={classes('filled', css.card)}
        data-state={!article ? 'unknown' : lacksRequired ? 'lacking' : missing.length ? 'open' : 'full'}
      >
        <BigNumberAndTwoRowText
          number={String(labels.scanned.length)}
          topText={articleCode({ article })}
          bottomText={article?.acName}
          onQrPressed={scan}
        />
        {problem && <p>{byKey(problem.refusal, ...(problem.values ?? []))}</p>}
        {!article && <p>{byKey('ident_not_found')}</p>}
        {fields.length > 0 && (
          <ul>
            {fields.map((field) => {
              // Compares by identity, so toldFields has to put the same field objects into both
              // lists; copies would all be shown as filled in.
              const isMissing = missing.includes(field);
              return (
                <li key={fieldName(field)} className={classes(!isMissing && css.told)}>
                  {isMissing ? (
                    <MissingIcon titleAccess={byKey('field_not_filled_in')} />
                  ) : (
                    <CheckIcon titleAccess={byKey('field_filled_in')} />
                  )}
                  <span>
                    {`${fieldName(field)} (${field.gS1Mapping ?? '\u00a0-\u00a0'})`}
                    {isRequired(field) && <abbr title={byKey('required_field')}>*</abbr>}
                  </span>
                  <span>{texts[fieldName(field)]}</span>
                </li>
              );
            })}
          </ul>
        )}
      </div>
    </DialogFrame>
  );
}
