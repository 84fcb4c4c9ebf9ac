/**
 * Reads an XML text that strangers wrote. One that is no XML throws, and so does one with a DOCTYPE, which could name things outside of it. Some
 * programs begin with an empty line, which XML forbids.
 */
export function parseXml(text: string, parser = new DOMParser()): Document {
  if (/<!DOCTYPE/i.test(text)) throw new Error('An e-invoice has no DOCTYPE');
  const parsed = parser.parseFromString(text.trimStart(), 'application/xml');
  const [error] = parsed.getElementsByTagName('parsererror');
  if (error) throw new Error(`No XML: ${error.textContent}`);
  return parsed;
}
