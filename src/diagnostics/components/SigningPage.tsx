import { SignaturePad } from '../../pdf/signing/SignaturePad.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    signing: PageProps;
  }
}

/** To try how a device follows the finger. Nothing is kept. */
export default function SigningPage() {
  return (
    <PageFrame title="Testing signing" wide>
      <div data-theme="light" style={{ position: 'relative', flex: '1 1 0' }}>
        <SignaturePad penWidth={2} />
      </div>
    </PageFrame>
  );
}
