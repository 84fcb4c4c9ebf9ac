// Draws the pages of PDFs beside the page, which stays usable meanwhile.
import './olderWebViews.ts';
import 'pdfjs-dist/legacy/build/pdf.renderer.min.mjs';
