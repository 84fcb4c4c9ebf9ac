import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import type { Draft } from '../drafts/draft.ts';
import type { EditedLine } from '../drafts/draftLine.ts';
import { draftForm } from '../drafts/storedDraft.ts';
import { writeLine } from '../drafts/storedLines.ts';
import { type Company, compute, type FieldOwner, type FieldPlace, fieldsAt } from './fields.ts';

const lineChecks = {
  warnings: 'ON_ADD_NEW_DOCUMENT_ITEM_SHOW_WARNING',
  question: 'item_has_warnings_continue_anyway_{x}',
  errors: 'ON_ADD_NEW_DOCUMENT_ITEM_SHOW_ERROR',
} as const;

const documentChecks = {
  warnings: 'ON_SUBMIT_DOCUMENT_SHOW_WARNING',
  question: 'document_has_warnings_continue_anyway_{x}',
  errors: 'ON_SUBMIT_DOCUMENT_SHOW_ERROR',
} as const;

/** Runs the company's checks before a line is taken into the document. False: the line stays open, and the user knows why. */
export const linePasses = (draft: Draft, line: EditedLine, owner: FieldOwner, company: Company): Promise<boolean> =>
  passes(lineChecks, owner, { document: draftForm.write(draft), item: writeLine(line) }, company);

/** Runs the company's checks before a document is concluded. False: it stays open, and the user knows why. */
export const documentPasses = (draft: Draft, owner: FieldOwner, company: Company): Promise<boolean> =>
  passes(documentChecks, owner, draftForm.write(draft) as object, company);

async function passes(checks: typeof lineChecks | typeof documentChecks, owner: FieldOwner, record: object, company: Company) {
  try {
    const warnings = await findings(owner, checks.warnings, record, company);
    if (warnings && !(await confirm(byKey(checks.question, warnings)))) return false;
    const errors = await findings(owner, checks.errors, record, company);
    if (errors) await showError(errors);
    return !errors;
  } catch (failure) {
    await showError((failure as Error).message);
    return false;
  }
}

/** The texts of the checks that found something, one a line. A check that fails throws: then nothing passes. */
async function findings(owner: FieldOwner, place: FieldPlace, record: object, company: Company): Promise<string> {
  const texts = fieldsAt(owner, place).map(async (field) => {
    const [{ text, error } = {}] = await compute(field, [record], company);
    if (error !== undefined) throw new Error(byKey('check_x_failed_y', field.name ?? '-', error));
    return text;
  });
  return (await Promise.all(texts)).filter(truthy).join('\n');
}
