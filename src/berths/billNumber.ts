import type { DocumentType } from '../session/user.ts';

/** A bill's number with the marks of its premises and cash register, "15/PP1/1". A port may do without the marks. */
export const billNumber = (
  number: number | null | undefined,
  { acWorkPlace, acFiscalDevice }: Pick<DocumentType, 'acWorkPlace' | 'acFiscalDevice'>,
) => [number ?? '-', acWorkPlace?.trim() ?? '', acFiscalDevice?.trim() ?? ''].join('/');
