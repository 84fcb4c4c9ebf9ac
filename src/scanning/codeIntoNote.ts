/** While a note is being written, codes go into it as text, in the place of what is selected there. False: nobody writes one. */
export function codeIntoNote(code: string, note = document.activeElement): boolean {
  if (!(note instanceof HTMLTextAreaElement) || note.name !== 'note') return false;
  note.setRangeText(code, note.selectionStart, note.selectionEnd, 'end');
  note.dispatchEvent(new Event('input', { bubbles: true }));
  return true;
}
