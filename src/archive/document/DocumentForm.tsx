/*
 * Lets the user edit what describes a document. The values are read from the document through
 * hooks and changes are written back to it, so nothing that is typed is held here and the form
 * stays right when the document changes elsewhere. Saving is left to the function that the caller
 * hands in. What the document's type allows decides whether the classification is offered and
 * whether the note can be edited.
 */
import PersonIcon from '@mui/icons-material/Person';
import { useEffect, useMemo, useRef } from 'react';
import { canSave, currentNote, isQueue, setNote, useDocument, useFields } from '../../files/document/document.ts';
import { nameOf, shownFields, stepsOf } from '../../files/document/fields.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { HeaderText } from '../../ui/rows/textBlocks.tsx';
import { ClassificationChoice } from './ClassificationChoice.tsx';
import css from './DocumentForm.module.css';
import type { DocumentTabProps } from './documentTabs.tsx';
import { FieldEntry } from './FieldEntry.tsx';

/** The classification of a document, its note, and the fields that its classification gives it. */
export function DocumentForm({ document, save }: DocumentTabProps) {
  const { type } = document;
  const isClassified = isQueue(type) || !!type.allowDMSReclassification;
  // A type with only the right to update, for example, has an editable note but no choice of
  // classification, unless it is a queue.
  const mayChange = isClassified || !!type.create || !!type.update;
  const note = useDocument(document, currentNote);
  const isReady = useDocument(document, (state) => canSave(state, type));
  const all = useFields(document);
  // Remembered because the effect below runs for each new array: without this, every drawing could
  // check the whole form again.
  const fields = useMemo(() => shownFields(all, { isHidden: type.hideDMSMetadataEntryFields }), [all, type]);
  // Worked out from all fields, not just from those shown.
  const stepOf = useMemo(() => stepsOf(all, mayChange), [all, mayChange]);
  const form = useRef<HTMLFormElement>(null);
  // A required field that is still empty says so at once. The document can be saved all the same.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other fields are checked anew.
  useEffect(() => void form.current?.checkValidity(), [fields]);
  return (
    <>
      {isClassified && <ClassificationChoice document={document} />}
      <Form ref={form} dense onInput={(each) => each.checkValidity()}>
        <div className={css.fields}>
          <TextField
            label={byKey('document_note')}
            value={note}
            maxLines={5}
            disabled={!mayChange}
            onChange={(text) => setNote(document, text)}
          />
          {fields.length > 0 && <HeaderText text={byKey('metadata')} />}
          {fields.map((field) => (
            <FieldEntry key={nameOf(field)} document={document} field={field} step={stepOf(field)} />
          ))}
          {fields.some((field) => stepOf(field).isCurrent) && (
            <p className={css.hint}>
              <PersonIcon />
              {byKey('signifies_fields_that_are_meant_for_you_or_your_group')}
            </p>
          )}
        </div>
      </Form>
      <div className={css.save}>
        <BigMaterialButton text={byKey('save_changes')} fullWidth onClick={isReady ? save : undefined} data-testid="save_changes" />
      </div>
    </>
  );
}
