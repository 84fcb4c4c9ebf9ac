/*
 * Loads an XML invoice once and offers it as a generated PDF, as an overview and as raw text, next
 * to the PDF that may have come with it. The text and the parsed invoice travel together: a file
 * that can't be parsed still yields its text, and just the two views built from the invoice give
 * way to a warning. Both kinds of PDF go through the same component, which differs only in where
 * the file comes from and whether it can be shared.
 */
import MadePdfIcon from '@mui/icons-material/ArticleOutlined';
import XmlIcon from '@mui/icons-material/Code';
import PdfIcon from '@mui/icons-material/PictureAsPdfOutlined';
import InvoiceIcon from '@mui/icons-material/ReceiptLongOutlined';
import ShareIcon from '@mui/icons-material/ShareOutlined';
import LinearProgress from '@mui/material/LinearProgress';
import { useState } from 'react';
import { shareFile } from '../device/sharing/share.ts';
import { type FileContent, useLoaded } from '../files/fileContent.ts';
import { PdfView } from '../pdf/viewer/PdfView.tsx';
import { writePdf } from '../pdf/writing/writePdf.ts';
import { dprint } from '../reports/log.ts';
import { decodeText } from '../text/decodeText.ts';
import { byKey } from '../text/texts.ts';
import { VamoFloatingActionButton } from '../ui/buttons.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { TabBar } from '../ui/frames/TabBar.tsx';
import { LongText } from '../ui/longText/LongText.tsx';
import { xmlParts } from '../ui/longText/parts.ts';
import css from './EInvoiceTabs.module.css';
import { InvoiceOverview } from './InvoiceOverview.tsx';
import { invoicePaper } from './invoicePaper.ts';
import { type EInvoiceData, readInvoice } from './invoiceXml.ts';

export interface EInvoiceFiles {
  xml: FileContent;
  /** The PDF that the sender has enclosed for reading. */
  pdf?: FileContent;
}

type Tab = 'einvoice_pdf_tab' | 'xml_pdf_tab' | 'einvoice_tab' | 'raw_xml';

const icons = { einvoice_pdf_tab: <PdfIcon />, xml_pdf_tab: <MadePdfIcon />, einvoice_tab: <InvoiceIcon />, raw_xml: <XmlIcon /> };

/** An e-invoice in every form in which people read it. */
export function EInvoiceTabs({ xml, pdf }: EInvoiceFiles) {
  // The order also decides what opens first. With an enclosed PDF there are four tabs and that PDF
  // is in front; without one there are three, beginning with the generated PDF.
  const tabs: Tab[] = [...(pdf ? (['einvoice_pdf_tab'] as const) : []), 'xml_pdf_tab', 'einvoice_tab', 'raw_xml'];
  const [tab, setTab] = useState<Tab>(tabs[0] ?? 'raw_xml');
  // Loaded here and not in the single views, so that changing tabs doesn't read and parse the XML
  // again.
  const { data: found, isError, refetch } = useLoaded(xml, () => loadInvoice(xml));
  const content = () => {
    // Stands before the checks of the XML, since the enclosed PDF can be read even if the XML is
    // still loading or has failed.
    if (tab === 'einvoice_pdf_tab' && pdf) return <PdfFile source={pdf} load={pdf.load} />;
    if (isError) return <ErrorBox text={byKey('error_loading_items')} onRetry={refetch} />;
    if (!found) return <LinearProgress />;
    // Needs no parsed invoice and so has to come before the check for one.
    if (tab === 'raw_xml') return <LongText text={found.text} findParts={xmlParts} />;
    if (!found.invoice) return <ErrorBox warning text={byKey('no_overview_available_for_this_document')} />;
    return tab === 'einvoice_tab' ? <InvoiceOverview invoice={found.invoice} /> : <MadePdf invoice={found.invoice} />;
  };
  return (
    <div className={css.tabs}>
      <TabBar
        tabs={tabs.map((id) => ({ label: byKey(id), icon: icons[id], selected: id === tab, onClick: () => setTab(id), 'data-testid': id }))}
      />
      <div className={css.content} key={tab}>
        {content()}
      </div>
    </div>
  );
}

/**
 * Rejects if the file can't be loaded or decoded, which leads to the error box with a retry. A
 * parsing failure is no rejection: the result then merely lacks the invoice.
 */
async function loadInvoice(file: FileContent): Promise<{ text: string; invoice?: EInvoiceData }> {
  const content = await file.load();
  const text = decodeText(new Uint8Array(await content.arrayBuffer()), content.type);
  try {
    return { text, invoice: readInvoice(text) };
  } catch (error) {
    // Its text can still be read.
    dprint('Parsing invoice failed:', error);
    return { text };
  }
}

function MadePdf({ invoice }: { invoice: EInvoiceData }) {
  // An empty number counts as missing too: number 17 gives "einvoice-17", none gives
  // "einvoice-document".
  const name = `einvoice-${invoice.invoiceNumber || 'document'}`;
  // The time limit is created inside the function, so each attempt, a retry included, has 30
  // seconds of its own.
  return <PdfFile canShare source={invoice} load={() => writePdf(invoicePaper(invoice), name, AbortSignal.timeout(30_000))} />;
}

/**
 * Sharing needs a file name, so the button appears only if the loaded content is a File and not a
 * bare Blob.
 */
function PdfFile({ source, load, canShare }: { source: object; load: () => Promise<Blob>; canShare?: boolean }) {
  // The zoom belongs to this one view. The tabs give their content a key of its own per tab, so it
  // starts at 1 again after a change of tab.
  const [zoom, setZoom] = useState(1);
  const { data: file, isError, refetch } = useLoaded(source, load);
  if (isError) return <ErrorBox text={byKey('error_loading_file')} onRetry={refetch} />;
  if (!file) return <LinearProgress />;
  return (
    <>
      <PdfView file={file} zoom={zoom} onZoom={setZoom} />
      {canShare && file instanceof File && (
        <VamoFloatingActionButton icon={<ShareIcon />} tooltip={byKey('share')} onClick={() => shareFile(file, file.name)} />
      )}
    </>
  );
}
