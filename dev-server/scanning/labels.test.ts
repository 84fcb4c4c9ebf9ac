import { expect, test } from 'vitest';
import { createServer } from '../core/server.ts';
import { labels } from './labels.ts';

test('the company has something to scan for every label', async () => {
  const server = createServer();
  const offered = await (await server.fetch('http://localhost/api/labels')).json();
  await server.close();
  expect(offered).toHaveLength(labels.length);
});
