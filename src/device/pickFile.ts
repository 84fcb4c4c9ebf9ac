/** Lets the user choose a file that is on the device; nothing when they choose none. */
export function pickFile(): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  return new Promise((picked) => {
    input.addEventListener('change', () => picked(input.files?.[0]));
    input.addEventListener('cancel', () => picked(undefined));
    input.click();
  });
}
