// Starts the sample company's server and the app; both stop together. With --built it is the app as users get it.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer as createProbe } from 'node:net';
import { createServer } from 'vite';
import { buildApp, serveApp } from './builtApp.ts';
import { generate } from './generate.ts';

const isBuilt = process.argv.includes('--built');
const forCompany = process.argv.slice(2).filter((argument) => argument !== '--built');
const apiPort = process.env.API_PORT ?? (await freePort(4000));
process.env.API_URL ??= `http://localhost:${apiPort}`;

await generate();
const api = spawn(process.execPath, ['--watch', '--watch-preserve-output', 'dev-server/index.ts', ...forCompany], {
  stdio: ['ignore', 'inherit', 'inherit'],
  env: { ...process.env, API_PORT: String(apiPort) },
});
// Also when the app can't be built.
process.once('exit', () => api.kill());
const answers = () =>
  fetch(`${process.env.API_URL}/graphql?query={healthCheck}`).then(
    ({ ok }) => ok,
    () => false,
  );
while (!(await answers())) await new Promise((done) => setTimeout(done, 50));

const app = isBuilt ? await builtApp() : await (await createServer()).listen();
console.log(`\nOpen ${app.resolvedUrls?.local[0]}\nThe button "demo" signs you in without a password.\n`);

const stop = () => {
  api.kill();
  void app.close().finally(() => process.exit(0));
};
process.once('SIGINT', stop);
process.once('SIGTERM', stop);
api.once('exit', (code) => process.exit(code ?? 0));
// npm's shell passes no SIGTERM on, so notice that it is gone.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && stop(), 500).unref();

async function builtApp() {
  const folder = 'node_modules/.built-app';
  await buildApp(folder);
  return serveApp(folder, Number(process.env.PORT ?? 4173));
}

/** This one, or the next that no other program has. */
async function freePort(port: number): Promise<number> {
  const probe = createProbe().listen(port);
  try {
    await once(probe, 'listening');
  } catch {
    return freePort(port + 1);
  }
  probe.close();
  await once(probe, 'close');
  return port;
}
