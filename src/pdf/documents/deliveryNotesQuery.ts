/**
 * The query by which the company's server finds the delivery notes behind an invoice, as one text. The server runs it as it is, so nothing
 * but a document's key ever gets into it.
 */
export function deliveryNotesQuery(acKey: string): string {
  if (!/^\d{2}[\dA-Z]{4}\d{7}$/.test(acKey)) throw new RangeError(`Not a document's key: ${acKey}`);
  return `
    select string_agg(acSourceKey, ', ') as Dostavnice
    from (select distinct acSourceKey from THeLinkMoveItemMoveItem where acKey = '${acKey}') as Veze
  `;
}
