import { expect, test } from 'vitest';
import { createServer } from '../core/server.ts';
import { labels } from './labels.ts';

test('the company has something to scan for every label', async () => {
  const server = createServer();
  const offered = await (await server.fetch('http://localhost/api/labels')).json();
  const [first] = await (await server.fetch('http://localhost/api/labels?article=ALR-0014')).json();
  await server.close();
  expect(offered).toHaveLength(labels.length);
  expect(first).toEqual({ name: 'ALR-0014', codes: ['3859100001014'], symbology: 'EAN13' });
});
