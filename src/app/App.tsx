import '@fontsource-variable/inter/index.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { useAnswers } from '../server/answers.ts';
import { useSession } from '../session/session.ts';
import { LocalDataNotice } from '../storage/LocalDataNotice.tsx';
import { useLanguage } from '../text/texts.ts';
import { MessageHost } from '../ui/dialogs/messages.tsx';
import { Drawable } from '../ui/frames/Drawable.tsx';
import { UndrawnApp } from '../ui/frames/UndrawnApp.tsx';
import { Look } from '../ui/Look.tsx';
import { DialogHost, PageHost } from '../ui/navigation.tsx';
import { Overlay } from '../ui/Overlay.tsx';

export function App() {
  // A new language draws everything again.
  useLanguage();
  const client = useAnswers((state) => state.client);
  const mark = useSession(({ session }) => session?.mark);
  return (
    <QueryClientProvider client={client}>
      <Look>
        <Drawable subject={mark} instead={<UndrawnApp />}>
          <LocalDataNotice>
            <PageHost />
          </LocalDataNotice>
          <DialogHost />
          <Overlay />
          <MessageHost />
        </Drawable>
      </Look>
    </QueryClientProvider>
  );
}
