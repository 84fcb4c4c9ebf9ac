import type { StoreApi } from 'zustand';
import { scannedQuantity } from '../../../articles/scannedQuantity.ts';
import { beep } from '../../../device/sounds.ts';
import { codeIntoNote } from '../../../scanning/codeIntoNote.ts';
import { parseBarcode } from '../../../scanning/codes/barcode.ts';
import type { ScannedCode } from '../../../scanning/codes/symbologies.ts';
import { refuseScan } from '../../../scanning/scans.ts';
import { failureText } from '../../../server/failure.ts';
import { byKey } from '../../../text/texts.ts';
import { articleByCode } from '../../articlePicker/articleByCode.ts';
import { isSameArticle } from '../../drafts/draftLine.ts';
import { effectiveWarehouse } from '../opening/newDraft.ts';
import { countBarcode } from '../scanning/barcodeCounter.ts';
import { type LineForm, typeInto } from './lineForm.ts';
import type { DocumentLineInput } from './linePage.ts';
import { moreOf } from './lineTexts.ts';

/** While a line is open, a code of its article means more of it. The code of another article changes nothing. */
export async function scanForLine(scanned: ScannedCode, form: StoreApi<LineForm>, document: DocumentLineInput['document']) {
  const { type: documentType, company, draft, change } = document;
  const code = parseBarcode(scanned, { skipGS1: documentType.skipGS1BarcodeCheck ?? false });
  if (!code) return refuseScan(byKey('barcode_not_read'));
  if (codeIntoNote(code.gtin)) return;
  change(countBarcode);
  try {
    const { line } = form.getState();
    const article = await articleByCode(code.articleNumber ?? code.gtin, {
      type: documentType,
      company,
      customer: draft.customer,
      warehouse: effectiveWarehouse(draft, documentType)?.acSubject ?? '',
      draft: { items: [{ number: 0, ...line }] },
    });
    if (!article) return refuseScan(byKey('code_x_not_found', code.gtin));
    if (!isSameArticle({ article }, form.getState().line)) return refuseScan(byKey('scanned_barcode_belongs_to_another_item'));
    const { quantity } = scannedQuantity([code], article, company, documentType);
    typeInto(form, { quantity: moreOf(form.getState().texts, quantity, documentType) }, document);
    beep.success();
  } catch (failure) {
    refuseScan(failureText(failure));
  }
}
