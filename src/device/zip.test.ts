import { crc32, inflateRawSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { zip as zipSeveral } from '../../dev-server/core/zip.ts';
import { filesOf, zip } from './zip.ts';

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

test('the files of an archive are found, whichever program has packed it', async () => {
  const read = async (archive: Uint8Array) => {
    const files = [...filesOf(new Uint8Array(archive))];
    return Object.fromEntries(await Promise.all(files.map(async ([name, open]) => [name, await open().text()])));
  };
  expect(await read(await zip('db.sqlite', new TextEncoder().encode('čavao')))).toEqual({ 'db.sqlite': 'čavao' });
  const several = { 'a/š.txt': 'a', 'b.txt': '' };
  expect(await read(zipSeveral(several))).toEqual(several);
  await expect(read(new TextEncoder().encode('<html>'))).rejects.toThrow('Not a ZIP file');
  await expect(read(zipSeveral(several).subarray(0, -30))).rejects.toThrow();
});
