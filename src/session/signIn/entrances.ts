import { loadPortalEntryConfig } from '../../portal/entry.ts';
import { dprint } from '../../reports/log.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { type Provider, providerNames } from './externalAuth.ts';
import { ExternalAuthProvidersQuery } from './signIn.generated.ts';

/** The ways to sign in that this server offers beside user name and password. */
export async function entrances() {
  const [providers, portal] = await Promise.all([loadExternalAuthProviders(), loadPortalEntryConfig()]);
  return { providers, portal };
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
