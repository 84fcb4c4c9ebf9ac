/** The encodings of older programs, by the names that senders and servers give them. */
const older: readonly (readonly [names: RegExp, encoding: string])[] = [
  [/^(windows-1252|cp1252|iso[-_]8859-1(:1987)?|iso-ir-100|latin1|l1|ibm819|cp819|csisolatin1)$/i, 'windows-1252'],
  [/^(windows-1250|cp1250)$/i, 'windows-1250'],
  [/^(iso-8859-2|latin2)$/i, 'iso-8859-2'],
];

/**
 * The text of a file. Its first mark tells how it is written; without one the server does, if each character has two bytes. Any other is UTF-8 where
 * its bytes allow that, else what the server or the file itself names, else what older programs here write.
 */
export function decodeText(bytes: Uint8Array<ArrayBuffer>, contentType = ''): string {
  const mark = (bytes[0] ?? 0) * 256 + (bytes[1] ?? 0);
  const named = /charset=([^\s;]+)/i.exec(contentType)?.[1]?.replaceAll('"', '');
  const wide = mark === 0xfffe ? 'utf-16le' : mark === 0xfeff ? 'utf-16be' : wideNamed(named, bytes);
  // Half a character at the end is none.
  if (wide) return new TextDecoder(wide).decode(bytes.subarray(0, bytes.length - (bytes.length % 2)));
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // Many servers call everything UTF-8, so the file has a word in it too.
    const names = [named, nameIn(bytes)];
    const found = names.flatMap((name) => older.find(([known]) => name && known.test(name))?.[1] ?? []);
    return new TextDecoder(found[0] ?? 'windows-1250').decode(bytes);
  }
}

/** The encoding with two bytes a character that the server names. Only such a text has zeros: they tell which byte comes first, if nobody does. */
function wideNamed(name: string | undefined, bytes: Uint8Array): string | undefined {
  const [isWide, end] = /^utf-?16(le|be)?$/i.exec(name ?? '') ?? [];
  if (!isWide || !bytes.includes(0)) return;
  return `utf-16${end?.toLowerCase() ?? (bytes[0] === 0 ? 'be' : 'le')}`;
}

/** The encoding that an XML or HTML file names at its beginning. */
function nameIn(bytes: Uint8Array<ArrayBuffer>): string | undefined {
  const start = new TextDecoder('latin1').decode(bytes.subarray(0, 1024));
  return (/^[^>]*encoding=["']([^"']+)["']/i.exec(start) ?? /<meta\s[^>]*charset=["']?([\w-]+)/i.exec(start))?.[1];
}
