// One file for the sign-in page and one for what the home page needs besides: as a hundred small ones, they take a slow phone three times as long.
import { join } from 'node:path';
import type { Rolldown } from 'vite';

const [program, homePage, display] = ['main.tsx', 'app/HomePage.tsx', 'display/main.ts'].map((file) =>
  join(import.meta.dirname, '../src', file),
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
      return isIn(homePage) ? 'HomePage' : null;
    },
    includeDependenciesRecursively: false,
  };
}
