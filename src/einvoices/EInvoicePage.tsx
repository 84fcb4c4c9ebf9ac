import type { PageTable } from '../app/pages.ts';
import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { EInvoiceTabs } from './EInvoiceTabs.tsx';

/** One e-invoice by itself. */
export default function EInvoicePage({ xml, pdf }: PageTable['eInvoice']) {
  return (
    <PageFrame title={byKey('einvoice')} subtitle={xml.name} wide>
      <EInvoiceTabs xml={xml} pdf={pdf} />
    </PageFrame>
  );
}
