import { useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { HtmlFrame } from '../frames/HtmlFrame.tsx';
import { PageFrame } from '../frames/PageFrame.tsx';
import { HasWayBack } from '../frames/wayBack.tsx';
import { DialogModal, openDialog } from './dialogs.tsx';
import css from './htmlPage.module.css';

/** Shows HTML text as it would be printed, on the whole screen. */
export async function showHtml(html: string): Promise<void> {
  await openDialog((close) => <HtmlPage html={html} close={() => close()} />);
}

function HtmlPage({ html, close }: { html: string; close: () => void }) {
  const [isLoaded, setLoaded] = useState(false);
  const title = byKey('print_to_screen');
  return (
    <DialogModal onClose={close}>
      <div role="dialog" aria-modal aria-label={title} tabIndex={-1} className={css.page}>
        <HasWayBack value>
          <PageFrame title={title} wide>
            <HtmlFrame html={html} title={title} hidden={!isLoaded} onLoad={() => setLoaded(true)} />
          </PageFrame>
        </HasWayBack>
      </div>
    </DialogModal>
  );
}
