/** Letters and figures with hyphens, such as "26-3000-0000432" and "RN-2026-0030". */
const documentNumber = /(?=[\p{L}-]*\d)[\p{L}\d/]+(?:-[\p{L}\d/]+)+/u;

/** 05. 03. 2026. 07:04 */
const date = /\d\d\. \d\d\. \d{4}\.(?: \d\d:\d\d)?/;

/** A quantity or an amount with its unit: "2,00 KOM", "18 V", "-4,50 €". */
const amount = /(?<![\p{L}\d.,])-?\d(?:[\d.,]*\d)? (?:[€%]|\p{L}{1,3}(?![\p{L}\d]))/u;

/** As it was and as it is: "2 → 5 KOM". */
const change = new RegExp(`(?<![\\p{L}\\d.,])-?\\d[\\d.,]* → (?:${amount.source}|-?\\d(?:[\\d.,]*\\d)?)`, 'u');

/** A word with one letter or an abbreviation before its hyphen: "e-računi", "PDF-a". */
const shortened = /(?<![\p{L}-])(?:e|\p{Lu}{2,5})-\p{L}+/u;

/** "+385 52 555 1331" or "01 555 2610". */
const phone = /(?<![\p{L}\d.,])\+?\d{2,3}(?: \d{2,4}){2,4}(?!\d)/u;

/** Too long for one line on small screens: there it breaks after the "@". */
const mailAddress = /[^\s@]{1,64}@[^\s@]+/u;

/** A text that is nothing but a figure: a number, with its unit or in groups, or a part of a date. */
const figure = /^\s*[-−+]?\d[\d\s.,:/-]*(?:\p{L}{1,3}|[€%])?\s*$/u;

const whole = new RegExp(
  `(${[mailAddress, documentNumber, date, phone, change, amount, shortened].map(({ source }) => source).join('|')})`,
  'u',
);

/** The longest that every line has room for. */
const maxLength = 20;

/** A text in which no document's number, date, amount or short word breaks: in two lines, it reads as two. */
export const withWholeNumbers = (text: string | null | undefined) =>
  text && text.length <= maxLength && figure.test(text) ? (
    <Whole part={text} />
  ) : (
    text?.split(whole).map((part, index) => (index % 2 ? <Whole key={index} part={part} /> : part))
  );

function Whole({ part }: { part: string }) {
  const [name, server] = part.split('@');
  if (server) {
    return (
      <>
        {name}@<wbr />
        {server}
      </>
    );
  }
  return part.length > maxLength ? part : <span style={{ whiteSpace: 'nowrap' }}>{part}</span>;
}
