import { signOutSaved } from '../session/leaving.ts';
import { useUser } from '../session/session.ts';
import type { TextKey } from '../text/texts.ts';
import { byKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { OpenSettingsButton } from './OpenSettingsButton.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    notAvailable: PageProps<{ title: TextKey }>;
  }
}

/** For people whose first page isn't part of the app yet: they can at least leave, and those with settings change them. */
export default function NotAvailablePage({ title }: PageTable['notAvailable']) {
  return (
    <PageFrame title={byKey(title)} actions={useUser() && <OpenSettingsButton />}>
      <ErrorBox
        warning
        text={byKey('not_available_yet')}
        button={<BigMaterialButton text={byKey('sign_out')} onClick={() => signOutSaved()} />}
      />
    </PageFrame>
  );
}
