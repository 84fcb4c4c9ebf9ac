import LoginPage from '../session/signIn/LoginPage.tsx';
import type { LoadPage, PageName, Pages } from '../ui/navigation.tsx';
import type { pages } from './pages.ts';

/** Signing in, often the first thing and always possible, comes with the program, and nearly everybody sees the home page next. */
export const firstPages = {
  login: async () => ({ default: LoginPage }),
  home: () => import('./HomePage.tsx'),
} satisfies Partial<Pages>;

/** The table of all other pages is there when the first of them is opened. */
export const loadPage = (async (name: PageName) => {
  const first = (firstPages as Partial<Pages>)[name];
  return (first ?? (await import('./pages.ts')).pages[name as keyof typeof pages])();
}) as LoadPage;
