import { format, formatColor, getFormatFromId, isDateFormat } from 'numfmt';
import type { Language } from '../../text/languages.ts';

/** How the cells of one format are written. */
export interface NumberFormat {
  write: (value: number) => string;
  writeText: (text: string) => string;
  /** Many formats have negative numbers in red. */
  color: (value: number) => string | undefined;
}

/** The country in whose manner a workbook is written. */
export interface Country {
  language: Language;
  /** Its days are counted from 1904, as on old Macs. */
  from1904?: boolean;
}

const daysTo1904 = 1462;

/** English is Europe's. */
const locales: Record<Language, string> = { hr: 'hr', it: 'it', en: 'en-GB' };

/** Built-in formats have only an id, and look as the user's country writes; the others have a `code` of their own. */
export function numberFormat(id: number, code: string | undefined, { language, from1904 }: Country): NumberFormat {
  const pattern = patternFor(code ?? builtIn(id, language), language);
  const options = { locale: locales[language], leap1900: false } as const;
  const plain = (value: number) => plainNumber(value, language);
  if (/^(general|@)?$/i.test(pattern)) return { write: plain, writeText: (text) => text, color: () => undefined };
  // "0.##" leaves the comma of 5 without decimals.
  const endsBare = /\.#/.test(pattern);
  // The fourth part is for texts: ";;;" hides them as well.
  const hasText = /@|;.*;.*;/.test(pattern);
  const hasColor = pattern.includes('[');
  const months = monthsIn(pattern);
  const isDuration = /\[[hms]+\]/i.test(pattern);
  const added = from1904 && !isDuration && isDateFormat(pattern) ? daysTo1904 : 0;
  return {
    write(value) {
      // The library would leave out the days of a negative one.
      if (isDuration && value < 0) return `-${this.write(-value)}`;
      const text = unlessUnreadable(() => format(pattern, value + added, options)) ?? plain(value);
      const whole = endsBare ? text.replace(/(^|\d)[.,](?!\d)/, '$1') : text;
      return months ? whole.replace(months, (name) => croatianMonths[name] ?? name) : whole;
    },
    writeText: (text) => (hasText ? unlessUnreadable(() => format(pattern, text, options)) : undefined) ?? text,
    color: (value) => (hasColor ? (unlessUnreadable(() => formatColor(pattern, value)) as string | undefined) : undefined),
  };
}

function unlessUnreadable<T>(write: () => T): T | undefined {
  try {
    return write();
  } catch {
    return undefined;
  }
}

/** English amounts are in euros too. */
const builtIn = (id: number, language: Language) => getFormatFromId(id, locales[language]).replaceAll('£', '€');

function patternFor(code: string, language: Language): string {
  // A currency has a country too, such as "[$$-409]", by which the library would separate thousands. Only months follow their country.
  const named = code.replace(/\[\$([^\]-]+)[^\]]*\]/g, '"$1"');
  const pattern = isDateFormat(named) ? named : named.replace(/\[\$-[^\]]*\]/g, '');
  if (language !== 'hr') return pattern;
  if (/^\[\$-(x-sysdate|F800)\]/i.test(pattern)) return 'dddd, dd. mmmm yyyy';
  if (/^\[\$-(x-systime|F400)\]/i.test(pattern)) return 'hh:mm:ss AM/PM';
  const isDate = /[dmy]\/|\/[dmy]/i.test(symbolsOf(pattern));
  return isDate ? pattern.replace(/"[^"]*"|\\.|AM\/PM|\//gi, (part) => (part === '/' ? '.' : part)) : pattern;
}

/** Without the words that stand as they are. */
const symbolsOf = (pattern: string) => pattern.replace(/"[^"]*"|\\.|\[[^\]]*\]|AM\/PM/gi, ' ');

/** Up to 15 digits, which is what a cell holds: a barcode has 13. */
function plainNumber(value: number, language: Language): string {
  const text = String(Number(value.toPrecision(15))).toUpperCase();
  return language === 'en' ? text : text.replace('.', ',');
}

/** After a day the month is in the genitive. */
const genitives = {
  siječanj: 'siječnja',
  veljača: 'veljače',
  ožujak: 'ožujka',
  travanj: 'travnja',
  svibanj: 'svibnja',
  lipanj: 'lipnja',
  srpanj: 'srpnja',
  kolovoz: 'kolovoza',
  rujan: 'rujna',
  listopad: 'listopada',
  studeni: 'studenog',
  prosinac: 'prosinca',
};
const croatianMonths: Record<string, string> = { ...genitives, vlj: 'velj' };

/** Which months of the library need other names. */
function monthsIn(pattern: string): RegExp | undefined {
  const symbols = symbolsOf(pattern);
  if (!/mmm/i.test(symbols)) return;
  const hasDay = /(^|[^d])d{1,2}([^d]|$)/i.test(symbols);
  return hasDay ? new RegExp([...Object.keys(genitives), 'vlj'].join('|'), 'g') : /vlj/g;
}
