import { GraphQLError } from 'graphql';
import type { Plugin } from 'graphql-yoga';
import type { Context, Domain } from './domain.ts';
import type { Faults } from './faults.ts';
import type { Store } from './store.ts';
import { callerOf, refusalFor } from './tokens.ts';

/** Answers the addresses outside GraphQL, with the same rights and the same troubles. */
export function routesOf(domains: Domain[], store: Store, faults: Faults): Plugin {
  const routes = domains.flatMap((domain) =>
    Object.entries(domain.routes ?? {}).map(([name, route]) => {
      const [method, pathname] = name.split(' ');
      return { ...route, name, method, pattern: new URLPattern({ pathname }) };
    }),
  );
  return {
    async onRequest({ request, url, endResponse }) {
      const address = { pathname: url.pathname };
      const route = routes.find(({ method, pattern }) => method === request.method && pattern.test(address));
      if (!route) return;
      const caller = callerOf(store, request);
      const refused = refusalFor(caller, route);
      const error = refused ?? (await faults.before(route.name, request))[0];
      const status = refused ? (caller.user ? 403 : 401) : (error?.extensions.http?.status ?? 500);
      if (error) return endResponse(Response.json({ message: error.message }, { status }));
      const parameters = route.pattern.exec(address)?.pathname.groups ?? {};
      const asked = { store, request, user: caller.user, url: new URL(url.href), parameters } as Context &
        Parameters<typeof route.answer>[0];
      try {
        endResponse(await route.answer(asked));
      } catch (problem) {
        if (!(problem instanceof GraphQLError)) throw problem;
        endResponse(Response.json({ message: problem.message }, { status: 400 }));
      }
    },
  };
}
