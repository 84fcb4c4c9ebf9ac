/** A number whose thousands stand apart so that nobody can take them for decimals: 1.250,00 or 1,250.00 or 1.250.000. */
const grouped = /^[-−+]?[1-9]\d{0,2}([.,])\d{3}(?:\1\d{3})*(?:\1\d{3}|(?!\1)[.,]\d*)$/;

/** A typed number as all programs read it: 1250,00 for 1.250,00. Any other text stays as it is. */
export function withoutGroups(text: string): string {
  const between = grouped.exec(text.trim())?.[1];
  return between ? text.replaceAll(between, '') : text;
}

/** The number in what a person typed, with a comma or a point before the decimals; nothing when it is none. */
export function toNumber(text: string): number | undefined {
  const plain = withoutGroups(text).trim().replaceAll('−', '-').replaceAll(',', '.');
  return /^[-+]?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : undefined;
}

/** A number as people type it, with all its decimals: 2,5. */
export const asTyped = (value: number): string => String(value).replace('.', ',');

/** The two numbers that may be meant by a text such as "1.250", as people type them without a doubt: "1250" and "1,25". Nothing for any other text. */
export function twoMeanings(text: string): [thousands: string, decimals: string] | undefined {
  const plain = text.trim().replaceAll('−', '-');
  return /^[-+]?[1-9]\d{0,2}\.\d{3}$/.test(plain) ? [plain.replace('.', ''), asTyped(Number(plain))] : undefined;
}

/** People put any of these between the parts of a date. */
const betweenParts = ['.', '/', '-'];

/** The typed characters in a layout such as "##/##": each # takes one, the others are set by themselves. */
export function applyMask(text: string, mask: string): string {
  let masked = '';
  let next = 0;
  for (const sign of mask) {
    if (next >= text.length) break;
    if (sign === '#') masked += text[next++];
    else {
      masked += sign;
      if ((betweenParts.includes(sign) ? betweenParts : [sign]).includes(text[next] ?? '')) next++;
    }
  }
  return masked;
}
