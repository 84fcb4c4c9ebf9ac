/** The second half of the character set that printers call PC852 or Latin 2. The first one is ASCII. */
const letters =
  'ÇüéâäůćçłëŐőîŹÄĆÉĹĺôöĽľŚśÖÜŤťŁ×čáíóúĄąŽžĘę¬źČş«»░▒▓│┤ÁÂĚŞ╣║╗╝Żż┐└┴┬├─┼Ăă╚╔╩╦╠═╬¤đĐĎËďŇÍÎě┘┌█▄ŢŮ▀ÓßÔŃńňŠšŔÚŕŰýÝţ´\u00ad˝˛ˇ˘§÷¸°¨˙űŘř■\u00a0';

/** Characters that the set lacks, and those in it that look like them. */
const similar: Record<string, string> = { '–': '-', '—': '-', '−': '-', '’': "'", '‘': "'", '“': '"', '”': '"', '„': '"', '\u202f': ' ' };

/** One byte for each character, so that columns stay in place. Control characters would be commands to the printer: they become blanks. */
export const toCp852 = (text: string) => Uint8Array.from(text.split(''), byteOf);

export const fromCp852 = (bytes: Iterable<number>) =>
  Array.from(bytes, (byte) => (byte < 128 ? String.fromCharCode(byte) : letters[byte - 128])).join('');

function byteOf(character: string): number {
  const code = character.charCodeAt(0);
  if (code < 32) return 32;
  if (code < 127) return code;
  const place = letters.indexOf(character);
  if (place >= 0) return place + 128;
  const alike = similar[character] ?? character.normalize('NFD').charAt(0);
  return alike === character ? '?'.charCodeAt(0) : byteOf(alike);
}
