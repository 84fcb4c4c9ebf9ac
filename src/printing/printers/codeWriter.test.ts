import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test, vi } from 'vitest';
import { writeBarcode } from './codeWriter.ts';

test('what draws codes is loaded again when the connection failed the first time', async () => {
  const program = readFileSync(fileURLToPath(import.meta.resolve('zxing-wasm/writer/zxing_writer.wasm')));
  const fetched = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch')).mockRejectedValueOnce(new TypeError('Failed to fetch'));
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal(
    'fetch',
    fetched.mockImplementation(async () => new Response(program, { headers: { 'Content-Type': 'application/wasm' } })),
  );
  await expect(writeBarcode('1', { format: 'QRCode' })).rejects.toThrow('part_of_app_not_loaded');
  expect((await writeBarcode('1', { format: 'QRCode' })).svg).toContain('<svg');
});
