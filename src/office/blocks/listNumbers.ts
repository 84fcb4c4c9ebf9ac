/** A number as lists write it. */
export function written(number: number, kind: string | undefined): string {
  if (kind === 'none') return '';
  // Letters and Roman digits know nothing below one, and no large numbers.
  if (number < 1 || number > 4999) return String(number);
  switch (kind) {
    case 'lowerLetter':
      return letter(number).toLowerCase();
    case 'upperLetter':
      return letter(number);
    case 'lowerRoman':
      return roman(number).toLowerCase();
    case 'upperRoman':
      return roman(number);
    case 'decimalZero':
      return String(number).padStart(2, '0');
    default:
      return String(number);
  }
}

/** After Z come AA, BB and CC. */
const letter = (number: number) => String.fromCharCode(65 + ((number - 1) % 26)).repeat(Math.ceil(number / 26));

const digits = { M: 1000, CM: 900, D: 500, CD: 400, C: 100, XC: 90, L: 50, XL: 40, X: 10, IX: 9, V: 5, IV: 4, I: 1 };

function roman(number: number): string {
  let left = number;
  return Object.entries(digits).reduce((text, [digit, value]) => {
    const times = Math.floor(left / value);
    left -= times * value;
    return text + digit.repeat(times);
  }, '');
}

/** Signs of fonts such as Wingdings are other signs without them. */
export const plainBullet = (bullet: string, font = '') => (/[\uE000-\uF8FF]/.test(bullet) || /symbol|dings/i.test(font) ? '•' : bullet);
