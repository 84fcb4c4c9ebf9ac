import { formatQuantity } from '../../documents/formatQuantity.ts';
import type { DocumentType, User } from '../../session/user.ts';
import { formatDateTime, formatNumber } from '../../text/format.ts';
import { concat } from '../../text/strings.ts';
import type { TextKey } from '../../text/texts.ts';
import type { Paper } from '../columns.ts';
import { type Correction, correctionText } from '../papers/corrections.ts';
import { onPaper } from '../papers/onPaper.ts';
import { bold, type Content, columns, dashes, enlarged, feed, image, line, rule } from '../ticket.ts';
import { issuerHead } from './issuerHead.ts';

/** The data that a ticket needs besides its document. */
export interface TicketSettings {
  type: DocumentType;
  user: Pick<User, 'companySettings' | 'mobileSettings'>;
  /** An image of what the customer signed. */
  signature?: ArrayLike<number> | null;
}

export function companyHead({ type, user }: TicketSettings, paper: Paper): Content {
  const { pantheonCompanyImage: logo } = user.companySettings ?? {};
  const { thermalPrintCompanyNameFontSizeWidth: width, thermalPrintCompanyNameFontSizeHeight: height } = type;
  return [
    type.thermalPrintShowCompanyImage && logo && image(logo, { enhanceContrast: true }),
    enlarged(
      { width, height },
      issuer(user, (text) => forPaper(text, paper)),
    ),
    type.documentTopAdditionalText && line(type.documentTopAdditionalText),
  ];
}

/** Who issues a document has to stand on it: in the company's own words, if it has written some. */
export function issuer(user: TicketSettings['user'], shaped: (text: string) => string): Content {
  const text = user.companySettings?.pantheonAcCompanyPrtTextA;
  return text?.trim() ? line(shaped(text)) : issuerHead(user);
}

function forPaper(text: string, paper: Paper) {
  if (paper === 'small 58 mm') return text;
  return paper === '112 mm' ? textLines(text).filter(Boolean).join(', ') : inOneLine(text);
}

export const inOneLine = (text: string) => text.replace(/\s+/g, ' ');

/** A text of the company's settings, whose lines are often filled up with blanks. */
export const textLines = (text: string | null | undefined) => (text ? text.split(/\r\n|\r|\n/).map((part) => inOneLine(part).trim()) : []);

export const labelled = (label: TextKey, text: string) => `${onPaper(label)}: ${text}`;

export const joined = (...texts: (string | null | undefined)[]) => concat(texts.map((text) => text?.trim())) ?? '';

interface Serial {
  acSerialNo: string | null;
  anQty: number;
}

/** Note and serial numbers below a document's line. */
export function lineDetails(note: string | null, serials: readonly (Serial | null)[] | null, type: DocumentType): Content {
  const label = `${onPaper('serial_number')}: `;
  const numbers =
    serials?.flatMap((serial) =>
      serial?.acSerialNo?.trim() ? `${serial.acSerialNo.trim()}(${formatQuantity(serial.anQty, type)})` : [],
    ) ?? [];
  return [
    type.showLineNoteOnPrint && note?.trim() && line(note.trim()),
    numbers.map((number, index) => line(`${index ? ' '.repeat(15) : label}${number}`)),
  ];
}

export const noteOf = ({ acNote }: { acNote: string | null }): Content => acNote?.trim() && [line(acNote.trim()), rule];

/** Which document this one takes back or credits. */
export function correction(printed: Correction, type: DocumentType): Content {
  const text = correctionText(printed, type);
  return text && line(text);
}

/** The document's sum, in letters of double height. */
export function largeSum(title: TextKey, amount: number, currency: string, paper: Paper): Content {
  const [label, number] = paper === 'small 58 mm' ? [18, 11] : [24, 15];
  const cells = columns([{ width: label }, {}, { width: number, align: 'right' }]);
  return enlarged({ height: 1 }, cells(onPaper(title), currency, formatNumber(amount)));
}

/** A row of two texts, one on each half of wide paper. */
export const halves = columns([{}, {}], ' ');

interface Party {
  acName2: string | null;
  acAddress: string | null;
  acPin: string | null;
  /** The recipient's post code. A customer's stands in `acPostNavigation`. */
  acPost?: string | null;
  acPostNavigation: { acPost: string | null; acName: string | null } | null;
}

export function partiesSideBySide(
  [customerCode, customer]: [code: string | null, Party | null],
  [recipientCode, recipient]: [code: string | null, Party | null],
): Content {
  return [
    rule,
    bold(halves(onPaper('customer'), onPaper('recipient'))),
    halves(customer?.acName2?.trim() || customerCode, recipient?.acName2?.trim() || recipientCode),
    halves(customer?.acPostNavigation?.acName, recipient?.acPostNavigation?.acName),
    halves(customer?.acAddress, recipient?.acAddress),
    halves(customer?.acPostNavigation?.acPost, recipient?.acPost),
    customer?.acPin != null && halves(labelled('pin', customer.acPin.trim()), ''),
    rule,
  ];
}

/** The end of a document on wide paper: where the customer signs, at the right. */
export const signedAtRight = ({ signature }: TicketSettings): Content => [
  halves('', onPaper('accepted_by')),
  signature?.length ? image(signature, { position: 'right', maxWidth: 200 }) : feed(3),
  halves('', dashes),
];

/** The room for the customer's signature, below all else. Consumers sign nothing, unless their bill asked for it. */
export function signedBelow({ type, signature }: TicketSettings, paper: Paper): Content {
  if (type.isRetail && !signature?.length) return;
  const isSmall = paper === 'small 58 mm';
  return [
    line(onPaper('accepted_by')),
    signature?.length ? image(signature, { maxWidth: isSmall ? 150 : 200 }) : feed(isSmall ? 2 : 3),
    isSmall && feed(1),
    rule,
  ];
}

export const companyFoot = ({ user }: TicketSettings): Content =>
  textLines(user.companySettings?.pantheonAcCompanyPrtTextB).map((text) => line(text));

export function bottomText({ user }: TicketSettings): Content {
  const text = textLines(user.companySettings?.additionalBottomTextOnPrint);
  return text.length > 0 && [rule, text.map((part) => line(part)), rule];
}

/** On the narrowest paper, half a line has no room for its blanks. */
export const dateTimeOn = (paper: Paper, time: Date | string) =>
  paper === 'small 58 mm' ? formatDateTime(time).replaceAll(' ', '') : formatDateTime(time);
