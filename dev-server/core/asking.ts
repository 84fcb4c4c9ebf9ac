import type { createServer } from './server.ts';
import { signToken } from './tokens.ts';

type Server = ReturnType<typeof createServer>;

interface Answered {
  data?: Record<string, unknown> | null;
  errors?: { message: string; extensions?: object }[];
}

/** Sends operations to a server in the same process, as a test does, on behalf of one user. */
export function askingAs(server: Server, token?: string) {
  const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
  return async (query: string, variables = {}, operationName?: string) => {
    const body = JSON.stringify({ query, variables, operationName });
    const response = await server.fetch('http://company.example/graphql', { method: 'POST', headers, body });
    return (await response.json()) as Answered;
  };
}

/** The same for a user of users.ts, by user name. */
export const signedIn = async (server: Server, userName: string) => askingAs(server, await tokenOf(server, userName));

/** The token that the app gets when a user of users.ts signs in. */
export function tokenOf(server: Server, userNameOrEmail: string, password = 'demo') {
  const login = 'mutation ($model: LoginModelInput!) { login(loginModel: $model) }';
  return answerOf<string>(askingAs(server)(login, { model: { userNameOrEmail, password } }));
}

/** The answer of an operation's only field; an error is thrown. */
export async function answerOf<Answer>(asked: Promise<Answered>): Promise<Answer> {
  const { data, errors } = await asked;
  if (errors) throw new Error(errors[0]?.message);
  return Object.values(data ?? {})[0] as Answer;
}

/** Asks an address outside GraphQL, for somebody of users.ts or for nobody. */
export function fetchAs(server: Server, userName: string | undefined, path: string, init: RequestInit = {}) {
  const sub = userName && server.store.row('ApplicationUser', { userName })?.id;
  const headers = { ...(sub && { Authorization: `Bearer ${signToken(server.store, { sub })}` }) };
  return server.fetch(`http://company.example${path}`, { ...init, headers });
}
