import Button from '@mui/material/Button';
import { useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { handledMutation } from '../../server/handled.ts';
import { isPlausibleEmail } from '../../session/account/accountEmail.ts';
import { preferences } from '../../storage/small/preferences.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import form from '../../ui/fields/shortForm.module.css';
import { TextField } from '../../ui/fields/TextField.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { type PageTable, stayingHere } from '../../ui/navigation.tsx';
import { StartPortalEmailSignInMutation, VerifyPortalEmailCodeMutation } from '../account.generated.ts';
import { begunEmailSignIn, goInOrRegister } from './signIn.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    emailSignIn: PageProps;
  }
}

/** Customers come in with nothing but their e-mail address: they get a code there. */
export default function EmailSignInPage(_: PageTable['emailSignIn']) {
  const [begun, setBegun] = useState(begunEmailSignIn);
  const [email, setEmail] = useState(begun?.email ?? '');
  const [code, setCode] = useState('');

  const remember = (now: typeof begun) => {
    preferences.set('emailSignIn', now);
    setBegun(now);
  };

  const sendCode = async () => {
    const address = email.trim();
    if (!isPlausibleEmail(address)) return showError(byKey('enter_a_valid_email'));
    const isHere = stayingHere();
    const { startPortalEmailSignIn } = await handledMutation(StartPortalEmailSignInMutation, { email: address });
    if (!isHere()) return;
    const { challengeId } = startPortalEmailSignIn ?? {};
    if (!challengeId) return showError(byKey('unknown_error_occurred'));
    remember({ email: address, challengeId, since: Date.now() });
    setCode('');
  };

  const verify = async () => {
    if (!code.trim() || !begun) return showError(byKey('portal_enter_code'));
    const isHere = stayingHere();
    const variables = { challengeId: begun.challengeId, code: code.trim() };
    const { verifyPortalEmailCode: answer } = await handledMutation(VerifyPortalEmailCodeMutation, variables);
    if (!isHere()) return;
    const { token, registrationTicket, displayName } = answer ?? {};
    await goInOrRegister({ token, registrationTicket, email: answer?.email ?? begun.email, displayName });
  };

  // After a failure, of which the user has read, the typed text stays.
  const attempt = (what: string, work: () => Promise<unknown>) => () => work().catch((error) => dprint(`Portal ${what} failed`, error));
  const start = attempt('sign-in start', sendCode);
  const finish = attempt('code verification', verify);

  return (
    <PageFrame title={byKey('portal_sign_in_title')}>
      <div className={form.form}>
        <p>{begun ? byKey('portal_code_sent', begun.email) : byKey('portal_sign_in_intro')}</p>
        <TextField
          label={byKey('email')}
          value={email}
          onChange={setEmail}
          onSubmit={start}
          inputMode="email"
          autoComplete="email"
          autoCapitalize="none"
          spellCheck={false}
          disabled={!!begun}
          reserveErrorTextSpace={false}
          data-testid="portal_email_field"
        />
        {begun && (
          <TextField
            label={byKey('portal_code')}
            value={code}
            onChange={setCode}
            onSubmit={finish}
            inputMode="numeric"
            autoComplete="one-time-code"
            autoFocus
            reserveErrorTextSpace={false}
            data-testid="portal_code_field"
          />
        )}
        <BigMaterialButton
          text={byKey(begun ? 'portal_verify_code' : 'portal_send_code')}
          onClick={begun ? finish : start}
          data-testid="portal_sign_in_submit"
        />
        {begun && (
          <>
            <Button onClick={start}>{byKey('portal_send_code')}</Button>
            <Button onClick={() => remember(undefined)}>{byKey('portal_change_email')}</Button>
          </>
        )}
      </div>
    </PageFrame>
  );
}
