// Tells which texts the sign-in page can show, so that it doesn't wait for those of all domains.
import { dirname, join } from 'node:path';
import { normalizePath, type Rolldown } from 'vite';

const program = normalizePath(join(import.meta.dirname, '../src/main.tsx'));

/**
 * Those that are named in the files with which the program begins, and all that lie beside these: some keys are put together, and some are
 * words of the server.
 */
export async function firstTexts(build: Rolldown.PluginContext): Promise<(key: string, file: string) => boolean> {
  // Tests build pages that aren't the app.
  if (!build.getModuleInfo(program)) return () => true;
  const sources = new Map<string, string>();
  const read = async (id: string) => {
    if (sources.has(id) || id.includes('node_modules')) return;
    sources.set(id, '');
    const { code, importedIds } = await build.load({ id, resolveDependencies: true });
    sources.set(id, code ?? '');
    await Promise.all(importedIds.map(read));
  };
  await read(program);
  const files = [...sources.keys()];
  const code = [...sources.values()].join('\n');
  return (key, file) => files.some((each) => each.includes(`/${dirname(file)}/`)) || code.includes(`"${key}"`) || code.includes(`'${key}'`);
}
