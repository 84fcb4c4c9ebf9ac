import { useAppLinks } from '../device/installed/appLinks.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    paymentLinks: PageProps;
  }
}

/** Tells with which links payment apps come back. Other parts of the app still get them. */
export default function PaymentLinksPage() {
  useAppLinks((link) => {
    void showInfo(`App link received in test page: ${link}`);
    return false;
  });
  return <PageFrame title="Testing App2App Payment">App2App Payment Testing Page</PageFrame>;
}
