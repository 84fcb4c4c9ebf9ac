import Button from '@mui/material/Button';
import LinearProgress from '@mui/material/LinearProgress';
import { useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showToast } from '../../ui/dialogs/messages.tsx';
import css from '../../ui/fields/shortForm.module.css';
import { TextField } from '../../ui/fields/TextField.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { AccountEmailQuery } from './account.generated.ts';
import { changeEmail, isPlausibleEmail, sendVerificationLink, usableEmail } from './accountEmail.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    accountEmail: PageProps;
  }
}

export default function AccountEmailPage() {
  const { data, isPending, refetch } = useAnswer(AccountEmailQuery, {});
  const [typed, setTyped] = useState<string>();
  const [isBusy, setIsBusy] = useState(false);
  const [problem, setProblem] = useState<TextKey>();
  const user = data?.user;
  const saved = usableEmail(user?.email) ?? '';
  const email = (typed ?? saved).trim();
  const isChanged = email.toLowerCase() !== saved.toLowerCase();

  const status = !saved ? 'account_email_missing' : user?.emailConfirmed ? 'account_email_confirmed' : 'account_email_unconfirmed';

  const run = async (work: () => Promise<void>, done: TextKey, failed: TextKey) => {
    setIsBusy(true);
    setProblem(undefined);
    try {
      await work();
      showToast(byKey(done));
    } catch (error) {
      dprint(failed, error);
      setProblem(failed);
    } finally {
      setIsBusy(false);
    }
  };

  const save = async () => {
    if (isBusy || !isChanged) return;
    if (!usableEmail(email) || !isPlausibleEmail(email)) return setProblem('enter_a_valid_email');
    const change = async () => {
      await changeEmail(user?.userName, email);
      // Without the new record, the field would show the old address again.
      if ((await refetch()).isSuccess) setTyped(undefined);
    };
    await run(change, 'account_email_saved', 'account_email_save_failed');
  };

  const sendLink = () => run(sendVerificationLink, 'account_email_sent', 'account_email_send_failed');

  return (
    <PageFrame title={byKey('email')}>
      {isPending && <LinearProgress aria-label={byKey('loading')} />}
      {!isPending && !user && <ErrorBox text={byKey('portal_load_failed')} onRetry={refetch} />}
      {user && (
        <div className={css.form}>
          <p>{byKey('account_email_hint')}</p>
          <strong data-testid="account_email_status">{byKey(status)}</strong>
          <TextField
            label={byKey('email')}
            value={typed ?? saved}
            onChange={setTyped}
            onSubmit={save}
            inputMode="email"
            autoComplete="email"
            autoCapitalize="none"
            spellCheck={false}
            disabled={isBusy}
            reserveErrorTextSpace={false}
            data-testid="account_email_field"
          />
          {problem && (
            <p className={css.problem} role="alert" data-testid="account_email_error">
              {byKey(problem)}
            </p>
          )}
          <BigMaterialButton
            text={byKey('account_email_save')}
            onClick={isChanged && !isBusy ? save : undefined}
            data-testid="account_email_save"
          />
          {saved && !user.emailConfirmed && !isChanged && (
            <Button disabled={isBusy} onClick={sendLink} data-testid="account_email_send">
              {byKey('account_email_send')}
            </Button>
          )}
        </div>
      )}
    </PageFrame>
  );
}
