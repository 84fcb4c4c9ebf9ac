import { openOutside } from '../device/browser.ts';
import { scrub } from '../reports/scrub.ts';
import { useUser } from '../session/session.ts';
import { hasRole } from '../session/user.ts';
import type { Tree } from '../text/records/tree.ts';
import { byKey } from '../text/texts.ts';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { open } from '../ui/navigation.tsx';
import { SettingsExecutableButton, SettingsNavigationButton } from '../ui/rows/settings.tsx';
import { Gallery } from './Gallery.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    diagnostics: PageProps;
  }
}

/** Shows every element that screens are made of, in light and dark, so that a person can look at them. */
export default function DiagnosticsPage() {
  const user = useUser();
  return (
    <PageFrame title={byKey('diagnostics')}>
      {hasRole(user, 'Admin') && <SettingsNavigationButton title={byKey('mimic_user')} onClick={() => open('mimicUser')} />}
      {user && (
        <SettingsNavigationButton
          title={byKey('local_settings_editing')}
          onClick={() => open('localSettings', { root: scrub(user) as Tree })}
        />
      )}
      <SettingsNavigationButton title={byKey('sqlite_backups')} onClick={() => open('backups')} />
      <SettingsExecutableButton title="Initiate POS payment" run={openPaymentApp} />
      <SettingsNavigationButton title="Open payments testings page" onClick={() => open('paymentLinks')} />
      <SettingsNavigationButton title="Open SoftPOS7Pay testing page" onClick={() => open('cardTerminal')} />
      <SettingsNavigationButton title="Open signing testing page" onClick={() => open('signing')} />
      <div style={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 360px), 1fr))', gap: 8 }}>
        <Gallery theme="light" />
        <Gallery theme="dark" />
      </div>
    </PageFrame>
  );
}

async function openPaymentApp() {
  if (!openOutside('app://7pay?amount=1&currency=EUR&ref=Test from Vamo App'))
    throw new Error('7pay app not installed/does not handle this scheme.');
}
