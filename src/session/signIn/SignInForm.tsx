import ArrowDropDownIcon from '@mui/icons-material/ArrowDropDown';
import QrCodeScannerIcon from '@mui/icons-material/QrCodeScanner';
import VisibilityIcon from '@mui/icons-material/Visibility';
import VisibilityOffIcon from '@mui/icons-material/VisibilityOff';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { type FormEvent, useRef, useState } from 'react';
import { scanBarcode } from '../../scanning/camera/camera.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { pressByKey } from '../../ui/pressable.ts';
import { pickDeviceUser } from '../deviceUsers.ts';
import { useSession } from '../session.ts';
import css from './SignInForm.module.css';
import { openPasswordRecovery, signInWithCode, signInWithPassword, tellSignInFailure } from './signIn.ts';

/** Signs in with user name and password. Those who have used this device can pick their name. The button may have a colour of its own. */
export function SignInForm({ color }: { color?: `#${string}` }) {
  const { deviceUsers, pendingUserName = '' } = useSession();
  const [userName, setUserName] = useState(pendingUserName);
  const [isPasswordShown, showPassword] = useState(false);
  const password = useRef<HTMLInputElement>(null);
  const code = useRef<HTMLButtonElement>(null);

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const empty = event.currentTarget.querySelector<HTMLInputElement>('input:placeholder-shown');
    if (empty) return empty.focus();
    const typed = new FormData(event.currentTarget);
    signInWithPassword(String(typed.get('username')), String(typed.get('password'))).catch(tellSignInFailure);
  };

  const pickUser = async () => {
    const picked = await pickDeviceUser(deviceUsers);
    if (!picked) return;
    setUserName(picked);
    password.current?.focus();
  };

  const scan = async () => {
    const scanned = await scanBarcode();
    if (scanned) await signInWithCode(scanned.text);
  };

  return (
    <form
      className={css.form}
      onSubmit={submit}
      // The code has two fields to be opened from: at the name, the list of users may come first.
      onKeyDown={(event) => event.altKey && event.key === 'ArrowDown' && pressByKey(event, code.current)}
    >
      <TextField
        label={byKey('username_or_email')}
        name="username"
        autoComplete="username"
        autoCapitalize="none"
        spellCheck={false}
        reserveErrorTextSpace={false}
        value={userName}
        onChange={setUserName}
        data-testid="username_field"
        end={
          deviceUsers.length > 0 && (
            <IconButton tabIndex={-1} aria-label={byKey('pick_user')} data-testid="pick_user_button" onClick={pickUser}>
              <ArrowDropDownIcon />
            </IconButton>
          )
        }
        fieldSuffix={
          <IconButton
            ref={code}
            color="primary"
            tabIndex={-1}
            aria-label={byKey('scan_sign_in_code')}
            data-testid="scan_button"
            onClick={() => scan().catch(tellSignInFailure)}
          >
            <QrCodeScannerIcon />
          </IconButton>
        }
      />
      <TextField
        ref={password}
        label={byKey('password')}
        name="password"
        type={isPasswordShown ? 'text' : 'password'}
        autoComplete="current-password"
        autoCapitalize="none"
        spellCheck={false}
        reserveErrorTextSpace={false}
        autoFocus={pendingUserName !== ''}
        data-testid="password_field"
        end={
          <IconButton
            aria-label={byKey(isPasswordShown ? 'hide_password' : 'show_password')}
            data-testid="reveal_password_icon"
            onClick={() => showPassword(!isPasswordShown)}
          >
            {isPasswordShown ? <VisibilityOffIcon /> : <VisibilityIcon />}
          </IconButton>
        }
      />
      <Button className={css.forgotten} data-testid="forgot_password_button" onClick={openPasswordRecovery}>
        {byKey('forgot_password')}
      </Button>
      <BigMaterialButton type="submit" fullWidth text={byKey('signIn')} color={color} data-testid="login_button" />
    </form>
  );
}
