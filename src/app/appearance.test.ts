import { expect, test, vi } from 'vitest';
import { useSession } from '../session/session.ts';
import { preferences } from '../storage/small/preferences.ts';
import { setLanguage, useLanguage } from '../text/texts.ts';
import { followUser } from './appearance.ts';

vi.stubGlobal('document', { documentElement: {} });

test('the device keeps its own language when a user leaves while theirs is still being loaded', async () => {
  await setLanguage('en');
  followUser();
  useSession.setState({ session: { user: { mobileSettings: { language: 'it' } } } as never });
  useSession.setState({ session: undefined });
  await vi.dynamicImportSettled();
  expect(useLanguage.getState().language).toBe('en');
});

test('a tab that leaves keeps the look of the user who has signed in in another one', () => {
  followUser();
  useSession.setState({ session: { user: { mobileSettings: { useDarkTheme: false } } } as never });
  preferences.set('look', { darkTheme: true });
  useSession.setState({ session: undefined });
  expect(preferences.get('look')).toEqual({ darkTheme: true });
});
