export type TextPart = 'tag' | 'attribute' | 'value' | 'comment';

/** Finds the parts of a text, so that its content can be told from its markup. */
export type FindParts = (text: string) => Iterable<[part: TextPart, start: number, end: number]>;

const markup = /<!--.*?(?:-->|$)|<!\[CDATA\[.*?(?:\]\]>|$)|<(?:"[^"<]*"|'[^'<]*'|[^<>"'])*>/gs;
const attributes = /(?<=\s)([^\s="']+)\s*=\s*("[^"]*"|'[^']*')/dg;

export function* xmlParts(text: string): ReturnType<FindParts> {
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

const entries = /("(?:[^"\\\n]|\\.)*")(\s*:)?/g;

export function* jsonParts(text: string): ReturnType<FindParts> {
  for (const { 1: found = '', 2: colon, index } of text.matchAll(entries)) yield [colon ? 'tag' : 'value', index, index + found.length];
}
