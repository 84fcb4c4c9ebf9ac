import type { Article } from '../../articles/article.ts';
import type { Customer } from '../../customers/customer.ts';
import { type DraftLine, type EnteredLine, emptyLine, type NewLine, type PickedSerial } from './draftLine.ts';
import { customerForm } from './storedDraft.ts';
import { articleForm } from './storedLines.ts';

// Records for tests, with nothing in them but what the test is about.

export const customer = (values: Partial<Customer>): Customer => customerForm.read(values);

export const article = (values: Partial<Article> = {}): Article => articleForm.read({ acIdent: 'VIJAK-8', acActive: 'T', ...values });

export const draftLine = (sold: Article, entered: Partial<EnteredLine> = {}, number = 1): DraftLine => ({
  number,
  article: sold,
  entered: { ...emptyLine(sold), ...entered },
});

export const picked = (serialNumber: string, values: Partial<PickedSerial> = {}): PickedSerial => ({
  serialNumber,
  quantity: 1,
  createdAt: '2026-03-05T08:00:00.000',
  ...values,
});

export const withSerials = <T extends NewLine>(line: T, ...serials: PickedSerial[]): T => ({
  ...line,
  serials: { serials, usedSerials: [], quantityReached: true },
});
