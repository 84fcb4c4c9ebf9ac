import { loadPortalEntryConfig } from '../../portal/entry.ts';
import { dprint } from '../../reports/log.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { thisSession } from '../../server/transport.ts';
import { type Provider, providerNames } from './externalAuth.ts';
import { ExternalAuthProvidersQuery } from './signIn.generated.ts';

interface Entrances {
  providers: Provider[];
  portal: Awaited<ReturnType<typeof loadPortalEntryConfig>>;
}

/** The ways to sign in that this server offers beside user name and password. */
export async function entrances(): Promise<Entrances> {
  const session = thisSession();
  const [providers, portal] = await Promise.all([loadExternalAuthProviders(), loadPortalEntryConfig()]);
  // A card that was scanned meanwhile has ended these questions too, and it may be refused.
  return session.aborted ? entrances() : { providers, portal };
}

export async function loadExternalAuthProviders(): Promise<Provider[]> {
  try {
    const { externalAuthProviders } = await handledQuery(ExternalAuthProvidersQuery, {}, unnoticed);
    return (externalAuthProviders ?? []).filter((provider) => provider in providerNames) as Provider[];
  } catch (error) {
    dprint('Failed loading external auth providers', error);
    return [];
  }
}
