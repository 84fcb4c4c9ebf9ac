import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import LogoutIcon from '@mui/icons-material/Logout';
import SupportAgentIcon from '@mui/icons-material/SupportAgent';
import IconButton from '@mui/material/IconButton';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { takeNewVersion, useNewVersion } from '../device/installed/keptApp.ts';
import { Menu } from '../menu/Menu.tsx';
import { loadPortalEntryConfig } from '../portal/entry.ts';
import { signOutSaved } from '../session/leaving.ts';
import { useUser } from '../session/session.ts';
import { companyName, documentTypes, type User, userLabel } from '../session/user.ts';
import { countToConclude } from '../storage/drafts/toConclude.ts';
import { useLiveCount } from '../storage/useLive.ts';
import { byKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { TitleAndSubtitle } from '../ui/frames/PageBar.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../ui/frames/PullToRefresh.tsx';
import { type Picture, usePicture } from '../ui/frames/pictures.tsx';
import { open, type PageTable } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { useBackgroundWork } from './background.ts';
import css from './HomePage.module.css';
import { useIncoming } from './incoming.ts';
import { OpenSettingsButton } from './OpenSettingsButton.tsx';
import { RefreshButton } from './RefreshButton.tsx';
import { refreshEverything } from './refresh.ts';
import { openUserSwitcher } from './userSwitcher.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    home: PageProps<{ afterSignIn?: boolean }>;
  }
}

export default function HomePage({ afterSignIn }: PageTable['home']) {
  const user = useUser();
  const buttons = useMainButtons(user);
  useBackgroundWork({ afterSignIn });
  useIncoming();
  return (
    <PageFrame
      wide
      data-testid="home_page_layout_builder"
      leading={<CompanyLogo user={user} />}
      title={
        <button type="button" className={css.title} data-testid="home_page_title_gesture" onClick={() => openUserSwitcher()}>
          <TitleAndSubtitle
            title={companyName(user) || 'Vamo Phone'}
            subtitle={userLabel(user)}
            titleTestId="home_page_title-title"
            subtitleTestId="home_page_title-subtitle"
          />
          <ExpandMoreIcon fontSize="small" color="action" />
        </button>
      }
      actions={
        <>
          {/* It may come later, and moves nothing here. */}
          <PortalTicketsEntryButton />
          <RefreshButton />
          {user?.documentTypes ? <OpenSettingsButton /> : <SignOutButton />}
        </>
      }
      bottom={buttons}
    >
      <PullToRefresh onRefresh={refreshEverything}>
        {user ? <Menu user={user} /> : <ErrorBox text={byKey('user_not_loaded')} onRetry={refreshEverything} />}
      </PullToRefresh>
    </PageFrame>
  );
}

/** What the user should do next, if there is something. */
function useMainButtons(user: User | undefined): ReactNode {
  const { isReady: hasNewVersion } = useNewVersion();
  const toConclude = useLiveCount((db) => countToConclude(db, documentTypes(user)));
  if (!hasNewVersion && !toConclude) return;
  return (
    <>
      {hasNewVersion && (
        <BigMaterialButton text={byKey('start_new_version')} color={toConclude ? 'inherit' : 'primary'} onClick={startNewVersion} />
      )}
      {!!toConclude && (
        <BigMaterialButton
          data-testid="documents-to-conclude"
          text={byKey('documents_to_conclude_x', toConclude)}
          onClick={goOnConcluding}
        />
      )}
    </>
  );
}

async function goOnConcluding() {
  const { chooseToConclude } = await withOverlay(() => import('../documents/unfinished/toConclude.ts'));
  await chooseToConclude();
}

async function startNewVersion() {
  if (!(await withOverlay(takeNewVersion))) await showInfo(byKey('new_version_waits'));
}

function CompanyLogo({ user }: { user: User | undefined }) {
  const { pantheonCompanyVamoPhoneSmallImage: small, pantheonCompanyImage: large } = user?.companySettings ?? {};
  const bytes = small ?? large;
  const picture = useMemo(() => bytes?.length && { blob: new Blob([new Uint8Array(bytes)]) }, [bytes]);
  return picture ? <Logo picture={picture} /> : null;
}

function Logo({ picture }: { picture: Picture }) {
  const { address } = usePicture(picture);
  return <span className={css.logo}>{address && <img src={address} alt="" />}</span>;
}

const SignOutButton = () => (
  <IconButton color="inherit" aria-label={byKey('sign_out')} data-testid="signout_button" onClick={() => signOutSaved()}>
    <LogoutIcon />
  </IconButton>
);

function PortalTicketsEntryButton() {
  const [isShown, show] = useState(false);
  useEffect(() => void loadPortalEntryConfig().then(({ showEntryPoints }) => show(showEntryPoints)), []);
  if (!isShown) return null;
  return (
    <IconButton color="inherit" aria-label={byKey('my_tickets')} data-testid="my_tickets_button" onClick={() => open('tickets')}>
      <SupportAgentIcon />
    </IconButton>
  );
}
