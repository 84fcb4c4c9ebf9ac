/** A name that every device accepts for a file. */
export function safeFileName(name: string, extension: string): string {
  const ending = extension.trim().replace('.', '').toLowerCase();
  const base =
    name
      .trim()
      // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
      .replace(/[<>:"/\\|?*\u0000-\u001f]/g, '_')
      .trim()
      .replace(/[. ]+$/, '') || 'file';
  return !ending || base.toLowerCase().endsWith(`.${ending}`) ? base : `${base}.${ending}`;
}
