import BusinessIcon from '@mui/icons-material/BusinessOutlined';
import LinkIcon from '@mui/icons-material/Link';
import LinkOffIcon from '@mui/icons-material/LinkOff';
import EmailIcon from '@mui/icons-material/MailOutlined';
import PersonIcon from '@mui/icons-material/PersonOutlined';
import VerifiedIcon from '@mui/icons-material/VerifiedUserOutlined';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { changeAnswer } from '../../server/answers.ts';
import { answerKey, handledMutation } from '../../server/handled.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { MyExternalIdentitiesQuery } from '../../session/account/account.generated.ts';
import { type Identity, link, providerName, unlinkAccount } from '../../session/account/connectedAccounts.tsx';
import { leave } from '../../session/leaving.ts';
import { signOut, useSession } from '../../session/session.ts';
import { loadExternalAuthProviders } from '../../session/signIn/entrances.ts';
import { providerNames } from '../../session/signIn/externalAuth.ts';
import { jwtEmail } from '../../session/token.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogFrame } from '../../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../../ui/dialogs/dialogs.tsx';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { pressable } from '../../ui/pressable.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { SettingsButton, SettingsSwitch, SettingsTitle } from '../../ui/rows/settings.tsx';
import { ListItemBodyText } from '../../ui/rows/textBlocks.tsx';
import {
  DeleteMyPortalAccountMutation,
  PortalEmailPreferencesQuery,
  PortalMeQuery,
  PortalSetEmailCopiesMutation,
} from '../account.generated.ts';
import css from './profile.module.css';
import { linkedContacts } from './ticketList.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    portalProfile: PageProps;
  }
}

/** The page on which users who have nothing but tickets see for whom they write, and change or end their account. */
export default function PortalProfilePage(_: PageTable['portalProfile']) {
  // Side by side: each may fail alone.
  const me = useAnswer(PortalMeQuery, {});
  const preferences = useAnswer(PortalEmailPreferencesQuery, {});
  const linked = useAnswer(MyExternalIdentitiesQuery, {});
  const offered = useQuery({ queryKey: ['externalAuthProviders'], queryFn: loadExternalAuthProviders });
  const answers = [me, preferences, linked, offered];

  const token = useSession(({ session }) => session?.token);
  const account = me.data?.portalMe;
  const contacts = linkedContacts(account).flatMap(({ displayName }) => displayName?.trim() || []);
  const identities = withoutNulls(linked.data?.myExternalIdentities);
  const free = (offered.data ?? []).filter(
    (provider) => !identities.some(({ externalIdentity }) => externalIdentity?.provider === provider),
  );

  const unlink = async ({ externalIdentityId }: Identity) => {
    if (await unlinkAccount(externalIdentityId)) await linked.refetch();
  };

  return (
    <PageFrame wide title={byKey('portal_profile')}>
      <PullToRefresh onRefresh={() => Promise.all(answers.map(({ refetch }) => refetch()))}>
        {answers.some(({ isFetching }) => isFetching) && <LinearProgress aria-label={byKey('loading')} />}
        <div className={css.account}>
          <ListItem
            data-testid="portal_profile_account"
            header={byKey('portal_profile')}
            body={
              <div className={css.address}>
                <EmailIcon color="primary" />
                <ListItemBodyText text={account?.email || jwtEmail(token)} label={account?.displayName?.trim()} bold />
              </div>
            }
          />
        </div>

        <SettingsTitle title={byKey('portal_profile_contacts')} />
        {account && !contacts.length && <Hint text={byKey('portal_profile_no_contacts')} />}
        {contacts.map((name, index) => (
          <Row key={index} icon={<PersonIcon />} title={name} />
        ))}
        {account?.companyScope && <Row icon={<BusinessIcon />} title={byKey('portal_profile_company_scope')} />}

        {preferences.data?.portalEmailPreferences?.available && (
          <EmailCopies isOn={preferences.data.portalEmailPreferences.emailCopiesEnabled} />
        )}

        <SettingsTitle title={byKey('portal_profile_identities')} />
        {!linked.isFetching && !identities.length && <Hint text={byKey('portal_profile_no_identities')} />}
        {identities.map((identity) => (
          <Row
            key={identity.id}
            icon={<VerifiedIcon />}
            title={providerName(identity)}
            subtitle={[identity.externalIdentity?.verifiedEmail, identity.externalIdentity?.displayName].find(truthy)}
            button={
              <IconButton color="error" aria-label={byKey('unlink_account')} onClick={() => unlink(identity)}>
                <LinkOffIcon />
              </IconButton>
            }
          />
        ))}
        {free.map((provider) => (
          <Row
            key={provider}
            icon={<LinkIcon />}
            title={byKey('portal_profile_link', providerNames[provider])}
            onClick={() => link(provider, identities)}
          />
        ))}

        <SettingsButton title={byKey('portal_sign_out')} data-testid="portal_sign_out" onClick={leave} />
        {account?.portalOnly && (
          <SettingsButton title={byKey('portal_delete_account')} data-testid="portal_delete_account" destructive onClick={deleteAccount} />
        )}
      </PullToRefresh>
    </PageFrame>
  );
}

interface RowProps {
  icon: ReactNode;
  title: string;
  subtitle?: string | null;
  button?: ReactNode;
  onClick?: () => unknown;
}

const Row = ({ icon, title, subtitle, button, onClick }: RowProps) => (
  <div className={css.row} {...pressable(onClick)}>
    {icon}
    <span>
      {title}
      {subtitle && <small>{subtitle}</small>}
    </span>
    {button}
  </div>
);

const Hint = ({ text }: { text: string }) => <p className={css.hint}>{text}</p>;

/** Whether what support writes also comes by e-mail. */
function EmailCopies({ isOn }: { isOn: boolean }) {
  const [isSaving, setIsSaving] = useState(false);
  const change = async (enabled: boolean) => {
    if (isSaving) return;
    setIsSaving(true);
    try {
      const { portalSetEmailCopies } = await handledMutation(PortalSetEmailCopiesMutation, { enabled });
      if (portalSetEmailCopies)
        await changeAnswer(answerKey(PortalEmailPreferencesQuery, {}), () => ({ portalEmailPreferences: portalSetEmailCopies }));
    } catch {
      // The user has heard of it, and the switch stays as it was.
    } finally {
      setIsSaving(false);
    }
  };
  return (
    <>
      <SettingsTitle title={byKey('portal_profile_notifications')} />
      <SettingsSwitch title={byKey('portal_email_copies')} data-testid="portal_email_copies" value={isOn} onChange={change} />
      <Hint text={byKey(isOn ? 'portal_email_copies_on' : 'portal_email_copies_off')} />
    </>
  );
}

const confirmation = 'DELETE';

async function deleteAccount() {
  if (!(await openDialog<boolean>((close) => <DeleteAccountDialog close={close} />))) return;
  const { deleteMyPortalAccount: isDone } = await handledMutation(DeleteMyPortalAccountMutation, { confirmation });
  if (!isDone) return showError(byKey('portal_delete_account_failed'));
  showToast(byKey('portal_delete_account_done'));
  await signOut();
}

/** Nobody deletes their account by mistake: they have to write the word. */
function DeleteAccountDialog({ close }: { close: (isCertain?: boolean) => void }) {
  const [typed, setTyped] = useState('');
  return (
    <DialogFrame
      title={byKey('portal_delete_account')}
      hasWayOut
      onClose={() => close()}
      actions={
        <>
          <BigMaterialButton text={byKey('cancel')} color="inherit" onClick={() => close(false)} />
          <BigMaterialButton
            text={byKey('portal_delete_account')}
            color="error"
            onClick={typed.trim() === confirmation ? () => close(true) : undefined}
            data-testid="portal_delete_confirm_button"
          />
        </>
      }
    >
      <p className={css.explanation}>{byKey('portal_delete_account_explanation')}</p>
      <TextField
        label={byKey('portal_delete_account_type')}
        onChange={setTyped}
        autoComplete="off"
        autoCapitalize="characters"
        spellCheck={false}
        reserveErrorTextSpace={false}
        data-testid="portal_delete_confirmation_field"
      />
    </DialogFrame>
  );
}
