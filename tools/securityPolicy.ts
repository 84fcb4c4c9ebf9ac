// Tells the browser what the built pages may run and load, so that a text which comes from elsewhere never becomes a part of the program.
import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';

const policyFor = (scripts: readonly string[]) =>
  [
    "default-src 'self'",
    ["script-src 'self' 'wasm-unsafe-eval'", ...scripts.map((script) => `'sha256-${digest(script)}'`)].join(' '),
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' blob: data: https://tile.openstreetmap.org",
    "font-src 'self' data:",
    // The app makes its sounds itself.
    'media-src blob:',
    // The company's server, printers and card terminals have addresses of their own.
    'connect-src *',
    'object-src blob:',
    'frame-src blob:',
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');

const digest = (script: string) => createHash('sha256').update(script).digest('base64');

/** Must be the last to touch the pages: their own scripts are known by their hashes. */
export const securityPolicy = (): Plugin => ({
  name: 'security-policy',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      // As browsers read it, wherever the file was checked out.
      const page = html.replaceAll('\r\n', '\n');
      const scripts = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(([, script = '']) => script);
      const policy = `<meta http-equiv="Content-Security-Policy" content="${policyFor(scripts)}" />`;
      return page.replace('<meta charset="utf-8" />', `$&\n    ${policy}`);
    },
  },
});
