import { expect, test } from 'vitest';
import { xmlParts } from './parts.ts';

test.each([
  ['<a>b = "c"</a>', 'tag <a>, tag </a>'],
  [`<a b="1 > 0" c='"'/>`, `tag <a , attribute b, value "1 > 0", tag  , attribute c, value '"', tag />`],
  ['<?xml version="1.0"?>', 'tag <?xml , attribute version, value "1.0", tag ?>'],
  ['<!-- <a b="c"> --><d/>', 'comment <!-- <a b="c"> -->, tag <d/>'],
  ['<![CDATA[<a>]]><d/>', 'tag <d/>'],
  ['<a <b>', 'tag <b>'],
  ['plain', ''],
])('in %s stand %s', (text, parts) => {
  expect([...xmlParts(text)].map(([part, start, end]) => `${part} ${text.slice(start, end)}`).join(', ')).toBe(parts);
});

test('a file that was made to keep a reader busy is read in no time', () => {
  const many = (text: string) => text.repeat(100_000);
  for (const text of [many('<'), many('<!--'), many('<a b="'), many("<a b='"), `<${many('a')}>`, `<a ${many('b ')}>`])
    expect([...xmlParts(text)].length).toBeLessThan(2);
});
