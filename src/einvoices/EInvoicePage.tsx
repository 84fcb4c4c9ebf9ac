/*
 * Adds a page to the navigation's page table whose props are an XML file and an optional PDF, and
 * shows both in tabs under the name of the XML file.
 */
import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import type { EInvoiceFiles } from './EInvoiceTabs.tsx';
import { EInvoiceTabs } from './EInvoiceTabs.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    eInvoice: PageProps<EInvoiceFiles>;
  }
}

/** One e-invoice by itself. */
export default function EInvoicePage({ xml, pdf }: PageTable['eInvoice']) {
  return (
    <PageFrame title={byKey('einvoice')} subtitle={xml.name} wide>
      <EInvoiceTabs xml={xml} pdf={pdf} />
    </PageFrame>
  );
}
