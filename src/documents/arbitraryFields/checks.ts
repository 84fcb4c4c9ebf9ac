import { reportError } from '../../reports/reports.ts';
import type { ScriptOutcome } from '../../scripts/engine.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import type { Draft } from '../drafts/draft.ts';
import type { EditedLine } from '../drafts/draftLine.ts';
import { saveLine } from '../drafts/lines.ts';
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

type LineOwner = FieldOwner & Parameters<typeof saveLine>[2];

/** Runs the company's checks before a line is taken into the document. False: the line stays open, and the user knows why. */
export const linePasses = (draft: Draft, line: EditedLine, owner: LineOwner, company: Company): Promise<boolean> =>
  passes(lineChecks, owner, checkedLines(draft, line, owner), company);

/**
 * What the company's checks find about a line that a scan enters at once. Nobody may look at the screen, so a check that fails itself holds up no
 * scans.
 */
export async function lineFindings(draft: Draft, line: EditedLine, owner: LineOwner, company: Company) {
  const records = checkedLines(draft, line, owner);
  const [warnings, errors] = await Promise.all(
    ([lineChecks.warnings, lineChecks.errors] as const).map((place) => findings(owner, place, records, company, reportError)),
  );
  return { warnings, errors };
}

/** The lines that the document gets or changes when this one is taken into it, as they stand there then: with what was there before. */
function checkedLines(draft: Draft, line: EditedLine, owner: LineOwner): object[] {
  // Most types have no checks, and a long document takes a moment to write.
  if (!fieldsAt(owner, lineChecks.warnings).length && !fieldsAt(owner, lineChecks.errors).length) return [];
  const after = saveLine(draft, line, owner, new Date())?.draft.items ?? [];
  const document = draftForm.write(draft);
  return after.filter((each) => !draft.items.includes(each)).map((each) => ({ document, item: writeLine(each) }));
}

/** Runs the company's checks before a document is concluded. False: it stays open, and the user knows why. */
export const documentPasses = (draft: Draft, owner: FieldOwner, company: Company): Promise<boolean> =>
  passes(documentChecks, owner, [draftForm.write(draft) as object], company);

async function passes(checks: typeof lineChecks | typeof documentChecks, owner: FieldOwner, records: object[], company: Company) {
  try {
    const warnings = await findings(owner, checks.warnings, records, company);
    if (warnings && !(await confirm(byKey(checks.question, warnings)))) return false;
    const errors = await findings(owner, checks.errors, records, company);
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
  records: object[],
  company: Company,
  onFailure: (failure: Error) => void = refuse,
) {
  const texts = fieldsAt(owner, place).map(async (field) => {
    const outcomes: ScriptOutcome[] = await compute(field, records, company).catch(({ message }) => [{ error: message }]);
    const error = outcomes.find((outcome) => outcome.error !== undefined)?.error;
    if (error !== undefined) onFailure(new Error(byKey('check_x_failed_y', field.name ?? '-', error)));
    return outcomes.map(({ text }) => text);
  });
  return [...new Set((await Promise.all(texts)).flat())].filter(truthy).join('\n');
}
