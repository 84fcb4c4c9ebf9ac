import PictureIcon from '@mui/icons-material/ImageOutlined';
import IconButton from '@mui/material/IconButton';
import { useRef, useState } from 'react';
import { useStore } from 'zustand';
import { THeSetItemPictureQuery } from '../../../articles/articles.generated.ts';
import { CameraButton } from '../../../scanning/camera/CameraButton.tsx';
import { useScans } from '../../../scanning/scans.ts';
import { handledQuery } from '../../../server/handled.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton } from '../../../ui/buttons.tsx';
import { confirm, showError, showToast } from '../../../ui/dialogs/messages.tsx';
import { Form } from '../../../ui/fields/Form.tsx';
import { PageFrame } from '../../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../../ui/navigation.tsx';
import { open } from '../../../ui/navigation.tsx';
import { itemPasses } from '../../arbitraryFields/checks.ts';
import { isSameArticle } from '../../drafts/draftItem.ts';
import { barcodeCounter, isBlocked } from '../../drafts/items.ts';
import { DocumentPallet } from '../scanning/DocumentPallet.tsx';
import css from './ItemPage.module.css';
import type { DocumentItemInput, DocumentItemOutcome, EnteredItem } from './itemPage.ts';
import { LineFields } from './LineFields.tsx';
import { enteredItem, lineForm, useItem } from './lineForm.ts';
import { scanForLine } from './scanForLine.ts';
import { withSerialNumbers } from './serialStep.ts';

declare module '../../../ui/navigation.tsx' {
  interface PageTable {
    /** One of its lines. Answers what became of it. */
    documentItem: PageProps<DocumentItemInput, DocumentItemOutcome>;
  }
}

const everything = { saveAndNew: true, delete: true, changeArticle: true };

/** Where one line of a document is entered or changed. */
export default function ItemPage({ document, item, serialTexts, features = everything, close }: PageTable['documentItem']) {
  const [form] = useState(() => lineForm(item, document));
  const fields = useRef<HTMLFormElement>(null);
  const next = useRef<DocumentItemOutcome['next']>('close');
  const isSaving = useRef(false);
  const isNew = item.number === undefined;
  const { article } = useItem(form);
  const scanned = useStore(document.drafts, barcodeCounter);
  useScans((text, symbology) => scanForLine({ text, symbology }, form, document));

  /** What is refused stays open: the user has just typed it. */
  const save = async () => {
    if (isSaving.current) return;
    isSaving.current = true;
    try {
      const line = enteredItem(form, document);
      if (isBlocked(line)) return await showError(byKey('this_article_is_not_active'));
      // What was scanned belongs to the article that was scanned.
      const entered = await withSerialNumbers(line, document, isSameArticle(line, item) ? serialTexts : undefined);
      if (!entered) return;
      form.setState(({ item: before }) => ({ item: { ...before, serials: entered.serials } }));
      if (await itemPasses(document.draft, entered, document.type, document.company)) close({ item: entered, next: next.current });
    } finally {
      isSaving.current = false;
    }
  };
  const submit = (then: DocumentItemOutcome['next']) => {
    next.current = then;
    fields.current?.requestSubmit();
  };
  const remove = async () => {
    if (await confirm(byKey('delete_item_confirm'), { destructive: true })) close({ item, next: 'delete' });
  };

  return (
    <PageFrame
      strip={<DocumentPallet document={document} />}
      title={byKey(isNew ? 'adding_article' : 'editing_article')}
      actions={
        <>
          <PictureButton article={article} />
          <CameraButton count={scanned} onScan={(code) => scanForLine(code, form, document)} />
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

function PictureButton({ article }: Pick<EnteredItem, 'article'>) {
  const acIdent = article?.acIdent?.trim();
  if (!acIdent) return null;
  const show = async () => {
    const { tHeSetItemPicture } = await handledQuery(THeSetItemPictureQuery, { acIdent });
    if (!tHeSetItemPicture?.length) return showToast(byKey('no_article_picture'));
    await open('image', { picture: { blob: new Blob([new Uint8Array(tHeSetItemPicture)]) }, title: acIdent, description: article?.acName });
  };
  return (
    <IconButton color="inherit" aria-label={byKey('article_picture')} title={byKey('article_picture')} onClick={show}>
      <PictureIcon />
    </IconButton>
  );
}
