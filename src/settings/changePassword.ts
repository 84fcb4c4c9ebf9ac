import { dprint } from '../reports/log.ts';
import { handledMutation, unnoticed } from '../server/handled.ts';
import { currentUser, reloadUser, takeToken } from '../session/session.ts';
import { LoginMutation } from '../session/signIn/signIn.generated.ts';
import { byKey } from '../text/texts.ts';
import { showManualInputDialog } from '../ui/dialogs/manualInput.tsx';
import { showError, showToast } from '../ui/dialogs/messages.tsx';
import { SetPasswordMutation } from './settings.generated.ts';

/** Lets the user change their password. The dialog stays until the server has taken it, or the user gives up. Then it may take it all the same. */
export async function changePassword() {
  await showManualInputDialog(byKey('new_password'), { lines: 1, onConfirm: savePassword });
}

async function savePassword(password: string): Promise<boolean> {
  if (!password.trim()) {
    await showError(byKey('enter_x', byKey('new_password')));
    return false;
  }
  try {
    const { setPassword } = await handledMutation(SetPasswordMutation, { password });
    if (!setPassword) {
      await showError(byKey('password_not_changed'));
      return false;
    }
  } catch {
    // The user has heard why.
    return false;
  }
  await renewSession(password);
  showToast(byKey('password_successfully_changed'));
  return true;
}

/** The server may no longer trust tokens from before. */
async function renewSession(password: string) {
  const userNameOrEmail = currentUser()?.userName ?? currentUser()?.email;
  if (!userNameOrEmail) return;
  try {
    const { login } = await handledMutation(LoginMutation, { userNameOrEmail, password }, unnoticed);
    if (login && (await takeToken(login))) await reloadUser();
  } catch (error) {
    dprint('Failed to refresh session after password change', error);
  }
}
