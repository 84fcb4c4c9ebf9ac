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

/**
 * The files of a ZIP archive by their names, in its order. Each is unpacked when it is read, as a text, a blob or in another form. Its
 * `Content-Length` is what the archive says of its size.
 */
export function filesOf(archive: Uint8Array<ArrayBuffer>): Map<string, () => Response> {
  const view = new DataView(archive.buffer, archive.byteOffset, archive.byteLength);
  let end = archive.length - 22;
  while (end > 0 && view.getUint32(end, true) !== 0x06054b50) end--;
  if (end <= 0 || view.getUint32(0, true) !== 0x04034b50) throw new Error('Not a ZIP file');
  const files = new Map<string, () => Response>();
  let entry = view.getUint32(end + 16, true);
  for (let left = view.getUint16(end + 10, true); left > 0; left--) {
    // An archive that was written in one go tells the sizes only in its directory: they weren't known before.
    const compression = view.getUint16(entry + 10, true);
    const [size, unpackedSize, place] = [20, 24, 42].map((offset) => view.getUint32(entry + offset, true)) as [number, number, number];
    const [name, more, comment] = [28, 30, 32].map((offset) => view.getUint16(entry + offset, true)) as [number, number, number];
    files.set(new TextDecoder().decode(archive.subarray(entry + 46, entry + 46 + name)), () => {
      const start = place + 30 + view.getUint16(place + 26, true) + view.getUint16(place + 28, true);
      const about = { headers: { 'Content-Length': String(unpackedSize) } };
      const packed = new Response(archive.subarray(start, start + size), about);
      return compression && packed.body ? new Response(packed.body.pipeThrough(new DecompressionStream('deflate-raw')), about) : packed;
    });
    entry += 46 + name + more + comment;
  }
  return files;
}
