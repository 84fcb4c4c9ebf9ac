export type XmlPart = 'tag' | 'attribute' | 'value' | 'comment';

const markup = /<!--.*?(?:-->|$)|<!\[CDATA\[.*?(?:\]\]>|$)|<(?:"[^"<]*"|'[^'<]*'|[^<>"'])*>/gs;
const attributes = /(?<=\s)([^\s="']+)\s*=\s*("[^"]*"|'[^']*')/dg;

/** Where the markup stands in an XML text, so that what the file says can be told from it. */
export function* xmlParts(text: string): Generator<[part: XmlPart, start: number, end: number]> {
  for (const { 0: found, index } of text.matchAll(markup)) {
    const end = index + found.length;
    if (found.startsWith('<!--')) yield ['comment', index, end];
    if (found.startsWith('<!')) continue;
    // Attributes stand between pieces of the tag.
    let rest = index;
    for (const { indices } of found.matchAll(attributes)) {
      const [, [nameStart, nameEnd] = [0, 0], [valueStart, valueEnd] = [0, 0]] = indices ?? [];
      yield ['tag', rest, index + nameStart];
      yield ['attribute', index + nameStart, index + nameEnd];
      yield ['value', index + valueStart, index + valueEnd];
      rest = index + valueEnd;
    }
    yield ['tag', rest, end];
  }
}
