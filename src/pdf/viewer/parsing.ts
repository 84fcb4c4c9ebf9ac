// Reads PDFs beside the page.
import './withResolvers.ts';
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs';
