import { create } from 'zustand';
import { dprint } from '../reports/log.ts';
import { memory } from '../storage/small/memory.ts';
import { preferences } from '../storage/small/preferences.ts';
import { forgetAnswers } from './answers.ts';

/** The kinds of servers that the app works with. The order is fixed: the device stores the index. */
export const environments = ['Production', 'Staging', 'Localhost', 'OnPremise'] as const;
export type Environment = (typeof environments)[number];

const withoutLastSlash = (address: string) => address.replace(/\/+$/, '');

/** The address of the common server, a setting of the build. Without it the app talks to the server that it came from. */
export const productionServer = withoutLastSlash(import.meta.env?.VITE_PRODUCTION_SERVER || globalThis.location?.origin || '');
const stagingServer = import.meta.env?.VITE_STAGING_SERVER || productionServer;
/** The address at which an Android emulator finds the machine that it runs on. */
const localServer = 'https://10.0.2.2:5001';

export interface Server {
  readonly environment: Environment;
  /** The address of a company's own server. Those of the others are settings of the build, which may change with the next version. */
  readonly address?: string;
  /** The address that holds now, without "/graphql". */
  readonly basePath: string;
}

/** The server of an environment. Only two of them have servers with an address of their own. */
export function serverAt(environment: Environment, ownAddress?: string): Server {
  const address = ownAddress?.trim() ? ownAddress : undefined;
  const basePath = {
    Production: address ?? productionServer,
    Staging: stagingServer,
    Localhost: localServer,
    OnPremise: address ?? '',
  }[environment];
  return { environment, address, basePath: withoutLastSlash(basePath) };
}

/** The server with which this device works while nobody is signed in. */
export function chosenServer(): Server {
  const environment = environments[preferences.get('environment') ?? 0] ?? 'Production';
  return serverAt(environment, environment === 'OnPremise' ? preferences.get('server') : undefined);
}

export const useServer = create<Server>(() => serverAt('Production'));

/** From now on every request goes to this server. */
export function goToServer(server: Server) {
  dprint('Changing environment to', server.environment, 'Using basepath:', server.basePath);
  memory.set('basePath', server.basePath);
  forgetAnswers();
  useServer.setState(server, true);
}

/** Chooses the server of this device. The next user signs in there, also after a restart. */
export function changeEnvironmentTo(environment: Environment, address?: string) {
  preferences.set('environment', environments.indexOf(environment));
  if (environment === 'OnPremise' && address?.trim()) preferences.set('server', address);
  goToServer(serverAt(environment, address));
}
