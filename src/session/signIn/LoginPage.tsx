import SupportAgentIcon from '@mui/icons-material/SupportAgent';
import Button from '@mui/material/Button';
import { useEffect, useState } from 'react';
import { useAppLinks } from '../../device/installed/appLinks.ts';
import { begunEmailSignIn, signInWithEmail } from '../../portal/signIn/signIn.ts';
import { useScans } from '../../scanning/scans.ts';
import { type Environment, productionServer, useServer } from '../../server/environment.ts';
import { byKey } from '../../text/texts.ts';
import { showActions } from '../../ui/actions.tsx';
import logo from '../../ui/logo.svg';
import { useLongPress } from '../../ui/longPress.ts';
import { colors } from '../../ui/theme.ts';
import { entrances } from './entrances.ts';
import { type Provider, providerNames } from './externalAuth.ts';
import { signInWithLink, signInWithProvider } from './externalSignIn.ts';
import css from './LoginPage.module.css';
import { SignInForm } from './SignInForm.tsx';
import { pickEnvironment } from './serverAddress.ts';
import { addressProblem, signInToDemo, signInWithCode, tellSignInFailure } from './signIn.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    login: PageProps;
  }
}

/** The sign-in button shows at a glance where one signs in to. */
const environmentColors: Record<Environment, `#${string}` | undefined> = {
  Production: undefined,
  Staging: colors.orange,
  Localhost: colors.green,
  OnPremise: colors.blue,
};

const nothing = { providers: [] as Provider[], portal: { enabled: false, showEntryPoints: false } };

export default function LoginPage() {
  const { environment, basePath } = useServer();
  const [offered, setOffered] = useState(nothing);
  const problem = addressProblem();

  // biome-ignore lint/correctness/useExhaustiveDependencies: each server has entrances of its own.
  useEffect(() => {
    let stays = true;
    const look = () => void entrances().then((found) => stays && setOffered(found));
    look();
    addEventListener('online', look);
    return () => {
      stays = false;
      removeEventListener('online', look);
      setOffered(nothing);
    };
  }, [basePath]);

  // The phone may have ended the app while the user read the code in their mail.
  useEffect(() => void (begunEmailSignIn() && signInWithEmail()), []);

  useScans((code) => signInWithCode(code).catch(tellSignInFailure));
  useAppLinks(signInWithLink);

  return (
    <div className={css.page}>
      <img {...useLongPress(() => showAdvanced(offered.portal.enabled))} data-testid="logo_gesture_detector" src={logo} alt="Vamo" />
      <div className={css.card}>
        <header>
          <h1>{byKey('signIn')}</h1>
          <Button data-testid="demo_button" onClick={() => signInToDemo().catch(tellSignInFailure)}>
            {byKey('startDemo')}
          </Button>
        </header>
        {problem && (
          <p className={css.insecure} role="alert">
            {problem}
          </p>
        )}
        {/* Whoever has pointed a shared device to a server of their own would get everybody's password. */}
        {basePath !== productionServer && (
          <p className={css.server} data-testid="server-address">
            {byKey('server_address')}: <b>{basePath}</b>
          </p>
        )}
        <SignInForm color={environmentColors[environment]} />
        {offered.providers.length > 0 && (
          <div className={css.providers}>
            {offered.providers.map((provider) => (
              <Button key={provider} variant="outlined" onClick={() => signInWithProvider(provider).catch(tellSignInFailure)}>
                {providerNames[provider]}
              </Button>
            ))}
          </div>
        )}
        {offered.portal.showEntryPoints && (
          <Button data-testid="portal_sign_in_button" startIcon={<SupportAgentIcon />} onClick={signInWithEmail}>
            {byKey('portal_customer_sign_in')}
          </Button>
        )}
      </div>
    </div>
  );
}

/** Behind a long press on the logo: nothing that an ordinary user needs. */
const showAdvanced = (isPortalEnabled: boolean) =>
  showActions(byKey('advanced'), [
    { id: 'change_environment', run: pickEnvironment },
    { id: 'portal_customer_sign_in', when: isPortalEnabled, run: signInWithEmail },
  ]);
