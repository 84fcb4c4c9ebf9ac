/** The first bytes of each PNG file; its width and height follow at the bytes 16 and 20. */
const png = [0x89, 0x50, 0x4e, 0x47];

/** A picture of some dots is no signature. */
export function isDrawing(file: ArrayLike<number> | null | undefined): boolean {
  if (!file || file.length < 24 || png.some((byte, index) => file[index] !== byte)) return false;
  const data = new DataView(Uint8Array.from({ length: 24 }, (_, index) => file[index] ?? 0).buffer);
  return data.getUint32(16) > 10 || data.getUint32(20) > 10;
}
