import logo from '../../ui/logo.svg';

interface Notice {
  title?: string;
  body?: string;
}

/** Shows a notification of the system; false where there are none or the user doesn't allow them. */
export function showNotification({ title = '', body }: Notice, tapped: () => unknown): boolean {
  try {
    if (Notification.permission !== 'granted') return false;
    const notification = new Notification(title, { body, icon: logo });
    notification.onclick = () => {
      notification.close();
      window.focus();
      tapped();
    };
    return true;
  } catch {
    // Browsers on phones, and the shell's web view.
    return false;
  }
}
