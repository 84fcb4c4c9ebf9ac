import { expect, test } from 'vitest';
import { parseXml } from './safeXml.ts';

test('a text that names things outside of it is not read', () => {
  const text = '<!DOCTYPE Invoice [<!ENTITY x SYSTEM "file:///etc/passwd">]><Invoice>&x;</Invoice>';
  const parser = { parseFromString: () => expect.unreachable() } as unknown as DOMParser;
  expect(() => parseXml(text, parser)).toThrow('DOCTYPE');
});
