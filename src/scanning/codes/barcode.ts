import { truthy } from '../../text/strings.ts';
import { type Gs1Element, measureOf, readGs1 } from './gs1.ts';
import { type ScannedCode, type Symbology, separator } from './symbologies.ts';

/** A scanned code and all that it says, whichever scanner it came from. */
export interface Barcode {
  /** The text to search for; never empty. */
  gtin: string;
  /** The text as it was scanned; of a plain code, only signs that can be printed. */
  scannedText: string;
  symbology: Symbology;
  /** All that a GS1 label says; none for a plain code. */
  elements?: readonly Gs1Element[];
  /** It is a GS1 label for certain: the scanner says so, or it begins with an article's number. Any other only looks like one. */
  isGs1?: boolean;
  /** The subject of a GS1 label: the articles in a package, a package or an article itself, a transport unit. */
  type?: 'Product' | 'Package' | 'SSCC';
  /** The number of that article, also where the label names a transport unit first. */
  articleNumber?: string;
  /** The number of the transport unit, such as a pallet. */
  sscc?: string;
  batch?: string;
  /** The net weight. */
  kg?: number;
  /** How many articles are contained. */
  units?: number;
  /** How many pieces there are, where that varies. */
  qty?: number;
}

/** Some scanners send this when the user gave up. */
const cancelled = '-1';

/** Nothing when nothing was scanned. With `skipGS1` a code is plain, whatever it looks like. */
export function parseBarcode({ text, symbology }: ScannedCode, { skipGS1 = false } = {}): Barcode | undefined {
  const scannedText = text.trim().replace(/^\]C1/, '');
  const code = printable(scannedText);
  if (!code || code === cancelled) return;
  const label = skipGS1 ? undefined : gs1Label(text.trim(), symbology);
  if (!label) return { gtin: code, scannedText: code, symbology };
  return { gtin: code, scannedText, symbology, ...label, ...statements(label.elements) };
}

// Many makers' own numbers look like a GS1 label, such as 21035WL26498765. Where the number of a single piece is read, they are that number unless
// something names them as GS1.

/** Whether a piece's number is only a part of its label: a separator or the number of a transport unit tells that, too. */
export const isPieceLabel = ({ elements, isGs1, scannedText }: Barcode): boolean =>
  !!isGs1 || scannedText.includes(separator) || numbersOfGoods.includes(elements?.[0]?.identifier ?? '');

/** All that was scanned, as one text. */
export const wholeText = ({ scannedText }: Barcode): string => printable(scannedText.replace(prefix, ''));

/** The serial number on a device's label, or all that the label says if it names none. */
export function serialNumberOn(code: Barcode): string {
  if (!isPieceLabel(code)) return wholeText(code);
  return code.elements?.find(({ identifier }) => identifier === '21')?.data.trim() || code.gtin;
}

/** A piece's label among others that tell more of it: the maker's own number stands for the one behind identifier 21. */
export const asPieceLabel = (code: Barcode): Barcode => (isPieceLabel(code) || !beginsWithSerial(code) ? code : asOneNumber(code));

/**
 * The same code, read the other way: what came in may have been read by another scanner, or before this was told apart. Short codes that don't say what
 * they are have one reading: a company that numbers its pieces itself has a 15 and a 2115.
 */
export function otherReading(code: Barcode): Barcode | undefined {
  if (!isPieceLabel(code)) return code.elements && isLong(wholeText(code)) ? { ...code, isGs1: true } : undefined;
  return beginsWithSerial(code) ? asOneNumber(code) : undefined;
}

/** The serial numbers that a device with this label can have: the one that it has when it comes in now, and the one that it may have had before. */
export const serialNumbersOn = (code: Barcode): string[] =>
  [code, otherReading(code)].flatMap((reading) => (reading ? serialNumberOn(reading) : []));

const asOneNumber = (code: Barcode): Barcode => ({ ...code, isGs1: true, elements: [{ identifier: '21', data: wholeText(code) }] });

const beginsWithSerial = ({ elements }: Barcode) => elements?.[0]?.identifier === '21';

const printable = (text: string) =>
  [...text]
    .filter((character) => character >= ' ')
    .join('')
    .trim();

/** They have digits only, and another meaning for them. */
const neverGs1: Symbology[] = ['EAN8', 'EAN13', 'UPCA', 'UPCE0', 'UPCE1', 'I2OF5'];
const alwaysGs1: Symbology[] = ['EAN128', 'GS1_DATABAR', 'GS1_DATABAR_EXP', 'GS1_DATABAR_LIM'];
const oftenGs1: Symbology[] = ['DATAMATRIX', 'QRCODE'];

/** The signs that scanners put before a GS1 code. Those that type make an è of the separator. */
const prefix = new RegExp(`^[è${separator}]*(?:\\](?:C1|e0|d2|Q3))?[è${separator}]*`);

/** Articles and transport units. */
const numbersOfGoods = ['00', '01', '02'];

/** Any code that is longer than an article's own may be a GS1 code. */
const isLong = (code: string) => code.length > 13;

function gs1Label(text: string, symbology: Symbology) {
  const [start = ''] = prefix.exec(text) ?? [];
  const content = text.slice(start.length);
  const isMarked = !!start || alwaysGs1.includes(symbology);
  const isPossible = isMarked || content.includes(separator) || oftenGs1.includes(symbology) || isLong(content);
  const elements = isPossible && !neverGs1.includes(symbology) ? readGs1(content) : undefined;
  return elements && { elements, isGs1: isMarked || elements[0]?.identifier === '01' };
}

/** The facts that the elements tell; others are left out. */
function statements(elements: readonly Gs1Element[]): Partial<Barcode> {
  const find = (identifier: RegExp) => elements.find((element) => identifier.test(element.identifier));
  const [sscc, contained, article, batch] = [/^00$/, /^02$/, /^01$/, /^10$/].map((identifier) => find(identifier)?.data);
  const [weight, units, qty] = [/^310/, /^37$/, /^30$/].map(find);
  const gtin = [sscc, contained, article, batch].find(truthy)?.trim();
  return {
    ...(gtin && { gtin }),
    type: contained ? 'Product' : article ? 'Package' : sscc ? 'SSCC' : undefined,
    articleNumber: article ?? contained,
    sscc,
    batch,
    kg: weight && measureOf(weight),
    units: units && Number(units.data),
    qty: qty && Number(qty.data),
  };
}

/** The lengths in which the number of an article is written, with zeros before it; the most common one first. */
const articleNumberLengths = [13, 12, 14, 8];

/** Whether a code can be the number of an article, or that of its carton. */
export const isArticleNumber = (code: string): boolean => /^\d+$/.test(code) && articleNumberLengths.includes(code.length);

/**
 * The other forms of an article's number: a GS1 label writes 14 digits, a till's scanner 12, and the ERP what somebody once typed. None has less than 8
 * digits: 1234 is a company's own code.
 */
export function otherForms(code: string): string[] {
  if (!isArticleNumber(code)) return [];
  const digits = code.replace(/^0+/, '');
  const forms = new Set(articleNumberLengths.map((length) => digits.padStart(length, '0')));
  forms.delete(code);
  return digits ? [...forms] : [];
}

/** Whether an article's code was scanned, in whichever form. */
export function isSameCode(acCode: string | null, scanned: string): boolean {
  const code = acCode?.trim();
  return !!code && (code === scanned || otherForms(scanned).includes(code) || otherForms(code).includes(scanned));
}
