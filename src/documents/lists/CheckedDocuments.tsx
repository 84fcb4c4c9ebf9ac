import type { CSSProperties, ReactNode } from 'react';
import { byKey } from '../../text/texts.ts';
import { useColumns } from '../../ui/columns.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import css from './DocumentDetail.module.css';

interface CheckedDocumentsProps {
  /** The cards of the checked documents, in the order of checking. */
  children: readonly ReactNode[];
  /** The button below, which makes something of them. */
  bottom: ReactNode;
}

/** All documents of which one new one shall be made. */
export function CheckedDocuments({ children, bottom }: CheckedDocumentsProps) {
  const { ref, columns } = useColumns<HTMLDivElement>();
  return (
    <PageFrame data-testid="selected-documents" title={byKey('selected_documents')} bottom={bottom}>
      <div ref={ref} className={css.checked} style={{ '--columns': columns } as CSSProperties}>
        {children.length > 0 ? (
          children
        ) : (
          <div className={css.whole}>
            <PaneHint text={byKey('check_documents_in_list')} />
          </div>
        )}
      </div>
    </PageFrame>
  );
}
