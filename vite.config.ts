import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { firstFiles } from './tools/firstFiles.ts';
import { firstPicture } from './tools/firstPicture.ts';
import { licenses, licensesOfWorkers } from './tools/licenses.ts';
import { securityPolicy } from './tools/securityPolicy.ts';
import { serviceWorker } from './tools/serviceWorker.ts';
import { texts } from './tools/texts.ts';

const server = process.env.API_URL ?? 'http://localhost:4000';
const proxy = { '/graphql': server, '/api': server, '/forgot-password': server };

export default defineConfig({
  plugins: [react(), texts(), firstPicture(), licenses(), securityPolicy(), serviceWorker()],
  define: { __APP_VERSION__: JSON.stringify(process.env.npm_package_version ?? '1.0.0') },
  build: {
    target: 'chrome111',
    rolldownOptions: {
      input: { app: 'index.html', display: 'display.html' },
      output: { codeSplitting: { groups: [firstFiles()] } },
    },
  },
  // Vite doesn't look for packages in workers; finding these late would reload the page when the camera first opens or a script first runs.
  optimizeDeps: {
    include: [
      'zxing-wasm/reader',
      'zxing-wasm/writer',
      'quickjs-emscripten-core',
      '@jitl/quickjs-wasmfile-release-sync',
      'pdfmake/build/pdfmake.js',
      '@cantoo/pdf-lib',
      'saxes',
      'numfmt',
    ],
    exclude: ['@sqlite.org/sqlite-wasm', 'pdfjs-dist'],
  },
  worker: { format: 'es', plugins: () => [licensesOfWorkers()] },
  server: { port: Number(process.env.PORT ?? 5173), proxy },
  preview: { proxy },
});
