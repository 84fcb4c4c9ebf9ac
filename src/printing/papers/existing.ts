/**
 * What the server has of a document to print. It answers nothing for one that it doesn't have: that fails here, since a paper without its
 * lines must not pass for a whole one.
 */
export function existing<T>(document: T | null | undefined): T {
  if (!document) throw new Error('document_for_print_not_found');
  return document;
}
