import type { DocumentType } from '../../session/user.ts';

/** A company gets a rebate, and a shop's customer a discount: what it is called on screens and papers, and the amount after it. */
export const rebateWords = ({ isRetail }: Pick<DocumentType, 'isRetail'>) =>
  isRetail ? ({ rebate: 'discount', after: 'with_discount' } as const) : ({ rebate: 'rebate', after: 'with_rebate' } as const);
