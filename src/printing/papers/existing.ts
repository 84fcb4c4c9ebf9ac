/** For a document that it doesn't have, the server answers nothing. Nor may a paper without its lines pass for a whole one. */
export function existing<T>(document: T | null | undefined): T {
  if (!document) throw new Error('document_for_print_not_found');
  return document;
}
