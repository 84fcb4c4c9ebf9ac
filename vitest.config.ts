import { defineConfig } from 'vitest/config';
import { patience } from './test/patience.ts';
import { texts } from './tools/texts.ts';

// For everybody, wherever the tests run.
process.env.TZ = 'Europe/Zagreb';

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [texts()],
        define: { __APP_VERSION__: '"1.0.0"' },
        // Node's own choice, or graphql is loaded twice: here its development version, in the packages that use it the other one.
        ssr: { resolve: { conditions: ['module-sync', 'node'] } },
        test: {
          name: 'unit',
          include: ['{src,dev-server,tools}/**/*.test.{ts,tsx}'],
          // Threads would start in half the time, but those that load WebAssembly at once can crash the whole of Node.js.
          pool: 'forks',
          setupFiles: 'tools/device.ts',
          // Random walks take half a minute where several work trees are tested at once.
          testTimeout: patience,
          hookTimeout: patience,
          expect: { poll: { timeout: patience } },
        },
      },
      {
        test: {
          name: 'browser',
          include: ['test/**/*.test.ts'],
          globalSetup: 'test/servers.ts',
          // A busy machine is no mistake of the app: what must come within a time is tried by unit tests, which have a clock of their own.
          testTimeout: 5 * patience,
          hookTimeout: 5 * patience,
          expect: { poll: { timeout: patience } },
          maxWorkers: 4,
          // A browser wants the machine for itself.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
