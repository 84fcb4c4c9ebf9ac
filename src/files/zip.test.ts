import { crc32, inflateRawSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { zip as zipSeveral } from '../../dev-server/core/zip.ts';
import { firstFileOf, zip } from './zip.ts';

test('the archive has the whole file, with the check sum and sizes by which others read it', async () => {
  const content = Uint8Array.from({ length: 5000 }, (_, index) => (index * index) % 251);
  const archive = Buffer.from(await zip('db.sqlite', content));
  const directory = archive.readUInt32LE(archive.length - 6);
  expect(archive.readUInt32LE(directory + 16)).toBe(crc32(content));
  expect(archive.readUInt32LE(directory + 24)).toBe(content.length);
  const start = 30 + 'db.sqlite'.length;
  const packed = archive.subarray(start, start + archive.readUInt32LE(directory + 20));
  expect(new Uint8Array(inflateRawSync(packed))).toEqual(content);
});

test('the first file of an archive is found, whoever has packed it', async () => {
  const first = async (archive: Uint8Array) => (await firstFileOf(new Uint8Array(archive))).text();
  expect(await first(await zip('db.sqlite', new TextEncoder().encode('čavao')))).toBe('čavao');
  expect(await first(zipSeveral({ 'a.txt': 'a', 'b.txt': 'b' }))).toBe('a');
  await expect(first(new TextEncoder().encode('<html>'))).rejects.toThrow('Not a ZIP file');
});
