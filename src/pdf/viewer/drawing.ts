// Draws the pages of PDFs beside the page, which stays usable meanwhile.
import './withResolvers.ts';
import 'pdfjs-dist/legacy/build/pdf.renderer.min.mjs';
