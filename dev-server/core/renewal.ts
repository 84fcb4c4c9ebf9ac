// For tests: "DELETE /changes" makes a company that lives in memory as it was when the server started, with the settings of its people.
import type { Plugin } from 'graphql-yoga';
import { moveClock } from './clock.ts';
import type { Faults } from './faults.ts';
import type { Store } from './store.ts';

export function renewal(store: Store, faults: Faults): Plugin {
  store.database.exec('SAVEPOINT start');
  return {
    onRequest({ request, url, endResponse }) {
      if (request.method !== 'DELETE' || url.pathname !== '/changes') return;
      store.database.exec('ROLLBACK TO start');
      store.booksRepeats = false;
      faults.clear();
      moveClock();
      endResponse(new Response(null, { status: 204 }));
    },
  };
}
