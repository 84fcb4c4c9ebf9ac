/** How long the parts of a document's key are in this company; 0 is the usual length. */
export interface KeyLengths {
  pantheonAnDocKeyLenNumber: number;
  pantheonAnDocKeyLenDocType: number;
}

/** The ERP keeps a key as one run of characters: year, document type, number. People read 24-300-000123. */
export function asReadableKey(acKey: string | null | undefined, lengths: KeyLengths | null | undefined): string {
  if (!acKey || acKey.length < 13) return ' - ';
  const typeLength = lengths?.pantheonAnDocKeyLenDocType || 3;
  const numberLength = lengths?.pantheonAnDocKeyLenNumber || 6;
  const type = acKey.slice(2, 2 + typeLength);
  const number = acKey.slice(2 + typeLength).slice(-numberLength);
  return `${acKey.slice(0, 2)}-${type}-${number}`;
}
