import { scannedQuantity } from '../../articles/scannedQuantity.ts';
import type { Barcode } from '../../scanning/codes/barcode.ts';
import { forgoScans, refuseScan } from '../../scanning/scans.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import type { PickedArticle } from './ArticlePickerPage.tsx';
import { type CodeSearch, SoldOut } from './articleByCode.ts';

const sales = ['INVOICES', 'INVOICE_DELIVERY_NOTES', 'DELIVERY_NOTES', 'DELIVERY_NOTES_FROM_ORDER'];

/**
 * Refuses a code whose look-up failed, or an article that was tapped, without a code. What is sold out may be coming back: then the user says so, and
 * takes it back, as long as they are where they chose it.
 */
export function refuseLookUp(
  code: Barcode | undefined,
  failure: unknown,
  { type, company, draft, isHere }: Pick<CodeSearch, 'type' | 'company' | 'draft'> & { isHere: () => boolean },
  takeBack: (picked: PickedArticle) => unknown,
) {
  const codes = code ? [code] : [];
  const text = [...codes.map(({ gtin }) => gtin), failureText(failure)].join(': ');
  if (!(failure instanceof SoldOut) || !draft || draft.negateValues || !sales.includes(type.functionality)) return refuseScan(text);
  const { article } = failure;
  const run = () =>
    isHere()
      ? takeBack({ article, quantity: -scannedQuantity(codes, article, company, type).quantity })
      : forgoScans(codes.map(({ gtin }) => gtin));
  refuseScan(text, { label: byKey('goods_come_back'), run });
}
