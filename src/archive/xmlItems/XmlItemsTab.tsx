import LinearProgress from '@mui/material/LinearProgress';
import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { idOf, useDocument } from '../../files/document/document.ts';
import { onCodebookChange } from '../../storage/erp/codebookEvents.ts';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import type { DocumentTabProps } from '../document/documentTabs.tsx';
import { readXmlItems } from './booking.ts';
import { XmlItemCard } from './XmlItemCard.tsx';
import css from './XmlItemsTab.module.css';

/** The lines of the document's e-invoice, and how each is booked. */
export function XmlItemsTab({ document }: DocumentTabProps) {
  const anQid = useDocument(document, idOf);
  const { data, isError, refetch } = useQuery({
    queryKey: ['xmlItems', anQid],
    queryFn: anQid === undefined ? skipToken : () => readXmlItems(anQid),
    staleTime: Number.POSITIVE_INFINITY,
  });
  // Another file may have been saved.
  useEffect(() => (anQid === undefined ? undefined : onCodebookChange('TMnDocuments', () => void refetch())), [anQid, refetch]);
  if (anQid === undefined) return <PaneHint text={byKey('document_not_saved_yet')} />;
  if (isError) return <ErrorBox text={byKey('xml_items_not_loaded')} onRetry={refetch} />;
  if (!data) return <LinearProgress aria-label={byKey('loading')} />;
  if (!data.length) return <PaneHint text={byKey('no_items_found')} />;
  return (
    <PullToRefresh onRefresh={refetch}>
      <div className={css.items}>
        {data.map((item, index) => (
          <XmlItemCard key={`${item.anId}-${item.anDocumentQid}`} item={item} index={index} type={document.type} onBooked={refetch} />
        ))}
      </div>
    </PullToRefresh>
  );
}
