// Reads PDFs beside the page.
import './olderWebViews.ts';
import 'pdfjs-dist/legacy/build/pdf.worker.min.mjs';
