import { type Environment, useServer } from '../server/environment.ts';
import type { Operation } from '../server/operation.ts';
import { type Sending, send } from '../server/transport.ts';
import { currentSession, isSessionChanging } from './session.ts';
import { decodeJwtPayload, jwtUserId } from './token.ts';

/** For whom work is done, and on which server. What waits for the server is stored with these three. */
export interface Origin {
  originalUserId: string;
  companySettingsId: number;
  environmentKey: string;
}

/** The session as it was at one moment, for work that must reach the server in its name or not at all. */
export interface CapturedSession {
  readonly identity: Origin;
  /** False for good after any change of person, company, token or server. Ask again after each wait. */
  isCurrent(): boolean;
  /** Fails with EINVOICE_ORIGIN_CHANGED when the session has changed, with EINVOICE_REQUEST_UNCONFIRMED when the server didn't say yes. */
  send<Result, Variables>(
    operation: Operation<Result, Variables>,
    variables: Variables,
    how?: Pick<Sending, 'path' | 'patience'>,
  ): Promise<Result>;
}

/** The session as it is now. Nothing while nobody is signed in for a company, or while that is changing. */
export function captureSession(): CapturedSession | undefined {
  const session = currentSession();
  const server = useServer.getState();
  const companySettingsId = session?.user?.companySettings?.id;
  const key = environmentKey(server.environment, server.basePath);
  if (!session?.user || companySettingsId === undefined || !key || isSessionChanging()) return;
  const { mark, token } = session;
  const identity = { originalUserId: session.user.id, companySettingsId, environmentKey: key };
  if (!isTokenOf(token, identity)) return;

  const isCurrent = () => {
    const now = currentSession();
    return !isSessionChanging() && now?.mark === mark && now.token === token && useServer.getState() === server;
  };
  return {
    identity,
    isCurrent,
    async send(operation, variables, how) {
      if (!isCurrent()) throw new Error('EINVOICE_ORIGIN_CHANGED');
      const answer = await send(operation, variables, { token, ...how }).catch((cause) => {
        throw new Error(isCurrent() ? 'EINVOICE_REQUEST_UNCONFIRMED' : 'EINVOICE_ORIGIN_CHANGED', { cause });
      });
      if (!isCurrent()) throw new Error('EINVOICE_ORIGIN_CHANGED');
      return answer;
    },
  };
}

/**
 * The name of a server in stored work. The same server has the same one however its address is written; nothing for an address that no
 * server of ours has.
 */
export function environmentKey(environment: Environment, basePath: string): string | undefined {
  if (!/^https?:\/\/[^/?#@]+(\/[^?#]*)?$/i.test(basePath)) return;
  const { origin, pathname } = new URL(basePath);
  return `${environment}|${origin}${pathname.replace(/\/+$/, '')}`;
}

/** Whether the token itself names this person and company: the server goes by nothing else. */
export const isTokenOf = (token: string, { originalUserId, companySettingsId }: Omit<Origin, 'environmentKey'>) =>
  jwtUserId(token) === originalUserId && String(decodeJwtPayload(token)?.CompanySettingsId) === String(companySettingsId);
