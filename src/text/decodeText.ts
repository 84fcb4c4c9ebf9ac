const westernEuropean = /^(iso[-_]8859-1(:1987)?|iso-ir-100|latin1|l1|ibm819|cp819|csisolatin1)$/;
const centralEuropean = /^(windows-1250|cp1250|iso-8859-2|latin2)$/;

/**
 * The text of a file. How it is written tells its first mark, else who sent it, else the file itself, as XML does; usually it is UTF-8, and else
 * what older programs here write.
 */
export function decodeText(bytes: Uint8Array<ArrayBuffer>, contentType = ''): string {
  const mark = (bytes[0] ?? 0) * 256 + (bytes[1] ?? 0);
  const wide = mark === 0xfffe ? 'utf-16le' : mark === 0xfeff && 'utf-16be';
  // Half a character at the end is none.
  if (wide) return new TextDecoder(wide).decode(bytes.subarray(0, bytes.length - (bytes.length % 2)));

  const told = /charset=([^\s;]+)/i.exec(contentType)?.[1]?.replaceAll('"', '').toLowerCase();
  const start = new TextDecoder('latin1').decode(bytes.subarray(0, 200));
  const declared = /encoding=["']([^"']+)["']/i.exec(start)?.[1]?.toLowerCase();
  if (westernEuropean.test(told ?? declared ?? '')) return new TextDecoder('latin1').decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // Many servers call everything UTF-8.
    const older = [told, declared].find((encoding) => encoding && centralEuropean.test(encoding));
    return new TextDecoder(older ?? 'windows-1250').decode(bytes);
  }
}
