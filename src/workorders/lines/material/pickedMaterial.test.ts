import { expect, test } from 'vitest';
import { spellings } from './pickedMaterial.ts';

test.each([
  ['03850000000017', '03850000000017 3850000000017'],
  ['00000040123455', '00000040123455 0000040123455 000040123455 40123455'],
  ['13850000000014', '13850000000014'],
  ['0385000', '0385000'],
])('the label %s stands for an article with one of the codes %s', (code, expected) => expect(spellings(code).join(' ')).toBe(expected));
