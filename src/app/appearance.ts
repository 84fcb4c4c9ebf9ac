import { useSession } from '../session/session.ts';
import type { User } from '../session/user.ts';
import { preferences } from '../storage/small/preferences.ts';
import { languageFor, setLanguage } from '../text/texts.ts';
import { useAppearance } from '../ui/appearance.ts';

/** Language and look follow the signed-in user's settings at once; without a user, the device's. Until somebody is known, the last look stays. */
export function followUser() {
  useAppearance.setState({ darkTheme: preferences.get('look')?.darkTheme ?? false });
  useSession.subscribe(({ session }, before) => {
    if (session?.user !== before.session?.user) apply(session?.user);
  });
}

function apply(user: User | undefined) {
  const settings = user?.mobileSettings;
  // Signing out forgets it. A tab that only leaves must not: somebody else may be signed in by then.
  if (settings) preferences.set('look', { darkTheme: settings.useDarkTheme ?? false, language: settings.language ?? undefined });
  void setLanguage(languageFor(settings?.language ?? navigator.language));
  useAppearance.setState({
    darkTheme: settings?.useDarkTheme ?? false,
    useTabletMode: settings?.useTabletMode ?? undefined,
    useWiderColumns: settings?.useWiderColumns ?? false,
    useListViewOnPickers: settings?.useListViewOnPickers ?? false,
  });
}
