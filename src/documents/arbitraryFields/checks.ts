import { reportError } from '../../reports/reports.ts';
import type { ScriptOutcome } from '../../scripts/engine.ts';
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

/**
 * What the company's checks find about a line that a scan enters at once. Nobody may look at the screen, so a check that fails itself holds up no
 * scans.
 */
export async function lineFindings(draft: Draft, line: EditedLine, owner: FieldOwner, company: Company) {
  if (!fieldsAt(owner, lineChecks.warnings).length && !fieldsAt(owner, lineChecks.errors).length) return {};
  const record = { document: draftForm.write(draft), item: writeLine(line) };
  const [warnings, errors] = await Promise.all(
    ([lineChecks.warnings, lineChecks.errors] as const).map((place) => findings(owner, place, record, company, reportError)),
  );
  return { warnings, errors };
}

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

/** A check that fails lets nothing pass. */
function refuse(failure: Error): never {
  throw failure;
}

/** The texts of the checks that found something, one a line. */
async function findings(
  owner: FieldOwner,
  place: FieldPlace,
  record: object,
  company: Company,
  onFailure: (failure: Error) => void = refuse,
) {
  const texts = fieldsAt(owner, place).map(async (field) => {
    const [{ text, error } = {}]: ScriptOutcome[] = await compute(field, [record], company).catch(({ message }) => [{ error: message }]);
    if (error !== undefined) onFailure(new Error(byKey('check_x_failed_y', field.name ?? '-', error)));
    return text;
  });
  return (await Promise.all(texts)).filter(truthy).join('\n');
}
