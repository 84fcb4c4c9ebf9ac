import LinkOffIcon from '@mui/icons-material/LinkOff';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { useState } from 'react';
import { useAppLinks } from '../../device/installed/appLinks.ts';
import { handledMutation, handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogFrame } from '../../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../../ui/dialogs/dialogs.tsx';
import { confirm, showError, showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { SettingsTitleAndSubtitleButton } from '../../ui/rows/settings.tsx';
import { loadExternalAuthProviders } from '../signIn/entrances.ts';
import { appRedirectUri, authLink, goToProvider, type Provider, providerNames, takeAwaited } from '../signIn/externalAuth.ts';
import { MyExternalIdentitiesQuery, StartExternalLinkMutation, UnlinkExternalIdentityMutation } from './account.generated.ts';
import css from './connectedAccounts.module.css';

export type Identity = Awaited<ReturnType<typeof linkedIdentities>>[number];

async function linkedIdentities() {
  const { myExternalIdentities } = await handledQuery(MyExternalIdentitiesQuery);
  return withoutNulls(myExternalIdentities);
}

/** Shows the outside accounts with which the user can sign in, and those that they could link. */
export async function openConnectedAccounts() {
  const isHere = stayingHere();
  const [identities, providers] = await withOverlay(() => Promise.all([linkedIdentities(), loadExternalAuthProviders()]));
  if (isHere()) await openDialog((close) => <ConnectedAccounts linked={identities} providers={providers} close={close} />);
}

function ConnectedAccounts({ linked, providers, close }: { linked: Identity[]; providers: Provider[]; close: () => void }) {
  const [identities, setIdentities] = useState(linked);
  useAppLinks((link) => takeAuthLink(link, setIdentities));

  const unlink = async ({ externalIdentityId }: Identity) => {
    if (await unlinkAccount(externalIdentityId)) setIdentities(await linkedIdentities());
  };

  return (
    <DialogFrame
      wide
      title={byKey('connected_accounts')}
      hasWayOut
      onClose={close}
      actions={<BigMaterialButton text={byKey('close')} color="inherit" onClick={close} />}
    >
      {!identities.length && <p className={css.text}>{byKey('no_connected_accounts')}</p>}
      {identities.map((identity) => (
        <SettingsTitleAndSubtitleButton
          key={identity.id}
          title={providerName(identity)}
          subtitle={[identity.externalIdentity?.verifiedEmail, identity.externalIdentity?.displayName].find(truthy) ?? ''}
          icon={
            <IconButton color="error" aria-label={byKey('unlink_account')} onClick={() => unlink(identity)}>
              <LinkOffIcon />
            </IconButton>
          }
        />
      ))}
      <p className={css.text}>{byKey(providers.length ? 'link_another_account' : 'no_external_sign_in')}</p>
      <div className={css.providers}>
        {providers.map((provider) => (
          <Button key={provider} variant="outlined" onClick={() => link(provider, identities)}>
            {providerNames[provider]}
          </Button>
        ))}
      </div>
    </DialogFrame>
  );
}

export const providerName = ({ externalIdentity }: Identity) => providerNames[externalIdentity?.provider as Provider] ?? '';

/** Unlinks an outside account, if the user agrees. Answers whether it was done. */
export async function unlinkAccount(externalIdentityId: number): Promise<boolean> {
  if (!(await confirm(byKey('unlink_account_confirm'), { destructive: true }))) return false;
  const { unlinkExternalIdentity: isDone } = await handledMutation(UnlinkExternalIdentityMutation, { externalIdentityId });
  if (!isDone) await showError(byKey('account_not_unlinked'));
  return isDone;
}

export async function link(provider: Provider, identities: Identity[]) {
  const { startExternalLink } = await handledMutation(StartExternalLinkMutation, { provider, appRedirectUri: appRedirectUri() });
  const linked = identities.map(({ externalIdentityId }) => externalIdentityId);
  await goToProvider(startExternalLink?.url, { purpose: 'linking', linked });
}

/**
 * Takes links that are about an account while somebody is signed in; false for all others. A provider's page leads back with a ticket when it is
 * done: its value doesn't matter then, and whether an account was linked, only the server can say.
 */
export async function takeAuthLink(text: string, show?: (identities: Identity[]) => void): Promise<boolean> {
  const kind = authLink(text)?.kind;
  // Left waiting, it would offer that account to the next person at this device.
  if (kind === 'loginToken') await showInfo(byKey('sign_out_before_link'));
  if (kind !== 'externalAuthTicket') return kind !== undefined;
  const awaited = takeAwaited('linking');
  if (!awaited) return true;
  const identities = await linkedIdentities();
  show?.(identities);
  const isLinked = identities.some(({ externalIdentityId }) => !awaited.linked?.includes(externalIdentityId));
  if (isLinked) showToast(byKey('account_connected'));
  else await showError(byKey('account_not_connected'));
  return true;
}
