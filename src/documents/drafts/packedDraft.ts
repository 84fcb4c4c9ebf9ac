import { encoded } from '../../storage/drafts/keyValues.ts';
import type { StoredForm } from '../../storage/drafts/storedForms.ts';
import { oncePer } from '../../text/records/oncePer.ts';
import type { Draft } from './draft.ts';
import type { DraftLine } from './draftLine.ts';
import { draftForm, mayBeDeleted } from './storedDraft.ts';
import { draftLineForm } from './storedLines.ts';

/** A draft as it goes to the disk. */
export interface PackedDraft {
  bytes: Uint8Array;
  isDeletable: boolean;
}

export const packedText = (text: string): PackedDraft => ({ bytes: encoded(text), isDeletable: mayBeDeleted({ text, isDeletable: 1 }) });

/**
 * Makes a draft ready for the disk. It is written after each change, and one with hundreds of lines has a megabyte. So unchanged lines keep
 * the bytes that they had, and whether it may be deleted is read in its head alone.
 */
export function packed(header: object, lists: Record<string, readonly Uint8Array[] | undefined>): PackedDraft {
  const head = JSON.stringify(header);
  const members = Object.entries(lists).flatMap(([name, lines], index) =>
    lines
      ? [
          encoded(`${index || head !== '{}' ? ',' : ''}"${name}":[`),
          ...lines.flatMap((line, place) => (place ? [comma, line] : [line])),
          end,
        ]
      : [],
  );
  return {
    bytes: joined([encoded(head.slice(0, -1)), ...members, encoded('}')]),
    isDeletable: mayBeDeleted({ text: head, isDeletable: 1 }),
  };
}

/** The bytes of a line as they lie on the disk. */
export const lineBytes = <Line extends object>(form: StoredForm<Line>) =>
  oncePer((line: Line) => encoded(JSON.stringify(form.write(line))));

export function packedDraft({ items, shadowItems, returnable, ...header }: Draft): PackedDraft {
  const { items: _, ...head } = draftForm.write({ ...header, items: [] }) as Record<string, unknown>;
  const bytesOf = (lines: readonly DraftLine[]) => lines.map((line) => bytesOfLine(line));
  return packed(head, {
    items: bytesOf(items),
    shadowItems: shadowItems && bytesOf(shadowItems),
    returnable: returnable && bytesOf(returnable),
  });
}

const bytesOfLine = lineBytes(draftLineForm);
const [comma, end] = [encoded(','), encoded(']')];

function joined(parts: readonly Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    whole.set(part, end);
    end += part.length;
  }
  return whole;
}
