const table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte;
  for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0);
  return sum;
});

/** The archive's check sum of a file. */
function crc32(content: Uint8Array): number {
  let sum = -1;
  for (const byte of content) sum = (table[(sum ^ byte) & 0xff] as number) ^ (sum >>> 8);
  return ~sum >>> 0;
}

/** Numbers of two and four bytes as the archive's headers have them, the lowest byte first. */
const numbers = (...fields: [size: 2 | 4, value: number][]) =>
  Uint8Array.from(fields.flatMap(([size, value]) => Array.from({ length: size }, (_, byte) => (value >>> (8 * byte)) & 0xff)));

/** A ZIP archive with one file. */
export async function zip(fileName: string, content: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const name = new TextEncoder().encode(fileName);
  const packed = await new Response(new Blob([content]).stream().pipeThrough(new CompressionStream('deflate-raw'))).arrayBuffer();
  // Version, names in UTF-8, the kind of compression, 1 January 1980, check sum, both sizes, length of the name, nothing more.
  const described = numbers(
    [2, 20],
    [2, 0x0800],
    [2, 8],
    [4, 0x210000],
    [4, crc32(content)],
    [4, packed.byteLength],
    [4, content.length],
    [2, name.length],
    [2, 0],
  );
  const file = new Blob([numbers([4, 0x04034b50]), described, name, packed]);
  // The directory repeats the description; comment, disk, attributes and the place of the file are zero.
  const directory = new Blob([numbers([4, 0x02014b50], [2, 20]), described, new Uint8Array(14), name]);
  const end = numbers([4, 0x06054b50], [4, 0], [2, 1], [2, 1], [4, directory.size], [4, file.size], [2, 0]);
  return new Uint8Array(await new Blob([file, directory, end]).arrayBuffer());
}

/** What the first file of a ZIP archive holds. */
export async function firstFileOf(archive: Uint8Array<ArrayBuffer>): Promise<Blob> {
  const numberAt = (place: number, size: 2 | 4) =>
    Array.from({ length: size }).reduce<number>((sum, _, byte) => sum + (archive[place + byte] ?? 0) * 2 ** (8 * byte), 0);
  if (numberAt(0, 4) !== 0x04034b50) throw new Error('Not a ZIP file');
  let end = archive.length - 22;
  while (end > 0 && numberAt(end, 4) !== 0x06054b50) end--;
  // Who writes an archive in one go knows the size only afterwards, so that it stands in the directory alone.
  const directory = numberAt(end + 16, 4);
  const [compression, size, place] = [numberAt(directory + 10, 2), numberAt(directory + 20, 4), numberAt(directory + 42, 4)];
  const start = place + 30 + numberAt(place + 26, 2) + numberAt(place + 28, 2);
  const packed = new Blob([archive.subarray(start, start + size)]);
  return compression ? new Response(packed.stream().pipeThrough(new DecompressionStream('deflate-raw'))).blob() : packed;
}
