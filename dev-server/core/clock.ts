// For tests of what happens at midnight: "PUT /clock" { "now": "2026-12-31T23:59:00+01:00" } moves the clock of a company that lives in memory.
import type { Plugin } from 'graphql-yoga';

const RealDate = Date;

export const clock: Plugin = {
  async onRequest({ request, url, endResponse }) {
    if (request.method !== 'PUT' || url.pathname !== '/clock') return;
    moveClock(((await request.json()) as { now?: string }).now);
    endResponse(new Response(null, { status: 204 }));
  },
  // Node would write its own time there.
  onResponse: ({ response }) => response.headers.set('Date', new Date().toUTCString()),
};

/** From there it goes on. Without a time it is right again. */
export function moveClock(time?: string) {
  const ahead = time ? new RealDate(time).getTime() - RealDate.now() : 0;
  const now = () => RealDate.now() + ahead;
  globalThis.Date = !ahead
    ? RealDate
    : new Proxy(RealDate, {
        construct: (target, given, made) => Reflect.construct(target, given.length ? given : [now()], made),
        get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
      });
}
