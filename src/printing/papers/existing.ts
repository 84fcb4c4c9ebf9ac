/** For a document that it doesn't have, the server answers nothing. */
export function existing<T>(document: T | null | undefined): T {
  if (!document) throw new Error('document_for_print_not_found');
  return document;
}
