// One file for the sign-in page, and one for what follows it: the home page and the way to the user's data. As a hundred small ones, they take a slow
// phone three times as long.
import { join } from 'node:path';
import { normalizePath, type Rolldown } from 'vite';

const [program, homePage, localData, display] = ['main.tsx', 'app/HomePage.tsx', 'storage/engine/connection.ts', 'display/main.ts'].map(
  (file) => normalizePath(join(import.meta.dirname, '../src', file)),
);

export function firstFiles(): Rolldown.CodeSplittingGroup {
  /** Each file with all that it imports. */
  const known = new Map<string, Set<string>>();
  return {
    name(id, build) {
      const withImports = (file = '') => {
        const found = new Set([file]);
        for (const id of found) for (const imported of build.getModuleInfo(id)?.importedIds ?? []) found.add(imported);
        known.set(file, found);
        return found;
      };
      const isIn = (file = '') => (known.get(file) ?? withImports(file)).has(id);
      // The program itself has to stay the page's script, and the customer's display has a page of its own.
      if (id === program || isIn(display)) return null;
      if (isIn(program)) return 'start';
      return isIn(homePage) || isIn(localData) ? 'HomePage' : null;
    },
    includeDependenciesRecursively: false,
  };
}
