import PictureIcon from '@mui/icons-material/ImageOutlined';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { THeSetItemPictureQuery } from '../../../articles/articles.generated.ts';
import { CameraButton } from '../../../scanning/camera/CameraButton.tsx';
import type { ScannedCode } from '../../../scanning/codes/symbologies.ts';
import { afterTypedCode } from '../../../scanning/keyboardScanner.ts';
import { lookUps } from '../../../scanning/lookUps.ts';
import { forgoScans, useScans } from '../../../scanning/scans.ts';
import { handledQuery } from '../../../server/handled.ts';
import { byKey } from '../../../text/texts.ts';
import { ActionButtons } from '../../../ui/actions.tsx';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { confirm, showError, showToast } from '../../../ui/dialogs/messages.tsx';
import { Form } from '../../../ui/fields/Form.tsx';
import { PageFrame } from '../../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../../ui/navigation.tsx';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import { linePasses } from '../../arbitraryFields/checks.ts';
import { type EditedLine, isSameArticle } from '../../drafts/draftLine.ts';
import { isBlocked } from '../../drafts/lines.ts';
import { refusalOfReturn, withReturnedQuantity } from '../../drafts/returnedLines.ts';
import { barcodeCounter } from '../scanning/barcodeCounter.ts';
import { DocumentPallet } from '../scanning/DocumentPallet.tsx';
import { LineFields } from './LineFields.tsx';
import css from './LinePage.module.css';
import { editedLine, followDocument, lineForm, toldTexts, useLine } from './lineForm.ts';
import type { DocumentLineInput, DocumentLineOutcome } from './linePage.ts';
import { scanForLine } from './scanForLine.ts';
import { renewedArticle, withSerialNumbers } from './serialStep.ts';

declare module '../../../ui/navigation.tsx' {
  interface PageTable {
    /** One of its lines. Answers what became of it. */
    documentLine: PageProps<DocumentLineInput, DocumentLineOutcome>;
  }
}

const everything = { saveAndNew: true, delete: true, changeArticle: true };

/** The page on which one line of a document is entered or changed. */
export default function LinePage({ document, line, serialTexts, isScanned, features = everything, close }: PageTable['documentLine']) {
  const [form] = useState(() => lineForm(line, document, isScanned, serialTexts));
  const fields = useRef<HTMLFormElement>(null);
  const next = useRef<DocumentLineOutcome['next']>('close');
  const isSaving = useRef(false);
  const isNew = line.number === undefined;
  const { article } = useLine(form);
  const scanned = useStore(document.store, barcodeCounter);
  const [scans] = useState(lookUps);
  const takeScan = (code: ScannedCode) => scanForLine(code, form, document, scans);
  useScans((text, symbology) => takeScan({ text, symbology }));
  useEffect(() => followDocument(form, line, document), [form, line, document]);
  useEffect(() => () => forgoScans(scans.drop()), [scans]);

  /** Closes the page with the line. A line that is refused stays open: the user has just typed it. */
  const save = async () => {
    if (isSaving.current) return;
    isSaving.current = true;
    try {
      const isHere = stayingHere();
      const asked = editedLine(form, document);
      const renewed = await renewedArticle(asked, document, toldTexts(form));
      // They have left, or chosen another article meanwhile.
      if (!isHere() || !isSameArticle(asked, form.getState().line)) return;
      await scans.settle();
      const typed = { ...editedLine(form, document), ...renewed };
      const refusal = refusalOfReturn(document.now(), typed);
      if (refusal) return await showError(byKey(refusal.refusal, ...(refusal.values ?? [])));
      const edited = withReturnedQuantity(document.now(), typed);
      if (isBlocked(document.now(), edited)) return await showError(byKey('this_article_is_not_active'));
      const entered = await withSerialNumbers(edited, document, toldTexts(form));
      if (!entered) return;
      form.setState(({ line: before }) => ({ line: { ...before, serials: entered.serials } }));
      if (!(await linePasses(document.now(), entered, document.type, document.company))) return;
      await afterTypedCode();
      // With what has come meanwhile.
      close({ line: editedLine(form, document), next: next.current });
    } finally {
      isSaving.current = false;
    }
  };
  const submit = async (then: DocumentLineOutcome['next']) => {
    await afterTypedCode();
    next.current = then;
    fields.current?.requestSubmit();
  };
  const remove = async () => {
    if (await confirm(byKey('delete_item_confirm'), { destructive: true })) close({ line, next: 'delete' });
  };

  return (
    <PageFrame
      strip={<DocumentPallet document={document} />}
      title={byKey(isNew ? 'adding_article' : 'editing_article')}
      actions={
        <>
          <PictureButton article={article} />
          <CameraButton count={scanned} onScan={takeScan} />
        </>
      }
      bottom={
        <>
          {!isNew && features.delete && (
            <BigMaterialButton text={byKey('delete')} color="error" data-testid="delete-item-button" onClick={remove} />
          )}
          {features.saveAndNew && (
            <BigMaterialButton
              text={byKey('save_and_new')}
              color="inherit"
              data-testid="save-item-and-new-button"
              onClick={() => submit('more')}
            />
          )}
          <BigMaterialButton text={byKey('save')} data-testid="save-item-button" onClick={() => submit('close')} />
        </>
      }
    >
      <div className={css.form}>
        <Form dense ref={fields} onSubmit={save}>
          <LineFields form={form} document={document} canChangeArticle={!!features.changeArticle} onSubmit={() => submit('close')} />
        </Form>
      </div>
    </PageFrame>
  );
}

function PictureButton({ article }: Pick<EditedLine, 'article'>) {
  const acIdent = article?.acIdent?.trim();
  if (!acIdent) return null;
  const show = async () => {
    const isHere = stayingHere();
    const { tHeSetItemPicture } = await handledQuery(THeSetItemPictureQuery, { acIdent });
    if (!isHere()) return;
    if (!tHeSetItemPicture?.length) return showToast(byKey('no_article_picture'));
    await open('image', { picture: { blob: new Blob([new Uint8Array(tHeSetItemPicture)]) }, title: acIdent, description: article?.acName });
  };
  return <ActionButtons actions={[{ id: 'article_picture', icon: <PictureIcon />, run: show }]} />;
}
