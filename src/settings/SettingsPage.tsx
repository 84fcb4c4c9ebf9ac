import LogoutIcon from '@mui/icons-material/Logout';
import NewReleasesIcon from '@mui/icons-material/NewReleases';
import NewReleasesOutlinedIcon from '@mui/icons-material/NewReleasesOutlined';
import SettingsIcon from '@mui/icons-material/Settings';
import SwitchAccountIcon from '@mui/icons-material/SwitchAccountOutlined';
import IconButton from '@mui/material/IconButton';
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { useAppLinks } from '../device/installed/appLinks.ts';
import { useLacksCodebooks } from '../offline/codebooks/lacksCodebooks.ts';
import { takeAuthLink } from '../session/account/connectedAccounts.tsx';
import { leave, switchUser } from '../session/leaving.ts';
import { useSession, useUser } from '../session/session.ts';
import { companyName, type User, userLabel } from '../session/user.ts';
import { allMessages } from '../tasks/messageHistory.ts';
import { byKey } from '../text/texts.ts';
import { offered } from '../ui/actions.tsx';
import { MasterDetail, type MasterDetailController } from '../ui/frames/MasterDetail.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { open, PageBeside, type PlainPage } from '../ui/navigation.tsx';
import { SettingsTitle, SettingsTitleAndSubtitle } from '../ui/rows/settings.tsx';
import { useNews } from './news.ts';
import { sectionsFor } from './rows.ts';
import css from './SettingsPage.module.css';
import { SettingsRow } from './SettingsRow.tsx';
import { saveSettings } from './saveSettings.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    settings: PageProps;
  }
}

export default function SettingsPage() {
  const user = useUser();
  const frame = useRef<MasterDetailController<PlainPage>>(null);
  useEffect(() => () => void saveSettings(), []);
  useAppLinks(takeAuthLink);
  return (
    <MasterDetail<PlainPage>
      ref={frame}
      side="wide"
      master={(openBeside, openPage) => (
        <PageFrame wide title={byKey('settings')} subtitle={__APP_VERSION__} actions={<Actions />}>
          {user && <Settings user={user} openPage={openPage} openBeside={openBeside} />}
        </PageFrame>
      )}
      detail={(page) => (page ? <PageBeside key={page} name={page} close={() => frame.current?.goToMaster()} /> : <NothingOpen />)}
    />
  );
}

function Actions() {
  const newsSeen = useNews(({ seen }) => seen);
  const userName = useUser()?.userName;
  const others = useSession(({ deviceUsers }) => deviceUsers).filter((name) => name !== userName);
  return (
    <>
      <IconButton color={newsSeen ? 'inherit' : 'error'} aria-label={byKey('news')} data-testid="news_button" onClick={() => open('news')}>
        {newsSeen ? <NewReleasesOutlinedIcon /> : <NewReleasesIcon />}
      </IconButton>
      {userName && others.length > 0 && (
        <IconButton color="inherit" aria-label={byKey('switch_user')} data-testid="switch_user_button" onClick={() => switchUser(others)}>
          <SwitchAccountIcon />
        </IconButton>
      )}
      <IconButton color="inherit" aria-label={byKey('sign_out')} data-testid="signout_button" onClick={() => leave()}>
        <LogoutIcon />
      </IconButton>
    </>
  );
}

interface SettingsProps {
  user: User;
  openPage?: PlainPage;
  openBeside: (page: PlainPage) => void;
}

function Settings({ user, openPage, openBeside }: SettingsProps) {
  const { data: messages } = useQuery({ queryKey: ['taskMessages'], queryFn: allMessages });
  const situation = {
    settings: user.mobileSettings ?? {},
    lacksCodebooks: useLacksCodebooks(),
    taskMessages: messages && String(messages.length),
  };
  return (
    <>
      <div className={css.who}>
        <SettingsTitleAndSubtitle title={userLabel(user)} subtitle={byKey('user')} />
        <SettingsTitleAndSubtitle title={companyName(user) || byKey('company')} subtitle={byKey('company')} align="end" />
      </div>
      <SettingsTitleAndSubtitle title={user.companySettings?.primaryCurrency?.trim() || ' - '} subtitle={byKey('primary_currency')} />
      {offered(sectionsFor(user)).map(({ title, rows }) => (
        <section key={rows[0]?.id}>
          {title && <SettingsTitle title={byKey(title)} />}
          {rows.map((row) => (
            <SettingsRow key={row.id} row={row} situation={situation} openPage={openPage} openBeside={openBeside} />
          ))}
        </section>
      ))}
    </>
  );
}

const NothingOpen = () => (
  <div className={css.nothingOpen}>
    <SettingsIcon fontSize="large" />
    {byKey('settings')}
  </div>
);
