import { useState } from 'react';
import type { Customer } from '../customers/customer.ts';
import { beep } from '../device/sounds.ts';
import { CameraButton } from '../scanning/camera/CameraButton.tsx';
import { type Barcode, parseBarcode } from '../scanning/codes/barcode.ts';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import { forgoScans, refuseScan, useScans } from '../scanning/scans.ts';
import { handledMutation } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import type { CompanySettings, DocumentType } from '../session/user.ts';
import { keepRecord } from '../storage/erp/keepRecord.ts';
import { formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { BigMaterialButton, BigMaterialTextButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import { confirm, showSnackBar, showToast } from '../ui/dialogs/messages.tsx';
import { askQuantity } from '../ui/dialogs/quantity.tsx';
import { open } from '../ui/navigation.tsx';
import type { Article } from './article.ts';
import { AttachBarcodeToIdentMutation } from './articles.generated.ts';
import css from './attachCode.module.css';

interface Attaching {
  /** The type of the document for which the code was scanned. */
  type: DocumentType;
  article?: Article;
  supplier?: Customer;
}

/** Refuses a code that nobody knows: the user hears it, and may say which article it belongs to. */
export function refuseUnknownCode(code: Barcode, attaching: Attaching) {
  beep.error();
  const add = { label: byKey('add'), run: () => void attachCode(code, attaching) };
  showSnackBar(byKey('code_x_not_found', code.gtin), { danger: true, duration: 5000, action: add });
}

/** Lets the user attach a code to an article, so that the next scan finds it. Answers the article with the code, or nothing. */
export async function attachCode(code: Barcode, attaching: Attaching): Promise<Article | undefined> {
  const { article } = attaching;
  const own = ofArticle(code);
  const shown = article ? await withoutQuantity(own, article) : own;
  return openDialog<Article>((close) => <AttachDialog code={shown} {...attaching} close={close} />);
}

interface AttachDialogProps extends Attaching {
  code: Barcode;
  close: (article?: Article) => void;
}

function AttachDialog({ close, type, ...start }: AttachDialogProps) {
  const [code, setCode] = useState(start.code);
  const [article, setArticle] = useState(start.article);
  const [supplier, setSupplier] = useState(start.supplier);
  const [quantity, setQuantity] = useState(1);
  const [isSaving, setIsSaving] = useState(false);
  const { quantityDecimalPlaces: decimals } = type;

  const takeScan = (scanned: ScannedCode) => {
    if (isSaving) return forgoScans([scanned.text]);
    const read = parseBarcode(scanned, { skipGS1: type.skipGS1BarcodeCheck ?? false });
    if (!read) return refuseScan(byKey('barcode_not_read'));
    beep.success();
    setCode(ofArticle(read));
  };
  useScans((text, symbology) => takeScan({ text, symbology }));

  const pickArticle = async () => {
    const picked = await open('articlePicker', { type: withAllArticles(type) });
    if (!picked) return;
    setArticle(picked.article);
    setCode(await withoutQuantity(code, picked.article));
  };
  const pickSupplier = async () => setSupplier((await open('customerPicker', { only: 'suppliers' })) ?? supplier);
  const changeQuantity = async () => setQuantity((await askQuantity({ quantity, decimals })) ?? quantity);

  const save = (owner: Article) => {
    setIsSaving(true);
    return attach(owner).finally(() => setIsSaving(false));
  };
  const attach = async (owner: Article) => {
    const { acIdent } = owner;
    const added = { acIdent, acCode: code.gtin, acSubject: supplier?.acSubject ?? '', packageQuantity: quantity, adTimeChg: null };
    const { attachBarcodeToIdent: isAttached } = await handledMutation(AttachBarcodeToIdentMutation, {
      acIdent: acIdent ?? '',
      barcode: added.acCode,
      acSubject: added.acSubject,
      packageQuantity: added.packageQuantity,
    });
    if (!isAttached) return refuseScan(byKey('error_adding_barcode'));
    beep.success();
    await keepRecord('subjCodes', added);
    close({ ...owner, tHeSetItemExtItemSubj: [...(owner.tHeSetItemExtItemSubj ?? []), added] });
    showToast(`${byKey('you_successfully_added')}: ${code.gtin}`);
  };
  return (
    <DialogFrame
      title={byKey('adding_new_barcode_infinitive')}
      tools={<CameraButton onScan={takeScan} />}
      onClose={() => close()}
      isSaving={isSaving}
      actions={<BigMaterialButton text={byKey('save')} onClick={article && quantity > 0 ? () => save(article) : undefined} />}
    >
      <div className={css.fields}>
        <CodeText code={code} />
        <BigMaterialTextButton
          overline={byKey('related_item')}
          text={article?.acIdent}
          subtitle={article?.acName}
          errorText={article ? undefined : byKey('enter_a_value')}
          onClick={pickArticle}
        />
        <BigMaterialTextButton
          overline={byKey('related_item_transport_item_quantity')}
          text={formatNumber(quantity, { decimalDigits: decimals })}
          errorText={quantity > 0 ? undefined : byKey('enter_a_positive_number')}
          onClick={changeQuantity}
        />
        <BigMaterialTextButton
          overline={byKey('supplier')}
          text={supplier?.acName2?.trim() || supplier?.acSubject}
          onClick={pickSupplier}
        />
      </div>
    </DialogFrame>
  );
}

/** The code as it stands on the label, with all elements of a GS1 label; the article's number stands out. */
function CodeText({ code: { gtin, elements } }: { code: Barcode }) {
  if (!elements) return <strong className={css.code}>{gtin}</strong>;
  return (
    <div className={css.code}>
      {elements.map(({ identifier, data }) => (
        <span key={identifier} data-article={identifier === '01' || identifier === '02'}>
          <small>({identifier})</small>
          {data}
        </span>
      ))}
    </div>
  );
}

/** Any article may be meant, wherever it lies. */
const withAllArticles = (type: DocumentType): DocumentType => ({
  ...type,
  warehouseName: null,
  showAllItemsIgnoringWarehouse: true,
  stockViewShowOnlyInStock: false,
  articleSearchShowOnlyInStock: false,
  adminItemQuantityMustBeInStock: false,
  articleSearchShowOnlyWhereAcFieldsAIs: null,
  dateFilterType: null,
});

/** A pallet's label begins with the number of the pallet, which no other one has. */
const ofArticle = (code: Barcode): Barcode => ({ ...code, gtin: code.articleNumber ?? code.gtin });

/** Some companies write the quantity behind an article's code: then only the part before it belongs to the article, if the user agrees. */
async function withoutQuantity(code: Barcode, article: Article): Promise<Barcode> {
  const shorter = codeAlone(code.gtin, article, currentUser()?.companySettings);
  if (!shorter) return code;
  const isMeant = await confirm(byKey('barcode_has_quantity_in_ident_add_x_instead_of_y_confirm', shorter, code.gtin));
  return isMeant ? { ...code, gtin: shorter } : code;
}

/** An article's code without the quantity that stands behind it; nothing when the code has no quantity in it. */
export function codeAlone(
  code: string,
  { acQtyInCode }: Pick<Article, 'acQtyInCode'>,
  company: Pick<CompanySettings, 'pantheonAnQtyInCodeLen'> | null | undefined,
): string | undefined {
  const length = company?.pantheonAnQtyInCodeLen;
  return acQtyInCode?.trim() === 'T' && length && code.length > length ? code.slice(0, length) : undefined;
}
