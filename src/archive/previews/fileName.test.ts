import { expect, test } from 'vitest';
import { fileNameOf } from './fileName.ts';

test.each([
  [' Račun 1/1.pdf ', /^Račun 1_1\.pdf$/],
  ['a:b', /^a_b\.bin$/],
  ['.env', /^\.env\.bin$/],
  [' ', /^[\da-f-]{36}\.bin$/],
])('"%s" is kept as %s', (name, kept) => expect(fileNameOf(name)).toMatch(kept));
