import { onPaper } from '../printing/papers/onPaper.ts';
import { whereabouts } from '../printing/papers/whereabouts.ts';
import type { CompanySettings, DocumentType } from '../session/user.ts';
import { type A4Paper, type Content, contentWidth, pageCount, pageNumber } from './a4.ts';
import { inShares, rule } from './elements.ts';

interface Letterhead {
  user?: { companySettings: CompanySettings | null };
  type?: Pick<DocumentType, 'companyImageOnPDFsIsFullPageWidthAndReplacesHeader'>;
}

interface Look {
  fontSize?: number;
  withoutCompanyFoot?: boolean;
}

/** A paper of the user's company, with its head and foot on every page. */
export function onLetterhead({ user, type }: Letterhead, content: Content, { fontSize = 8, withoutCompanyFoot }: Look = {}): A4Paper {
  const company = user?.companySettings;
  const foot = !withoutCompanyFoot && company?.pantheonAcCompanyPrtTextB?.trim().replaceAll('\r\n', '\n').replaceAll('\r', '\n');
  return {
    fontSize,
    head: [letterhead(company, !!type?.companyImageOnPDFsIsFullPageWidthAndReplacesHeader, fontSize), rule({ space: 5 })],
    content,
    foot: [
      foot && { text: trimmedLines(foot), fontSize: fontSize - 3, alignment: 'center' },
      { text: `${onPaper('page')} ${pageNumber} / ${pageCount}`, fontSize: fontSize - 2, alignment: 'center' },
    ],
  };
}

function letterhead(company: CompanySettings | null | undefined, hasLogoOnly: boolean, fontSize: number): Content {
  const logo = company?.pantheonCompanyImage;
  const text =
    company?.pantheonAcCompanyPrtTextA?.trim() || (!logo?.length && [company?.pantheonCompanyName, ...whereabouts(company)].join('\n'));
  // A tall logo must leave room for the document.
  if (logo?.length && hasLogoOnly) return { picture: logo, fit: [contentWidth, 280] };
  const address: Content = text && { text: trimmedLines(text), fontSize, alignment: 'right' };
  if (!logo?.length) return address;
  if (!address) return { picture: logo, fit: [contentWidth, 100] };
  return inShares([1, { picture: logo, fit: [contentWidth / 3, 100] }], [2, address]);
}

export const trimmedLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .join('\n');
