/**
 * A document to print, as the server has answered it. One that the server doesn't have fails here: a paper without lines must not pass for a whole
 * one.
 */
export function existing<T>(document: T | null | undefined): T {
  if (!document) throw new Error('document_for_print_not_found');
  return document;
}
