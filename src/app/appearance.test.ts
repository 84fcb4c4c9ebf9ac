import { expect, test, vi } from 'vitest';
import { useSession } from '../session/session.ts';
import { setLanguage, useLanguage } from '../text/texts.ts';
import { followUser } from './appearance.ts';

vi.stubGlobal('document', { documentElement: {} });

test('whoever leaves while his language is still being loaded leaves the device in its own', async () => {
  await setLanguage('en');
  followUser();
  useSession.setState({ session: { user: { mobileSettings: { language: 'it' } } } as never });
  useSession.setState({ session: undefined });
  await vi.dynamicImportSettled();
  expect(useLanguage.getState().language).toBe('en');
});
