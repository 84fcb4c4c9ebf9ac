/*
 * Checks that `serverAt` gives addresses without a slash at their end.
 */
import { expect, test, vi } from 'vitest';
import { productionServer, serverAt } from './environment.ts';

// `productionServer` is computed once, while environment.ts loads, so the setting has to stand
// before the imports run.
vi.hoisted(() => vi.stubEnv('VITE_PRODUCTION_SERVER', 'https://common.example/'));

test('a slash at the end of an address names the same server, also to the sign-in page, which shows every other one', () => {
  expect(serverAt('Production').basePath).toBe('https://common.example');
  expect(serverAt('Production').basePath).toBe(productionServer);
  expect(serverAt('Staging').basePath).toBe('https://common.example');
  expect(serverAt('Production', 'https://own.example/erp/').basePath).toBe('https://own.example/erp');
});
